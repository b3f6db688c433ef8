// Reading another program's window and typing into one, on a desktop of its own.

#include "base/inBackground.h"
#include "bench/LongestHold.h"
#include "engine/computer/DesktopAction.h"
#include "engine/computer/SharedWindow.h"
#include "tests/resultOf.h"
#include "tests/TestDesktop.h"

#include <QStandardPaths>

// Times two jobs on apps that run on a test desktop: reading a calculator's window and typing into
// an editor. Accessibility is turned on before either app starts, and the typing is skipped where
// featherpad is missing. Each job prints its time beside a yardstick taken in the same run, then
// the longest hold beside the time of a frame. A read that is too short, or text that arrives
// damaged, ends the run.
static void measureReading()
{
    const DesktopApp calculator("galculator");
    const std::unique_ptr<ComputerWindow> window = resultOf(SharedWindow::open(calculator.app()));
    AccessibilityBus bus;
    const AccessibleNode frame = bus.children(*bus.application(calculator.pid()), 1).first();
    std::vector<double> times, bareTimes, holds;
    for (int run = 0; run < 7; ++run) {
        const int callsBefore = AccessibilityBus::callCount();
        const LongestHold hold;
        auto start = std::chrono::steady_clock::now();
        if (resultOf(window->read({})).size() < 20)
            qFatal("The buttons were not read.");
        times.push_back(millisecondsSince(start));
        holds.push_back(hold.value());

        start = std::chrono::steady_clock::now();
        // The loop repeats as many bus calls as the read just made. The difference is taken once,
        // before the first bare call, so these calls don't lengthen the loop.
        for (int left = AccessibilityBus::callCount() - callsBefore; left > 0; --left)
            bus.states(frame);
        bareTimes.push_back(millisecondsSince(start));
    }
    printFigure(
        "desktop, reading a calculator", median(times), "ms", median(bareTimes), atMost(1.5 * median(bareTimes)));
    printFigure("desktop, longest hold meanwhile", std::ranges::max(holds), "ms", frameTime, atMost(frameTime));
}

static void measureTyping(const TestFolder &home)
{
    // The sentence has 32 characters, and 64 of them make 2,048. It neither starts nor ends with a
    // space, so the trimmed file can equal it.
    const QString text = QString("The owls hunt at night by a barn").repeated(64);
    const DesktopApp editor("featherpad", {home.write("text.txt", "")});
    const auto send = [&](const QString &name, const QString &keys) {
        const DesktopAction action = *DesktopAction::read(name, {{"text", keys}});
        resultOf(inBackground(&DesktopAction::send, action, editor.pid(), std::stop_token()));
    };
    const LongestHold hold;
    auto start = std::chrono::steady_clock::now();
    send("type", text);
    // Both values are taken before the save, so that neither the shortcut nor the wait for the
    // file counts.
    const double time = millisecondsSince(start), longest = hold.value();
    send("key", "ctrl+s");
    if (!QTest::qWaitFor([&] { return home.read("text.txt").trimmed() == text; }))
        qFatal("Letters were lost.");

    // The yardstick types only after the file was compared, or its letters would spoil that check.
    start = std::chrono::steady_clock::now();
    QProcess::execute("xdotool", {"type", text});
    printFigure("desktop, typing 2,048 letters", time, "ms", millisecondsSince(start), atMost(3'000));
    printFigure("desktop, longest hold while typing", longest, "ms", frameTime, atMost(frameTime));
}

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    const TestDesktop desktop;
    desktop.turnOnAccessibility();
    measureReading();
    if (QStandardPaths::findExecutable("featherpad").isEmpty())
        std::puts("desktop, typing\tskipped: featherpad is not installed");
    else
        measureTyping(desktop.home);
}
