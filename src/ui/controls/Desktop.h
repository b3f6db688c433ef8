#pragma once

#include "base/Problem.h"
#include "base/Scope.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>

/// What views hand to the rest of the desktop: the clipboard, other programs and the window manager.
class Desktop : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// True when the clipboard holds the text afterwards.
    Q_INVOKABLE static bool copy(const QString &text);

    /// Refuses all but http and https.
    Q_INVOKABLE void openLink(const QUrl &link);
    Q_INVOKABLE void openFolder(const QUrl &folder);
    /// Shows a file or folder in the folder around it.
    Q_INVOKABLE void reveal(const QUrl &item);
    Q_INVOKABLE void email(const QString &subject, const QString &body);

    /// Not `showMinimized()`, after which a maximised window comes back small.
    Q_INVOKABLE static void minimise(QObject *window);

    Q_INVOKABLE static QString path(const QUrl &file) { return file.toLocalFile(); }
    Q_INVOKABLE static QUrl fileUrl(const QString &path) { return QUrl::fromLocalFile(path); }
    /// With "~" for the home folder.
    Q_INVOKABLE static QString shortPath(const QUrl &file);

signals:
    /// Something was not opened. The window shows the sentence as a notice.
    void failed(const QString &sentence);

private:
    void hear(const Problem &problem) override { emit failed(problem.sentence()); }

    Scope m_work{*this};
};
