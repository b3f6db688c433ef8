#pragma once

#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>

/// Takes from the clipboard what an editor can't paste: files, or else a picture.
class FilePaste : public QObject
{
    Q_OBJECT
    QML_ELEMENT

public:
    Q_INVOKABLE static bool isOffered();
    Q_INVOKABLE void paste();

signals:
    void filesPasted(const QList<QUrl> &files);
    /// A PNG or a TIFF, as the clipboard's owner has made it.
    void picturePasted(const QByteArray &bytes);
};
