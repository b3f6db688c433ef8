// The yardstick of transcript.cpp: a web view that is already running opens the long chat at its end. Prints the
// milliseconds until its first picture, and the megabytes that it added.

#include "bench/Figures.h"
#include "bench/LongChat.h"
#include "bench/memory.h"
#include "tests/TestFolder.h"

#include <QApplication>
#include <QSignalSpy>
#include <QTest>
#include <QWebEngineView>

#include <unistd.h>

// The second frame begins when the first has been drawn.
static const QString frame =
    "<!doctype html><meta charset=utf-8><style>"
    "body { font: 15px/24px Inter; max-width: 738px; margin: auto }"
    ".prompt, pre { background: #f3f3f3; border-radius: 20px; padding: 12px 17px }"
    "</style><body>%1<script>scrollTo(0, document.body.scrollHeight);"
    "requestAnimationFrame(() => requestAnimationFrame(() => document.title = location.href + '!'))"
    "</script>";

static void showPage(QWebEngineView &view, const QUrl &page)
{
    QSignalSpy titles(&view, &QWebEngineView::titleChanged);
    view.load(page);
    while (view.title() != page.toString() + '!') {
        if (!titles.wait(60'000))
            qFatal("The page did not appear.");
    }
}

int main(int argc, char *argv[])
{
    if (getuid() == 0)
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    QApplication application(argc, argv);
    const TestFolder folder;
    const QUrl shortPage = QUrl::fromLocalFile(folder.write("short.html", frame.arg("Owls").toUtf8()));
    const QUrl longPage = QUrl::fromLocalFile(folder.write("long.html", frame.arg(LongChat().html).toUtf8()));
    QWebEngineView view;
    view.resize(1440, 850);
    view.show();
    showPage(view, shortPage);
    QTest::qWait(500);

    const double before = megabytesHeld();
    const auto start = std::chrono::steady_clock::now();
    showPage(view, longPage);
    const double time = millisecondsSince(start);
    std::printf("%f %f\n", time, megabytesHeld() - before);
}
