#pragma once

class Backend;
class KeyStore;

/// What the workspace reaches outside itself. Each outlives it.
struct Services
{
    KeyStore &keys;
    Backend &backend;
};
