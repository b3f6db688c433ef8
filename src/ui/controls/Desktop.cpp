/*
 * Connects views with the clipboard, other programs and the window manager. What opens something
 * is started in `m_work`, whose problems come back through `hear()` as `failed()`.
 */
#include "ui/controls/Desktop.h"

#include "platform/DesktopPrograms.h"
#include "platform/Paths.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QWindow>

bool Desktop::copy(const QString &text)
{
    QClipboard *clipboard = QGuiApplication::clipboard();
    clipboard->setText(text);
    const QMimeData *content = clipboard->mimeData();
    // Reads the text back, because `setText()` doesn't tell whether it has worked.
    return content && content->text() == text;
}

void Desktop::openLink(const QUrl &link)
{
    m_work.start(DesktopPrograms::openLink(link));
}

void Desktop::openFolder(const QUrl &folder)
{
    m_work.start(DesktopPrograms::openFolder(folder.toLocalFile()));
}

void Desktop::reveal(const QUrl &item)
{
    m_work.start(DesktopPrograms::reveal(item.toLocalFile()));
}

void Desktop::email(const QString &subject, const QString &body)
{
    m_work.start(DesktopPrograms::writeEmail(subject, body));
}

void Desktop::minimise(QObject *window)
{
    // Null and objects other than windows are left alone. Adding the flag keeps the others, such
    // as maximised.
    if (auto *shown = qobject_cast<QWindow *>(window))
        shown->setWindowStates(shown->windowStates() | Qt::WindowMinimized);
}

QString Desktop::shortPath(const QUrl &file)
{
    return Paths::abbreviated(file.toLocalFile());
}
