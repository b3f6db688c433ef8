#pragma once

#include "engine/tabs/PaneHistory.h"

/// What is stored of a tab beside the chat.
struct OpenTab
{
    PaneHistory history;
    bool isSelected = false;
    /// It shows the site of the chat, which is found again by itself.
    bool isSitePreview = false;
};
