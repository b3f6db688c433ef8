#pragma once

class Backend;
class FileDialogs;
class Http;
class KeyStore;
class LocalTokens;
class ModelService;
class PromptCatalog;
class Settings;
class Speech;
class WebEngine;
class WebSearch;
struct BackendSettings;

/// What the workspace reaches outside itself. Each outlives it.
struct Services
{
    KeyStore &keys;
    Settings &settings;
    Http &http;
    Backend &backend;
    ModelService &models;
    LocalTokens &tokens;
    PromptCatalog &prompts;
    FileDialogs &dialogs;
    WebSearch &search;
    WebEngine &web;
    Speech &speech;
    const BackendSettings &backendSettings;
};
