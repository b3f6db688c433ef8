#pragma once

#include "base/Task.h"

#include <QUrl>

class Http;

/// Reads a text document from the web for the model, one page at a time.
namespace DocumentRequest {
/// Gives the page that begins after `offset` characters, or says where a redirect leads without following it. Throws a
/// Problem for what is no text or too long.
Task<QString> fetch(Http *http, QUrl url, qsizetype offset);
}
