#pragma once

#include <QImage>

#include <vector>

namespace tesseract {
class TessBaseAPI;
}

/// Whole lines of a picture of dark ink on white. A full page takes seconds, so it is read in strips, several at a
/// time.
struct Strip
{
    /// In Format_Grayscale8.
    QImage ink;
    QString text = {};
    /// Of each word, from 0 to 100.
    std::vector<float> confidences = {};

    /// Cuts where it is blank. The strips are in the order of reading; a blank picture has none.
    static std::vector<Strip> of(const QImage &ink);

    void read(tesseract::TessBaseAPI &reader);
};
