#pragma once

#include <QByteArray>

/// The format of a picture by its signature, as Qt names it: "png". Empty for anything else.
///
/// QImageReader is not asked, because it takes SVG files, and notes that begin with "P1" or "BM", for pictures.
QByteArray pictureFormat(const QByteArray &bytes);
