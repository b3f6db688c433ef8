/*
 * Reads files or a picture from the clipboard and emits them. `isOffered()` and `paste()` share
 * the same two helpers, so they agree on what counts.
 */
#include "ui/controls/FilePaste.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

using namespace Qt::StringLiterals;

static QList<QUrl> copiedFiles()
{
    const QMimeData *content = QGuiApplication::clipboard()->mimeData();
    QList<QUrl> files = content && content->hasUrls() ? content->urls() : QList<QUrl>();
    // Links to web pages are also URLs, but not files to paste.
    files.removeIf([](const QUrl &url) { return !url.isLocalFile(); });
    return files;
}

// Empty when there is no picture.
static QString copiedPictureType()
{
    const QMimeData *content = QGuiApplication::clipboard()->mimeData();
    const QStringList offered = content ? content->formats() : QStringList();
    for (const QString &type : {u"image/png"_s, u"image/tiff"_s}) {
        if (offered.contains(type))
            return type;
    }
    return {};
}

bool FilePaste::isOffered()
{
    return !copiedPictureType().isEmpty() || !copiedFiles().isEmpty();
}

void FilePaste::paste()
{
    // Files go first, because a copied file may come with a picture of itself, and one paste must
    // not give both.
    if (const QList<QUrl> files = copiedFiles(); !files.isEmpty())
        emit filesPasted(files);
    else if (const QString type = copiedPictureType(); !type.isEmpty())
        emit picturePasted(QGuiApplication::clipboard()->mimeData()->data(type));
}
