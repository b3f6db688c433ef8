#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "platform/FileDialogs.h"

#include <QPointer>
#include <QWindow>

#include <functional>
#include <memory>

class QFileDialog;

/// The desktop's own dialogs where Qt has a theme for them, else Qt's. They need Qt Widgets, which no lower floor
/// links.
class SystemFileDialogs final : public FileDialogs, private ProblemListener
{
public:
    void showOver(QWindow *window) { m_window = window; }

    Task<QString> askForFolder(FileQuestion question) override;
    Task<QStringList> askForFiles(FileQuestion question) override;
    Task<QString> askWhereToSave(FileQuestion question) override;

private:
    using Dialog = std::unique_ptr<QFileDialog, std::function<void(QFileDialog *)>>;

    void hear(const Problem &) override {}
    Dialog newDialog();
    Task<> discard(QFileDialog *dialog);
    Task<QStringList> ask(QFileDialog *dialog, FileQuestion question);

    QPointer<QWindow> m_window;
    Scope m_work{*this};
};
