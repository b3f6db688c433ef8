#pragma once

#include "base/Task.h"
#include "engine/attachments/Source.h"

#include <functional>

/// Makes attachments of files and pasted pictures, on this computer. What is neither a text in UTF-8 nor a picture with
/// text in it throws a Problem. Ending a task ends the program that reads its picture.
namespace SourceDecoding {
/// Called on the main thread with the thumbnail of a picture, before its text is read. The task may still fail.
using Preview = std::function<void(const QByteArray &png)>;

Task<Source> decode(QByteArray bytes, QString name, Preview preview);
Task<Source> decodeFile(QString path, QString name, Preview preview);
}
