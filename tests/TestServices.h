#pragma once

#include "engine/backend/Backend.h"
#include "platform/Settings.h"
#include "tests/FakeKeyStore.h"
#include "tests/TableHttp.h"
#include "workspace/Services.h"

#include <QTemporaryDir>

/// What a workspace reaches outside itself, without a network.
class TestServices
{
    QTemporaryDir m_folder;
    Settings m_settings{m_folder.filePath("settings.ini")};

public:
    FakeKeyStore keys;
    TableHttp http;
    Backend backend{http, m_settings, QUrl("https://backend.invalid")};

    Services forWorkspace() { return {keys, backend}; }
};
