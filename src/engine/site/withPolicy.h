#pragma once

#include <QByteArray>

/// The page as a preview gets it: valid UTF-8 without a byte order mark, whose first element is a content security
/// policy that allows nothing but the site's own files and inline code.
QByteArray withPolicy(const QByteArray &page);
