#pragma once

#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "platform/Settings.h"
#include "tests/LocalServices.h"

/// The services of this machine, and the way on which the program reaches their backend.
struct LocalBackend : LocalServices
{
    using LocalServices::LocalServices;

    const BackendSettings place = BackendSettings::load();
    NetworkHttp http{place.ownCertificate()};
    Settings settings{folder().path("settings.ini")};
    Backend backend{http, settings, place.address};
};
