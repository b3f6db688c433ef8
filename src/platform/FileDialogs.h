#pragma once

#include "base/Task.h"

#include <QStringList>

/// What a file dialog shows.
struct FileQuestion
{
    /// Stands in the dialog's title.
    QString message;
    /// The title of the button that confirms. The system's own when empty.
    QString button = {};
    /// The folder to begin in, or for saving the suggested name or path. The system's choice when empty.
    QString start = {};
};

/// The system's dialogs for files and folders, over the main window.
///
/// Each gives the chosen path, which is empty when the user has cancelled or there is no window. Ending the task closes
/// the dialog.
class FileDialogs
{
public:
    virtual ~FileDialogs() = default;

    virtual Task<QString> askForFolder(FileQuestion question) = 0;
    /// Several that exist, in the dialog's order.
    virtual Task<QStringList> askForFiles(FileQuestion question) = 0;
    /// The user has agreed to replace a file that exists.
    virtual Task<QString> askWhereToSave(FileQuestion question) = 0;
};
