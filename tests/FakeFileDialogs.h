#pragma once

#include "base/Waiting.h"
#include "platform/FileDialogs.h"

#include <QCoreApplication>
#include <QPointer>

/// Dialogs that stay open until the test answers them.
class FakeFileDialogs final : public FileDialogs
{
public:
    QList<FileQuestion> asked;

    Task<QString> askForFolder(FileQuestion question) override { return ask(question); }
    Task<QStringList> askForFiles(FileQuestion question) override
    {
        const QString paths = co_await ask(question);
        co_return paths.split('\n', Qt::SkipEmptyParts);
    }
    Task<QString> askWhereToSave(FileQuestion question) override { return ask(question); }

    bool isOpen() const { return !m_open.isNull(); }
    /// Closes the open dialog and lets the asker go on. An empty path cancels. Several paths stand one a line.
    void answer(const QString &path)
    {
        if (!m_open)
            qFatal("No dialog is open.");
        m_path = path;
        const QPointer<Waiting> open = m_open;
        open->wake();
        while (open)
            QCoreApplication::processEvents();
    }

private:
    Task<QString> ask(FileQuestion question)
    {
        asked.append(question);
        Waiting closed;
        m_open = &closed;
        co_await closed;
        co_return m_path;
    }

    QPointer<Waiting> m_open;
    QString m_path;
};
