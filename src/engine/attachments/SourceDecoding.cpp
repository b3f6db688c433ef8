/*
 * Makes a Source of bytes or of a file. decodeFile reads the file in the background and hands its
 * bytes to decode, which looks at their signature: a picture goes to a helper program that prints
 * its thumbnail and text, and anything else has to be text. What can't be used is thrown as a
 * Problem with a sentence for the user. Both ways cut the text to the same length.
 */
#include "engine/attachments/SourceDecoding.h"

#include "base/Characters.h"
#include "base/inBackground.h"
#include "base/Problem.h"
#include "engine/attachments/pictureFormat.h"
#include "engine/attachments/ReaderProtocol.h"
#include "platform/ProgramRun.h"
#include "platform/Resources.h"

#include <QCoreApplication>
#include <QFile>
#include <QStringDecoder>

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>

using namespace Qt::StringLiterals;

static constexpr qsizetype mostBytes = 12'000'000;
// Far more than a thumbnail and the text of a page.
static constexpr qsizetype mostReaderOutput = 8'000'000;

static const QString tooLarge = u"Choose a source under 12 MB."_s;
static const QString noSource = u"Choose a text file or screenshot."_s;
static const QString unreadablePicture = u"Could not open this screenshot."_s;

static QByteArray contentOf(const QString &path, const QString &name)
{
    const auto failure = [&](const QString &reason) {
        return Problem(u"“%1” could not be read: %2."_s.arg(name, reason));
    };
    // Without O_NONBLOCK a named pipe would wait until somebody writes to it.
    const int descriptor = open(QFile::encodeName(path).constData(), O_RDONLY | O_CLOEXEC | O_NONBLOCK | O_NOCTTY);
    // A socket gives ENXIO. It is no file to choose, so it gets that sentence and not the
    // system's.
    if (descriptor < 0)
        throw errno == ENXIO ? Problem(noSource) : failure(qt_error_string(errno));
    QFile file;
    // From here on the QFile closes the descriptor, also when one of the checks below throws.
    file.open(descriptor, QFile::ReadOnly, QFile::AutoCloseHandle);
    struct stat status = {};
    // Asks the open descriptor and not the path, so what is checked is what is read. Folders,
    // pipes and devices end here.
    if (fstat(descriptor, &status) != 0 || !S_ISREG(status.st_mode))
        throw Problem(noSource);
    // Refuses a large file before reading it. The read below takes up to one byte more than
    // allowed, by which decode notices a file that has grown.
    if (status.st_size > mostBytes)
        throw Problem(tooLarge);
    // It may have grown, and those in /proc tell no size.
    const QByteArray bytes = file.read(mostBytes + 1);
    if (file.error() != QFile::NoError)
        throw failure(file.errorString());
    return bytes;
}

static QString textIn(const QByteArray &bytes)
{
    // Stateless makes a character that is cut off at the end an error. Otherwise the decoder would
    // wait for the rest of it.
    QStringDecoder decoder(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = decoder(bytes);
    // A zero byte is valid UTF-8, but speaks for binary data.
    if (decoder.hasError() || text.isEmpty() || bytes.contains('\0'))
        throw Problem(noSource);
    return Characters::first(ReaderProtocol::mostCharacters, text);
}

/// What the picture reader has printed. It belongs to the thread of the pipes until the reader has ended.
struct ReaderOutput
{
    // First the unfinished line of the thumbnail, then only the text that follows it.
    QByteArray bytes;
    /// Empty until its line is complete.
    QByteArray thumbnail;
    /// Of the main thread, where it ends with the task.
    std::weak_ptr<SourceDecoding::Preview> preview;

    bool add(const QByteArray &piece)
    {
        bytes += piece;
        // A piece can end anywhere in the line, so decoding waits for the line break. What has
        // come behind it stays as the beginning of the text.
        if (thumbnail.isEmpty() && piece.contains('\n')) {
            const qsizetype end = bytes.indexOf('\n');
            thumbnail = QByteArray::fromBase64(bytes.first(end));
            bytes.remove(0, end + 1);
            // Runs later and on another thread, so it holds copies and not this object. If the
            // task has ended by then, lock() gives null and nobody is called.
            const auto show = [preview = preview, thumbnail = thumbnail] {
                if (const auto wanted = preview.lock())
                    (*wanted)(thumbnail);
            };
            QMetaObject::invokeMethod(qApp, show, Qt::QueuedConnection);
        }
        return bytes.size() <= mostReaderOutput;
    }
};

static Task<Source> readPicture(QByteArray bytes, QByteArray format, QString name, SourceDecoding::Preview preview)
{
    // Only this coroutine owns the preview, and the output merely refers to it. So it ends with
    // the task, even if the reader still prints.
    const auto wanted = std::make_shared<SourceDecoding::Preview>(preview);
    const auto output = std::make_shared<ReaderOutput>();
    output->preview = wanted;
    const Program program{.path = QFile::encodeName(Resources::helper(u"pictures/brindlark-read-picture"_s)),
        .arguments = {format},
        // On a busy computer the threads of OpenMP wait for each other for seconds.
        .environment = {"OMP_THREAD_LIMIT=1", "LC_ALL=C.UTF-8"}};
    ProgramRun run(program, {.input = bytes, .reader = std::bind_front(&ReaderOutput::add, output)});
    const ProgramResult result = co_await run.result();

    // Comes before the general check, which would take this exit code for an unreadable picture.
    if (result.end.exitCode == ReaderProtocol::missingLanguage)
        throw Problem(u"Text recognition is unavailable. Install the package tesseract-ocr-eng."_s);
    if (result.wasCut || !result.end.isSuccess() || output->thumbnail.isEmpty())
        throw Problem(unreadablePicture);
    if (output->bytes.isEmpty())
        throw Problem(u"No text detected. DeepSeek can use screenshot text only."_s);
    const QString text = Characters::first(ReaderProtocol::mostCharacters, QString::fromUtf8(output->bytes));
    co_return Source{.name = name, .text = text, .thumbnail = output->thumbnail};
}

Task<Source> SourceDecoding::decode(QByteArray bytes, QString name, Preview preview)
{
    if (bytes.size() > mostBytes)
        throw Problem(tooLarge);
    const QByteArray format = pictureFormat(bytes);
    // These are recognized only to be refused with the right sentence. Otherwise they would be
    // tried as text.
    if (format == "heic" || format == "avif")
        throw Problem(unreadablePicture);
    if (!format.isEmpty())
        co_return co_await readPicture(bytes, format, name, preview);
    const QString text = co_await inBackground(&textIn, bytes);
    co_return Source{.name = name, .text = text};
}

Task<Source> SourceDecoding::decodeFile(QString path, QString name, Preview preview)
{
    const QByteArray bytes = co_await inBackground(&contentOf, path, name);
    co_return co_await decode(bytes, name, preview);
}
