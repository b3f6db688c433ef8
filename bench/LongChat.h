#pragma once

#include "engine/library/ThreadInfo.h"

#include <QRandomGenerator>

/// A chat of 2,000 replies with prose, lists, code, tables and tool calls, and the same as a web page.
class LongChat
{
public:
    ThreadInfo chat;
    QString html;

    LongChat()
    {
        for (int reply = 0; reply < 2'000; ++reply)
            addTurn(reply);
    }

private:
    QString words(int count)
    {
        static const QStringList known =
            QString("the agent reads files größer and changes them, owls page of a").split(' ');
        QStringList words;
        while (words.size() < count)
            words.append(known[m_random.bounded(int(known.size()))]);
        return words.join(' ');
    }

    void addTurn(int number)
    {
        const QString prompt = words(20);
        chat.lines.append({.user = true, .text = prompt});
        html += "<div class=prompt>" + prompt + "</div><details><summary>4 steps</summary></details>";

        Line reply;
        for (int step = 0; step < 4; ++step)
            reply.steps.append({.id = QString::number(step), .title = "read", .file = "owls.css", .finished = true});
        const auto add = [&](const QString &markdown, const QString &markup, const QString &text) {
            reply.text += markdown.arg(text);
            html += markup.arg(text);
        };
        for (int paragraph = 0; paragraph < 3; ++paragraph)
            add("**Owls** %1 `owls.css`.\n\n", "<p><b>Owls</b> %1 <code>owls.css</code>.</p>", words(60));
        for (int item = 0; item < 4; ++item)
            add("- %1\n", "<li>%1</li>", words(12));
        if (number % 2 == 1)
            add("\n```js\n%1```\n", "<pre>%1</pre>", (words(8) + '\n').repeated(12));
        if (number % 5 == 4) {
            add("\n| Owl | Place |\n|---|---|\n| %1 | oak |\n| Barn owl | stable |\n",
                "<table><tr><th>Owl<th>Place<tr><td>%1<td>oak<tr><td>Barn owl<td>stable</table>", words(5));
        }
        html += "<div><button>Copy</button><button>Share</button><button>More</button></div>";
        chat.lines.append(reply);
    }

    QRandomGenerator m_random{7};
};
