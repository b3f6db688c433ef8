#pragma once

#include <QStringList>

/// The web addresses that are written in a message, in their order. One that begins with "www." gets "http://".
QStringList linksIn(QStringView text);
