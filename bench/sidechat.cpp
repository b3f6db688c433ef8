// The general chat in the real window, drawn by software, beside a frame: opening a conversation of 2,000 lines,
// sending in it, and searching 20 MB of conversations.

#include "bench/GeneratedLibrary.h"
#include "bench/LongestHold.h"
#include "bench/timeToPicture.h"
#include "tests/TestWindow.h"
#include "workspace/sidechat/SideChats.h"

#include <QApplication>

// Questions and answers alternate, starting with a question: 2,000 lines are 1,000 of each. The
// generator is passed by reference, so each text continues its sequence instead of repeating the
// last one.
static Conversation conversationOf(int lines, QRandomGenerator &random)
{
    Conversation conversation;
    for (int line = 0; line < lines; ++line)
        conversation.lines.append({.user = line % 2 == 0, .text = generatedText(line % 2 == 0 ? 20 : 300, random)});
    return conversation;
}

/// The long one comes first. Only the last line of the last one speaks of a bat.
static QList<Conversation> twentyMegabytes()
{
    // A fixed seed, so that each run of the benchmark searches the same texts.
    QRandomGenerator random(7);
    QList<Conversation> conversations{conversationOf(2'000, random)};
    // 999 conversations of 20 lines join the long one, which makes 21,980 lines.
    while (conversations.size() < 1'000)
        conversations.append(conversationOf(20, random));
    conversations.last().lines.last().text += "A bat";
    return conversations;
}

// Sends a question nine times in the chat that is open and takes the median time until the picture
// after Return.
static double timeToThinking(TestWindow &ui, SideChatSession &chat)
{
    std::vector<double> times;
    for (int run = 0; run < 9; ++run) {
        // Return sends the draft, so each run needs a new one. The pause keeps drawing it out of
        // the measured time.
        chat.setDraft("And what do owls eat?");
        QTest::qWait(200);
        times.push_back(timeToPicture(ui.window, [&] { QTest::keyClick(ui.window, Qt::Key_Return); }));
        if (!ui.find("sideChatWorking"))
            qFatal("The picture doesn't say that the model thinks.");
        // Ends the answer, so that the next run starts from a chat that isn't working.
        chat.stop();
    }
    return median(times);
}

static void measureSearch(TestWindow &ui)
{
    ConversationRows &list = *ui.workspace.sideChats()->conversations();
    // Runs the event loop until the list has exactly this many rows. A wrong number of hits ends
    // the benchmark instead of giving a time for the wrong work.
    const auto waitForResults = [&](int count) {
        if (!QTest::qWaitFor([&] { return list.results()->rowCount() == count; }))
            qFatal("The search has found something else.");
    };
    // After the composer has taken the focus back.
    QTest::qWait(200);
    list.openSearch();
    std::vector<double> times, holds;
    for (int run = 0; run < 5; ++run) {
        QTest::qWait(200);
        // Made anew in each run, and read after the field has been emptied, so it covers both the
        // search and the return of the long list.
        const LongestHold hold;
        const auto start = std::chrono::steady_clock::now();
        // In capitals, while the text says "bat", so the one hit also needs a search that ignores
        // case.
        ui.type("BAT");
        waitForResults(1);
        times.push_back(millisecondsSince(start));
        ui.find("conversationSearch")->setProperty("text", "");
        // Back to the long list before the next run, or its wait for one row could be over at
        // once.
        waitForResults(1'000);
        QTest::qWait(100);
        holds.push_back(hold.value());
    }
    printFigure("side chat, search of 20 MB", median(times), "ms", frameTime, atMost(300));
    printFigure("side chat, search, longest hold", median(holds), "ms", frameTime, atMost(frameTime));
}

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    QApplication application(argc, argv);
    TestWindow ui;
    Library &library = ui.workspace.library()->changeOutsideChats();
    library.account = Account{.token = "t", .plan = "free"};
    library.conversations = twentyMegabytes();
    SideChatSession &chat = *ui.workspace.sideChats()->chatSession();
    QTest::qWait(500);

    // The keys and items used below belong to the chat's own view, so the mode is changed first.
    const double entering = timeToPicture(ui.window, [&] { ui.workspace.window()->setMode(WindowState::Mode::chat); });
    printFigure("side chat, entering chat mode", entering, "ms", frameTime, {});
    printFigure(
        "side chat, first Return to \"Thinking\"", timeToThinking(ui, chat), "ms", frameTime, atMost(frameTime));

    // The same measurement follows in the long conversation, so the two figures for Return show
    // what its 2,000 lines add.
    const double opening = timeToPicture(ui.window, [&] { chat.open(library.conversations.at(0).id); });
    // Nearly everything must lie above the visible part. A first picture of the beginning would be
    // quick, but not what the reader is to see.
    if (ui.find("readingPosition")->property("shareAbove").toDouble() < 0.99)
        qFatal("The first picture is not that of the end.");
    printFigure("side chat, 2,000 lines to the first picture", opening, "ms", frameTime, atMost(200));
    printFigure(
        "side chat, 2,000 lines, Return to \"Thinking\"", timeToThinking(ui, chat), "ms", frameTime, atMost(frameTime));
    measureSearch(ui);
}
