#pragma once

#include <QImage>

/// The picture as dark ink on white, in Format_Grayscale8: each pixel is as dark as it differs from the ground behind
/// it. So a dark terminal, a red banner in a light page and blue code on black all look like print.
QImage inkOf(const QImage &picture);
