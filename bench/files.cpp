// What it costs to read a file in a tab, drawn by software: a long source beside Qt's own editor and highlighter, and
// the worst files of 2 MB that we could think of.

#include "bench/LongestHold.h"
#include "bench/timeToPicture.h"
#include "engine/files/FileSyntax.h"
#include "tests/engine/files/SyntaxPatterns.h"
#include "tests/TestFolder.h"
#include "tests/TestWindow.h"
#include "ui/code/CodeText.h"
#include "workspace/tabs/RightPane.h"

#include <QApplication>
#include <QQuickTextDocument>
#include <QSyntaxHighlighter>

using namespace Qt::StringLiterals;
using Clock = std::chrono::steady_clock;

// Measures the file viewer in an offscreen window, first with a source of 20,000 lines and then
// with files of about 2 MB made from one repeated piece. The long source is opened in turn with a
// plain TextEdit that has a highlighter, and is then scrolled frame by frame. Each large file is
// first coloured without a window, for the processor time, and then opened and resized while the
// longest hold is watched. One Viewer serves all measurements, so each of them has to leave the
// window at its usual size.
static constexpr QSize windowSize(1600, 900);
static constexpr qsizetype largestFile = 2'097'152;

namespace {
// Gives Qt's editor the patterns from SyntaxPatterns, one block at a time and without state from
// the block before. The ink only picks a hue in steps of 25: ink 3 becomes hue 75.
class PatternHighlighter : public QSyntaxHighlighter
{
public:
    using QSyntaxHighlighter::QSyntaxHighlighter;

private:
    void highlightBlock(const QString &line) override
    {
        QList<CodeSource::Run> runs;
        SyntaxPatterns::code.addRuns(runs, line, 0, line.size());
        for (const auto &[span, ink] : runs)
            setFormat(int(span.start), int(span.end - span.start), QColor::fromHsv(int(ink) * 25, 200, 150));
    }
};

class Viewer : public TestWindow
{
public:
    Viewer()
    {
        window->resize(windowSize);
        workspace.project()->setFolder(QUrl::fromLocalFile(project.path()));
        workspace.pane()->newTab();
        QTest::qWait(500);
    }

    CodeText *text() { return qobject_cast<CodeText *>(find(u"fileText"_s)); }

    /// Lists the file, and gives the middle of its row.
    QPoint list(const QString &name, const QByteArray &content)
    {
        project.write(name, content);
        workspace.pane()->tab()->visit(TabPane::files);
        if (!QTest::qWaitFor([&] { return find(u"entry "_s + name); }))
            qFatal("The file is not listed.");
        QTest::qWait(100);
        // Looked up again after the pause, because the list may have moved or replaced the row
        // since it was first found.
        const QQuickItem *row = find(u"entry "_s + name);
        return row->mapToScene(row->boundingRect().center()).toPoint();
    }

