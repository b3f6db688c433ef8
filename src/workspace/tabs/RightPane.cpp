#include "workspace/tabs/RightPane.h"

RightPane::RightPane(LibraryState &library, CurrentProject &project) : m_library(library), m_project(project) {}
