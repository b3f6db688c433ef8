#pragma once

#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "engine/inference/LocalTokens.h"
#include "engine/prompts/PromptCatalog.h"
#include "engine/tools/WebSearch.h"
#include "platform/Settings.h"
#include "tests/FakeFileDialogs.h"
#include "tests/FakeKeyStore.h"
#include "tests/FakeModel.h"
#include "tests/FakeSpeech.h"
#include "tests/FakeWebEngine.h"
#include "tests/TableHttp.h"
#include "workspace/core/Services.h"

#include <QTemporaryDir>

/// What a workspace reaches outside itself, without a network.
class TestServices
{
    /// Nobody has its private half.
    static constexpr auto searchKey =
        "BA7Ju+3Nkx/bqQ798cka/QKMsHWO4tZMIg0jMz1A8QKkCB2OYsFj7g43oWSjxM/YhLE1Of3uV7DFbwPabjO3i3o=";

    QTemporaryDir m_folder;

    template <class Service>
    static Service &chosen(Service &ours)
    {
        return ours;
    }
    template <class Service, class First, class... Others>
    static Service &chosen(Service &ours, First &first, Others &...others)
    {
        if constexpr (std::is_convertible_v<First *, Service *>)
            return first;
        else
            return chosen<Service>(ours, others...);
    }

public:
    FakeKeyStore keys;
    Settings settings{m_folder.filePath("settings.ini")};
    TableHttp http;
    BackendSettings backendSettings{
        .address = QUrl("https://backend.invalid"),
        .promptKey = {},
        .searchKey = QByteArray::fromBase64(searchKey),
        .site = QUrl("https://site.invalid"),
        .appleAuthorization = QUrl("https://id.apple.invalid/auth/authorize"),
        .appleDomain = "apple.invalid",
        .appleClient = "tests",
        .googleAuthorization = QUrl("https://google.invalid/o/oauth2/v2/auth"),
    };
    Backend backend{http, settings, backendSettings.address};
    FakeModel models;
    LocalTokens tokens;
    PromptCatalog prompts{http, backend, backendSettings.promptKey, m_folder.filePath("prompts.json")};
    FakeFileDialogs dialogs;
    WebSearch search{http, backend, backendSettings.searchKey};
    FakeWebEngine web;
    FakeSpeech speech;

    /// With those that a test has made itself in place of ours: `forWorkspace(network)`.
    template <class... Own>
    Services forWorkspace(Own &...own)
    {
        return {
            .keys = chosen<KeyStore>(keys, own...),
            .settings = chosen<Settings>(settings, own...),
            .http = chosen<Http>(http, own...),
            .backend = chosen<Backend>(backend, own...),
            .models = chosen<ModelService>(models, own...),
            .tokens = chosen<LocalTokens>(tokens, own...),
            .prompts = chosen<PromptCatalog>(prompts, own...),
            .dialogs = chosen<FileDialogs>(dialogs, own...),
            .search = chosen<WebSearch>(search, own...),
            .web = chosen<WebEngine>(web, own...),
            .speech = chosen<Speech>(speech, own...),
            .backendSettings = chosen<const BackendSettings>(backendSettings, own...),
        };
    }
};
