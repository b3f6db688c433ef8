/*
 * Compares the beginning of the bytes with a table of signatures and gives the format of the first
 * match. WEBP and BMP are checked on their own, since one run of bytes can't tell them.
 */
#include "engine/attachments/pictureFormat.h"

#include <QList>
#include <QtEndian>

using namespace Qt::StringLiterals;

// Two letters say little. The second header begins with its own size, which tells its version.
static bool isBitmap(const QByteArray &bytes)
{
    static const QList<quint32> headerSizes{12, 40, 52, 56, 64, 108, 124};
    // The first header has 14 bytes and the smallest second one 12, which makes 26. So the four
    // bytes at 14 can be read.
    return bytes.startsWith("BM") && bytes.size() >= 26 &&
           headerSizes.contains(qFromLittleEndian<quint32>(bytes.constData() + 14));
}

QByteArray pictureFormat(const QByteArray &bytes)
{
    struct Signature
    {
        QByteArray format;
        QByteArray start;
        qsizetype offset = 0;
    };
    // "_ba" keeps zero bytes, where a plain literal would end at the first.
    static const QList<Signature> signatures{{"png", "\x89PNG\r\n\x1a\n"}, {"jpeg", "\xff\xd8\xff"}, {"gif", "GIF87a"},
        {"gif", "GIF89a"}, {"tiff", "II*\0"_ba}, {"tiff", "MM\0*"_ba}, {"ico", "\0\0\1\0"_ba}, {"heic", "ftyphei", 4},
        {"heic", "ftyphev", 4}, {"heic", "ftypmif1", 4}, {"heic", "ftypmsf1", 4}, {"avif", "ftypavi", 4}};
    for (const Signature &signature : signatures) {
        if (bytes.mid(signature.offset, signature.start.size()) == signature.start)
            return signature.format;
    }
    if (bytes.startsWith("RIFF") && bytes.mid(8, 4) == "WEBP")
        return "webp";
    return isBitmap(bytes) ? "bmp" : QByteArray();
}
