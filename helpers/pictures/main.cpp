// Makes the thumbnail of an attached picture and reads its text. It is a program of its own because it decodes what
// anybody may have made, and because Tesseract aborts its process on an inner error.

#include "engine/attachments/ReaderProtocol.h"
#include "inkOf.h"
#include "recognise.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QFile>
#include <QImageReader>

#include <unistd.h>

#include <cstdio>

static constexpr int thumbnailBound = 720;
static constexpr int recognitionBound = 2'400;

static QSize within(int bound, QSize size)
{
    if (size.width() <= bound && size.height() <= bound)
        return size;
    return size.scaled(bound, bound, Qt::KeepAspectRatio).expandedTo({1, 1});
}

static QImage scaledTo(QSize size, const QImage &picture)
{
    return picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

// Null when it can't be decoded. A large picture is scaled while it is read, and so never lies in memory whole.
static QImage decode(QByteArray bytes, const char *format)
{
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer, format);
    reader.setAutoDetectImageFormat(false);
    reader.setAutoTransform(true);
    if (const QSize size = reader.size(); size != within(recognitionBound, size))
        reader.setScaledSize(within(recognitionBound, size));
    return reader.read();
}

static QByteArray thumbnailOf(const QImage &picture)
{
    QImage thumbnail = scaledTo(within(thumbnailBound, picture.size()), picture);
    thumbnail.convertTo(thumbnail.hasAlphaChannel() ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    QBuffer png;
    return thumbnail.save(&png, "PNG") ? png.data() : QByteArray();
}

static void print(const QByteArray &bytes)
{
    std::fwrite(bytes.constData(), 1, size_t(bytes.size()), stdout);
    std::fflush(stdout);
}

int main(int argc, char *argv[])
{
    // The application ends it much earlier, unless it has been killed itself.
    alarm(60);
    // It finds the plugins of the formats.
    const QCoreApplication application(argc, argv);
    QFile input;
    if (argc != 2 || !input.open(stdin, QFile::ReadOnly))
        return ReaderProtocol::unreadablePicture;

    const QImage picture = decode(input.readAll(), argv[1]);
    const QByteArray thumbnail = picture.isNull() ? QByteArray() : thumbnailOf(picture);
    if (thumbnail.isEmpty())
        return ReaderProtocol::unreadablePicture;
    print(thumbnail.toBase64() + '\n');

    // The letters of a screen are half as high as those that Tesseract has learnt from.
    const QImage enlarged = scaledTo(within(recognitionBound, 2 * picture.size()), inkOf(picture));
    const std::optional<QString> text = recognise(enlarged.convertToFormat(QImage::Format_Grayscale8));
    if (!text)
        return ReaderProtocol::missingLanguage;
    print(text->toUtf8());
    return ReaderProtocol::success;
}
