#pragma once

#include "base/Task.h"

#include <QUrl>

/// Hands things to the programs that the user has chosen for them. Those outlive ours.
///
/// Each throws a Problem when no program has taken the thing.
namespace DesktopPrograms {
/// A page in the browser. Only http and https are handed on, because a model may have written the link.
Task<> openLink(QUrl link);
/// The folder's content in the file manager.
Task<> openFolder(QString path);
/// The folder around a file or folder, with that one selected where the file manager can do so.
Task<> reveal(QString path);
/// A new message in the mail program, which the user still has to address and send.
Task<> writeEmail(QString subject, QString body);
}
