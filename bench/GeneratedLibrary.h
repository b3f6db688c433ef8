#pragma once

#include "engine/library/Library.h"

#include <QRandomGenerator>

inline QString generatedText(int words, QRandomGenerator &random)
{
    static const QStringList known{
        "the", "agent", "reads", "files", "größer", "and\n", "\"quotes\"", "them;", "owls", "page"};
    QString text;
    for (int i = 0; i < words; ++i)
        text += known[random.bounded(int(known.size()))] + ' ';
    return text;
}

/// 5,000 chats in 100 projects, of 400 characters a message. The one on the screen is far down the sidebar.
inline Library libraryOfManyChats(int messagesEach)
{
    QRandomGenerator random(7);
    Library library;
    for (int i = 0; i < 5'000; ++i) {
        ThreadInfo chat{.folder = QUrl(QString("file:///home/ada/project%1").arg(i % 100))};
        for (int line = 0; line < messagesEach; ++line)
            chat.lines.append({.user = line % 2 == 0, .text = generatedText(line % 2 == 0 ? 14 : 120, random)});
        library.threads.append(chat);
    }
    library.current = library.threads[2'570].id;
    return library;
}

/// Chats of 60 messages, about 2 KB each, until their texts have this many megabytes. The same ones each time.
inline Library generatedLibrary(int megabytes)
{
    QRandomGenerator random(7);
    const auto text = [&](int words) { return generatedText(words, random); };
    Library library;
    for (qsizetype size = 0; size < megabytes * 1'000'000;) {
        ThreadInfo chat{.folder = QUrl("file:///home/ada/project")};
        for (int i = 0; i < 30; ++i) {
            chat.lines.append({.user = true, .text = text(20)});
            Line reply{.text = text(600)};
            for (int step = 0; step < 4; ++step)
                reply.steps.append({.id = QString::number(step), .title = "read", .detail = text(3), .finished = true});
            size += chat.lines.last().text.size() + reply.text.size() + 400;
            chat.lines.append(reply);
        }
        library.threads.append(chat);
    }
    library.current = library.threads.first().id;
    return library;
}
