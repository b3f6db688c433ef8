#pragma once

#include "platform/FileDialogs.h"

#include <QPointer>
#include <QWindow>

class QFileDialog;

/// The desktop's own dialogs where Qt has a theme for them, else Qt's. They need Qt Widgets, which no lower floor
/// links.
class SystemFileDialogs final : public FileDialogs
{
public:
    void showOver(QWindow *window) { m_window = window; }

    Task<QString> askForFolder(FileQuestion question) override;
    Task<QStringList> askForFiles(FileQuestion question) override;
    Task<QString> askWhereToSave(FileQuestion question) override;

private:
    Task<QStringList> ask(QFileDialog *dialog, FileQuestion question);

    QPointer<QWindow> m_window;
};
