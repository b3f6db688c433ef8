// What the code view costs with a huge diff and with one huge line, drawn by software: from each act to its picture.

#include "bench/Figures.h"
#include "bench/timeToPicture.h"
#include "tests/TestWindow.h"
#include "ui/code/CodeText.h"

#include <QApplication>

using namespace Qt::StringLiterals;

static constexpr QSize viewSize(1000, 800);

static QString hugeDiff()
{
    QString diff = u"@@ -1,50000 +1,50000 @@"_s;
    for (int i = 1; i < 50'000; ++i)
        diff +=
            u"\n%1    const owl%2 = await forest.find(\"%3\");"_s.arg(" +- "[i % 4]).arg(i).arg(QString(i % 97, u'o'));
    return diff;
}

static void measure(TestWindow &test, const QByteArray &subject, const QString &text)
{
    QQuickWindow *window = test.window;
    std::unique_ptr<QQuickItem> review;
    const auto print = [&](const char *act, int count, double aim, const std::function<void(int)> &step) {
        std::vector<double> times;
        for (int i = 0; i < count; ++i)
            times.push_back(timeToPicture(window, [&] { step(i); }));
        printFigure(subject + ": " + act, median(times), "ms", frameTime, atMost(aim));
    };
    const auto printDrag = [&](const char *act, QPoint from, QPoint step) {
        QTest::mousePress(window, Qt::LeftButton, {}, from);
        print(act, 70, 4, [&](int i) { QTest::mouseMove(window, from + (i + 1) * step); });
        QTest::mouseRelease(window, Qt::LeftButton, {}, from + 70 * step);
    };

    print("first picture", 5, 200, [&](int) {
        review = test.show("import Brindlark.Workspace\nCodeReview { fileKind: ReviewRows.Tracked; z: 1 }",
            {{u"text"_s, text}, {u"width"_s, viewSize.width()}, {u"height"_s, viewSize.height()}});
    });
    CodeText *code = review->findChild<CodeText *>();
    printDrag("dragging the bar", {viewSize.width() - 5, 10}, {0, 10});
    if (code->origin().y() < code->contentSize().height() / 2)
        qFatal("The bar did not scroll.");
    print("scrolling", 70, 4, [&](int) { code->setOrigin(code->origin() - QPointF(0, 60)); });
    printDrag("selecting", {200, 40}, {5, 10});
    if (code->selectedText().isEmpty())
        qFatal("Nothing was selected.");
    print("a change of width", 30, 16, [&](int i) { review->setWidth(viewSize.width() - 10 * (i + 1)); });
}

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    QApplication application(argc, argv);
    TestWindow test;
    test.window->resize(viewSize);
    if (!QTest::qWaitForWindowActive(test.window))
        return 1;
    measure(test, "diff of 50,000 lines", hugeDiff());
    measure(test, "line of 2 MB", u"+"_s + u"function(a,b){return a.owl+b*42};"_s.repeated(64'000));
}
