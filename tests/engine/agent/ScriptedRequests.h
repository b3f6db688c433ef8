#pragma once

#include <QByteArray>

/// Steps with which the scripted agent asks for permission, for TestWorkspace::send(). Each ends with a comma. They are
/// what the real agent sends, shortened, and what it could send.
namespace ScriptedRequests {
inline QByteArray command(const QByteArray &id, const QByteArray &text, const QByteArray &folder = "$P")
{
    const QByteArray call = "'toolCallId': '" + id + "', 'title': '" + text +
                            "', 'kind': 'execute', 'rawInput': {'command': '" + text + "', 'workdir': '" + folder +
                            "'}, 'locations': [{'path': '" + folder + "'}]";
    return "{'ask': {" + call + "}}, {'update': {'sessionUpdate': 'tool_call_update', 'status': 'in_progress', " +
           call + "}}, ";
}

inline QByteArray edit(const QByteArray &id, const QByteArray &file, const QByteArray &diff = "@@ -0,0 +1 @@\\n+new")
{
    const QByteArray path = "'$P/" + file + "'";
    return "{'ask': {'toolCallId': '" + id + "', 'title': " + path +
           ", 'kind': 'edit', 'locations': [{'path': " + path + "}], 'rawInput': {'filepath': " + path +
           ", 'diff': 'Index\\n" + diff + "'}, 'content': [{'type': 'diff', 'path': " + path +
           ", 'newText': 'new'}]}}, ";
}

inline QByteArray editWithCommand(const QByteArray &id, const QByteArray &diff, const QByteArray &text)
{
    return edit(id, "a.txt", diff).replace("'rawInput': {", "'rawInput': {'command': '" + text + "', ");
}

inline QByteArray longEdit(int lines)
{
    return "{'askLong': {'path': '$P/long.txt', 'lines': " + QByteArray::number(lines) + "}}, ";
}
}
