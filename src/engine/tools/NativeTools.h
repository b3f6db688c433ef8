#pragma once

#include "base/Task.h"

#include <QHash>
#include <QJsonArray>
#include <QJsonObject>

#include <functional>

class QImage;

/// The tools of our own that the model can call: questions, searches, the browser and so on.
namespace NativeTools {
/// Takes the model's arguments and gives one content item, {"type": "text", "text": …} or a picture. The model reads
/// the sentence of a Problem that it throws.
using Tool = std::function<Task<QJsonObject>(QJsonObject arguments)>;

QJsonObject textItem(const QString &text);
/// A screenshot as a JPEG of at most 1,920 pixels a side. Throws a Problem when there is nothing to see. It takes a
/// while, and any thread may ask.
QJsonObject imageItem(const QImage &screenshot);

/// By name. A tool that isn't in here is not offered to the model.
using Table = QHash<QString, Tool>;

/// How the model is told of the tools in the table.
QJsonArray descriptionsOf(const Table &tools);

/// What the model should know to use these tools well. Begins with a line break and names the present time.
QString guidance(const Table &tools);

/// What the model may pass with one call.
inline constexpr qsizetype mostCallBytes = 65'536;

/// Answers one message of the Model Context Protocol. Empty when the message expects no answer.
Task<QByteArray> reply(QByteArray message, Table tools);
}