    /// The milliseconds from the click on a row to the first frame with the text.
    double open(QPoint row)
    {
        // The spy exists before the click, so that no frame is missed.
        QSignalSpy frames(window, &QQuickWindow::frameSwapped);
        const auto start = Clock::now();
        QTest::mouseClick(window, Qt::LeftButton, {}, row);
        // Frames may be swapped before the text is there, so each one is followed by a look at the
        // text. Thirty seconds without any frame end the run.
        do {
            if (!frames.wait(30'000))
                qFatal("The file did not open.");
        } while (!text() || text()->length() == 0);
        return millisecondsSince(start);
    }

    TestFolder project;
};
}

// Five lines for each of 4,000 functions make 20,000. Every # becomes the number of the function,
// so the names differ: findOwl0, findOwl1 and so on.
static QByteArray longSource()
{
    QByteArray source;
    for (int i = 0; i < 4'000; ++i) {
        source += QByteArray("/** Finds owl number # in the forest, if it is at home. */\n"
                             "export async function findOwl#(forest: Forest): Promise<Owl> {\n"
                             "    const owl = await forest.find(\"tawny\", { age: #, isAwake: true });\n"
                             "    return owl ?? null;\n"
                             "}\n")
                      .replace('#', QByteArray::number(i));
    }
    return source;
}

// Builds the yardstick from nothing: the clock covers creating the view, attaching the
// highlighter, setting the text and waiting for the next frame. The view goes when the function
// returns, so no editor is left in the window for the next run.
static double timeOfEditor(Viewer &viewer, const QString &file, QSizeF size)
{
    QSignalSpy frames(viewer.window, &QQuickWindow::frameSwapped);
    const auto start = Clock::now();
    const std::unique_ptr<QQuickItem> view =
        viewer.show("Flickable { clip: true; TextEdit { objectName: 'editor'; width: parent.width; readOnly: true; "
                    "wrapMode: Text.WrapAnywhere; font: Look.codeFont } }",
            {{u"width"_s, size.width()}, {u"height"_s, size.height()}});
    QObject *editor = view->findChild<QObject *>(u"editor"_s);
    // The document becomes the parent of the highlighter and deletes it.
    new PatternHighlighter(editor->property("textDocument").value<QQuickTextDocument *>()->textDocument());
    // While the document is empty, or the highlighter would go through the text a second time.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::MetaCall);
    editor->setProperty("text", QString::fromUtf8(viewer.project.read(file)));
    if (!frames.wait(60'000))
        qFatal("The editor was not drawn.");
    return millisecondsSince(start);
}

static void measureLongSource(Viewer &viewer)
{
    std::vector<double> ours, editors, frames;
    for (int run = 0; run < 5; ++run) {
        ours.push_back(viewer.open(viewer.list(u"owls.ts"_s, longSource())));
        // The editor gets the size of our own text, which exists only after the file was opened,
        // so the order of these two lines matters.
        editors.push_back(timeOfEditor(viewer, u"owls.ts"_s, viewer.text()->size()));
    }
    printFigure(
        "20,000 lines: click to coloured frame", median(ours), "ms", median(editors), atMost(median(editors) / 4));

    CodeText *text = viewer.text();
    for (const auto &[name, step] : {std::pair("by the wheel", 57.0), {"by a page", text->height()}}) {
        frames.clear();
        // Each step starts from the origin that the last one left. By the wheel, 70 frames move
        // 3,990 pixels down, and the pages go on from there.
        for (int frame = 0; frame < 70; ++frame)
            frames.push_back(timeToPicture(viewer.window, [&] { text->setOrigin(text->origin() + QPointF(0, step)); }));
        printFigure("20,000 lines: a frame, scrolling "_ba + name, median(frames), "ms", frameTime, atMost(8));
    }
}

static void measureLargest(Viewer &viewer, const QByteArray &subject, const QString &extension, const QByteArray &piece)
{
    // The division rounds down, so the content never exceeds the limit. A piece of 3 bytes is
    // repeated 699,050 times and gives 2,097,150 bytes.
    const QByteArray content = piece.repeated(largestFile / piece.size());
    const QString text = QString::fromUtf8(content);
    const double start = workingTime();
    // The result is dropped, since only the processor time matters here.
    FileSyntax::render(text, extension);
    printFigure("2 MB of " + subject + ": colouring", workingTime() - start, "ms", frameTime, atMost(200));

    const QPoint row = viewer.list(u"large."_s + extension, content);
    // Starts after the file was written and listed, so that only opening and resizing can hold the
    // thread.
    const LongestHold hold;
    viewer.open(row);
    // First 1,400 and then 1,600 pixels: both are real changes, and the second restores the width
    // for the next subject.
    for (const int width : {windowSize.width() - 200, windowSize.width()})
        timeToPicture(viewer.window, [&] { viewer.window->resize(width, windowSize.height()); });
    printFigure(
        "2 MB of " + subject + ": longest hold, opening and resizing", hold.value(), "ms", frameTime, atMost(100));
}

int main(int argc, char *argv[])
{
    // Qt reads these when the application and the first window are made, so they must be set
    // before.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    QApplication application(argc, argv);
    Viewer viewer;
    measureLongSource(viewer);
    measureLargest(viewer, "source", u"ts"_s, longSource().first(4'096));
    measureLargest(viewer, "one line", u"ts"_s, "function(a,b){return a.owl+b*42};");
    measureLargest(viewer, "empty lines", u"ts"_s, "\n");
    measureLargest(viewer, "shortest words", u"ts"_s, "a,");
    measureLargest(viewer, "signs", u"ts"_s, "-");
    measureLargest(viewer, "shortest tokens", u"json"_s, "1,");
    measureLargest(viewer, "unclosed scripts", u"html"_s, "<script>");
    measureLargest(viewer, "escaped quotes", u"ts"_s, "\\\"");
    measureLargest(viewer, "tabs", u"css"_s, "\t");
    measureLargest(viewer, "accents", u"ts"_s, "aé");
    measureLargest(viewer, "Russian", u"ts"_s, "сова живёт в лесу ");
    measureLargest(viewer, "Chinese and emoji", u"ts"_s, "猫头鹰在森林里🦉");
}
