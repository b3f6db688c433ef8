/*
 * Drives real windows on a test desktop through DesktopAction and asks them what arrived. Most
 * tests go through send(), which turns a thrown Problem into its sentence, so an empty string
 * means success. The peer window then reports its events, text or fields, which shows both that an
 * allowed action landed exactly and that a refused one left nothing behind. Several tests freeze
 * the app with SIGSTOP or change the keyboard, the pointer or the environment, and have to undo
 * that before other steps can rely on the desktop.
 */
#include "engine/computer/DesktopAction.h"

#include "base/inBackground.h"
#include "platform/apps/xcbReply.h"
#include "tests/resultOf.h"
#include "tests/TestDesktop.h"

#include <QJsonDocument>
#include <QStandardPaths>

#include <xcb/xinput.h>

#include <future>

static const QString targetChanged = "Target app changed.";
static const QString cannotType = "Check secure input or text length.";

// Gives the refusal, if any.
static QString send(int pid, const QString &name, const QJsonObject &arguments, const std::stop_token &stop = {})
try {
    // Reading the arguments and sending the events can both throw, so a caller sees the same kind
    // of answer for a malformed request and for a refused target.
    DesktopAction::read(name, arguments)->send(pid, stop);
    return {};
} catch (const Problem &problem) {
    return problem.sentence();
}

static QString type(const DesktopApp &app, const QString &text, const std::stop_token &stop = {})
{
    return send(app.pid(), "type", {{"text", text}}, stop);
}

// The corner of the red area, as a model would find it.
static QPoint canvasOf(const DesktopApp &app)
{
    std::optional<QPoint> corner;
    // A window has the focus before it is painted.
    const auto isPainted = [&] {
        const DesktopAction::Screenshot shot = DesktopAction::screenshot(app.pid());
        // Walks down the diagonal of the picture until the first red pixel, which skips a frame
        // around the red area. That pixel is the corner only if the area begins on the diagonal.
        // Adding the origin of the picture turns it into screen coordinates.
        for (int step = 0; step < 50 && !corner; ++step) {
            if (shot.picture.pixelColor(step, step) == Qt::red)
                corner = shot.bounds.topLeft() + QPoint(step, step);
        }
        return corner.has_value();
    };
    // Giving up aborts the whole run, so the corner below is known to be set.
    if (!QTest::qWaitFor(isPainted, 30'000))
        qFatal("The screenshot does not show the window.");
    return *corner;
}

static QByteArray outputOf(const QString &script)
{
    DesktopProgram shell("sh", {"-c", script});
    shell.waitForFinished();
    return shell.readAll();
}

static QString hardText()
{
    QString text = "añ漢👍🏽zÄ \"Q_1\n";
    // These are 300 different characters, more than the 248 keycodes X has, so they cannot all
    // have a key of their own at the same time.
    for (int index = 0; index < 300; ++index)
        text += QChar(0x4e00 + 7 * index);
    // Fills up to exactly 2,048 UTF-16 units: the start has 15, as the emoji with its skin tone
    // takes four, the loop adds 300, and 1,733 come from the repeated sentence.
    return text + QString("The owls, at 9! ").repeated(128).first(2'048 - text.size());
}

class DesktopActionTest : public QObject
{
    Q_OBJECT

    TestDesktop m_desktop;

private slots:
    void initTestCase() { m_desktop.turnOnAccessibility(); }

    void refusesBeforeAnyEvent_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("refusal");
        // Each row's name is the inside of a JSON object, which the test wraps in braces and
        // parses as the arguments. The failing input is thus readable in the test's output.
        for (const char *key : {"command + f", "cmd+", "f1", "é", "ctrl+alt+t", "alt+tab"})
            QTest::addRow("\"text\": \"%s\"", key) << "key"
                                                   << "Unsupported key.";
        QTest::newRow("\"text\": \"fn+a\"") << "key"
                                            << "Unsupported modifier.";
        QTest::newRow("\"text\": \"\"") << "type" << cannotType;
        QTest::newRow("\"text\": \"a\\u001b\"") << "type"
                                                << "Unsupported key.";
        QTest::newRow("\"x\": \"1\", \"y\": 1") << "click"
                                                << "Screen coordinates required.";
        QTest::newRow("\"x\": 1.5, \"y\": 1") << "move"
                                              << "Screen coordinates required.";
        // A drag needs an end point as well, so valid start coordinates alone are not enough.
        QTest::newRow("\"x\": 1, \"y\": 1") << "drag"
                                            << "Screen coordinates required.";
    }
    void refusesBeforeAnyEvent()
    {
        QFETCH(QString, name);
        // No app has to exist for these refusals: the process id is 0, and the arguments alone
        // decide.
        QTEST(send(0, name, QJsonDocument::fromJson('{' + QByteArray(QTest::currentDataTag()) + '}').object()),
            "refusal");
    }

    void pointsAtWhatTheScreenshotOfACoveredWindowShows()
    {
        PeerWindow peer;
        const DesktopApp inFront("xterm", {"-geometry", "100x50+0+0"});
        const QPoint corner = canvasOf(peer);
        const auto act = [&](const QString &name, QJsonObject arguments = {}) {
            arguments["x"] = corner.x() + 10;
            arguments["y"] = corner.y() + 20;
            const QString refusal = send(peer.pid(), name, arguments);
            // Joins the refusal and the events into one string. A comparison with a bare refusal
            // therefore also proves that the window received nothing, and one with bare events
            // that nothing was refused. Asking for the events empties the list, so each call sees
            // its own.
            return refusal + peer.ask("events");
        };
        QCOMPARE(act("click"), "down@10,20 up@10,20");
        QCOMPARE(act("rightClick"), "right@10,20 up@10,20");
        QCOMPARE(act("doubleClick"), "down@10,20 up@10,20 double@10,20 up@10,20");
        // Distances become whole wheel steps: -41 gives two steps south, and even a distance of 1
        // gives one step west.
        QCOMPARE(act("scroll", {{"dy", -41}, {"dx", 1}}), "south south west");
        const QPoint end = corner + QPoint(200, 5);
        // Plays a user who grabs the mouse during the drag: the loop spins until the pointer
        // reaches the end point and then moves it to the screen's corner. The button must still
        // come up at 200,5. It has to run before the drag starts, or it could miss that moment.
        const DesktopProgram user("sh",
            {"-c", QString("until xdotool getmouselocation | grep -q 'x:%1 y:%2 '; do :; done; xdotool mousemove 0 0")
                       .arg(end.x())
                       .arg(end.y())});
        QCOMPARE(act("drag", {{"endX", end.x()}, {"endY", end.y()}}), "down@10,20 up@200,5");
        // One pixel to the right of the window's last column is already outside. No button may go
        // down before the end point has been checked, so no events follow the refusal.
        QCOMPARE(act("drag", {{"endX", peer.bounds().right() + 1}, {"endY", corner.y()}}),
            "Point outside the approved window.");

        peer.ask("open menu");
        const auto showsMenu = [&] {
            const DesktopAction::Screenshot shot = DesktopAction::screenshot(peer.pid());
            // The corner is in screen coordinates, so the origin of the picture is subtracted to
            // find the pixel. A blue one shows that the open menu belongs to the screenshot too.
            return shot.picture.pixelColor(corner + QPoint(105, 5) - shot.bounds.topLeft()) == Qt::blue;
        };
        QTRY_VERIFY(showsMenu());
        QCOMPARE(send(peer.pid(), "key", {{"text", "escape"}}), "");

        PeerWindow cover({"cover"});
        // The window on top belongs to another process, so the click is refused, and neither
        // window may notice anything.
        QCOMPARE(act("click"), targetChanged);
        QCOMPARE(cover.ask("events"), "");
    }

    void clicksNothingThatAnotherProgramWouldGet()
    {
        PeerWindow peer;
        XDisplay display;
        const QPoint point = canvasOf(peer) + QPoint(10, 10);
        const auto act = [&](const QString &name) {
            return send(peer.pid(), name, {{"x", point.x()}, {"y", point.y()}});
        };

        // The user is dragging something on the desktop.
        outputOf("xdotool mousemove 900 800 mousedown 1");
        // Both attempts are collected before anything is compared, because a failing comparison
        // leaves the test at once and the mouse button would stay pressed. The next command reads
        // the pointer's position, which must not have moved, and releases the button.
        const QStringList refusals{act("move"), type(peer, "a")};
        QVERIFY(outputOf("xdotool getmouselocation mouseup 1").startsWith("x:900 y:800"));
        QCOMPARE(refusals, QStringList(2, targetChanged));

        // Puts a terminal of another process inside the peer's own window. The point still lies
        // within that window, but a click there would go to the terminal.
        const DesktopProgram embedded("xterm", {"-into", QString::number(display.frontWindowOf(peer.pid())->id)});
        QTRY_VERIFY_WITH_TIMEOUT(display.isTopmostAt(point, embedded.pid()), 30'000);
        QCOMPARE(act("click"), targetChanged);
    }

    void aScreenshotShowsNothingOfWhatCoversAHangingApp()
    {
        const PeerWindow peer;
        const DesktopApp inFront("xterm", {"-geometry", "100x50+0+0", "-bg", "blue"});
        // A stopped app cannot redraw itself, so the picture must not fall back on the pixels that
        // the blue terminal has put on the screen.
        kill(peer.pid(), SIGSTOP);
        const QImage picture = DesktopAction::screenshot(peer.pid()).picture;
        QVERIFY(picture.pixelColor(50, 50) != Qt::blue);
    }

    void pressesNoGlobalShortcut()
    {
        PeerWindow peer;
        // Openbox would send the window to the next desktop.
        QCOMPARE(send(peer.pid(), "key", {{"text", "shift+alt+right"}}), "Unsupported key.");

        // As GNOME's window manager asks for one.
        XDisplay other;
        const quint32 space = 65, events = XCB_INPUT_XI_EVENT_MASK_KEY_PRESS, control = XCB_MOD_MASK_CONTROL;
        // Grabs Ctrl with the space key on the root window. X drops a client's grabs when its
        // connection closes, so the display object has to outlive the checks below.
        XCB_ASK(xcb_input_xi_passive_grab_device, other.connection(), XCB_CURRENT_TIME, other.root(), XCB_NONE, space,
            XCB_INPUT_DEVICE_ALL_MASTER, 1, 1, XCB_INPUT_GRAB_TYPE_KEYCODE, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC,
            false, &events, &control);
        QCOMPARE(send(peer.pid(), "key", {{"text", "ctrl+space"}}), "Unsupported key.");
        // The grab covers space with Ctrl alone, so a plain space must still be typed.
        QCOMPARE(type(peer, "a b"), "");
        QCOMPARE(peer.ask("text"), "a b");
    }

    void typesOnWhileTheAppOffersCompletions()
    {
        PeerWindow peer;
        peer.ask("focus name");
        peer.ask("complete");
        QCOMPARE(type(peer, "ad"), "");
        // The second half arrives while the list that the first half opened may still be there.
        // That popup must not count as a changed target.
        QCOMPARE(type(peer, "a lovelace"), "");
        QCOMPARE(peer.ask("fields"), "ada lovelace|");
    }

    void typesExactlyAndLeavesTheKeyboardAsItWas()
    {
        PeerWindow peer;
        outputOf("setxkbmap de,ru; xdotool key Caps_Lock");
        // Runs on a failed comparison too, which returns early. Caps Lock toggles, so pressing it
        // a second time turns it off again for the later tests.
        const auto restore = qScopeGuard([] { outputOf("xdotool key Caps_Lock; setxkbmap us"); });
        // Keeps the key definitions as they are before typing, to compare them with those left
        // afterwards.
        const QByteArray map = outputOf("xkbcomp $DISPLAY - | grep -A3 '  key <'");
        QCOMPARE(type(peer, "old"), "");
        // Selects the old text, so that the hard text replaces it. The capital letters show that
        // case does not matter in a modifier's name.
        QCOMPARE(send(peer.pid(), "key", {{"text", "CMD+a"}}), "");
        QCOMPARE(type(peer, hardText()), "");
        QCOMPARE(peer.ask("text"), hardText().replace('\n', '|'));

        QCOMPARE(outputOf("xkbcomp $DISPLAY - | grep -A3 '  key <'"), map);
        // Presses a key by its code, as a hand would. The capital letter shows that Caps Lock is
        // still on and that the key has kept its meaning.
        outputOf("xdotool key 38");
        QVERIFY(peer.ask("text").endsWith('A'));
    }

    void typesIntoRealEditors_data()
    {
        QTest::addColumn<QString>("name");
        QTest::newRow("featherpad") << "featherpad";
        QTest::newRow("mousepad") << "mousepad";
    }
    void typesIntoRealEditors()
    {
        QFETCH(QString, name);
        if (QStandardPaths::findExecutable(name).isEmpty())
            QSKIP("It is not installed.");
        const DesktopApp editor(name, {m_desktop.home.write(name + ".txt", "")});
        QCOMPARE(type(editor, hardText()), "");
        QCOMPARE(send(editor.pid(), "key", {{"text", "ctrl+s"}}), "");
        // Both sides are trimmed, so a line break that an editor adds at the end of the file does
        // not count.
        QTRY_COMPARE(QString(m_desktop.home.read(name + ".txt")).trimmed(), hardText().trimmed());
    }

    void typesNothingIntoATerminalInsideAnApp()
    {
        PeerWindow peer;
        peer.app();
        peer.ask("focus terminal");
        QCOMPARE(type(peer, "ls\n"), cannotType);
    }

    void typesNothingThatCouldBeAPassword()
    {
        PeerWindow peer;
        peer.app();
        peer.ask("focus name");
        // The tab moves on to the second field in the middle of the text. Only "ada" may arrive,
        // so the focus has to be checked again while typing, not just at the start. The call after
        // it begins in that second field and must type nothing.
        QCOMPARE(type(peer, "ada\thunter"), cannotType);
        QCOMPARE(type(peer, "hunter"), cannotType);
        QCOMPARE(peer.ask("fields"), "ada|");

        kill(peer.pid(), SIGSTOP);
        // A stopped app cannot say which field has the focus, and no answer has to mean a refusal.
        QCOMPARE(type(peer, "hunter"), cannotType);
        kill(peer.pid(), SIGCONT);

        peer.ask("focus name");
        peer.ask("two steps");
        // Here the line break separates what may be typed from what may not: "m" completes "adam",
        // and nothing after the break may show up in either field.
        QCOMPARE(type(peer, "m\nhunter"), cannotType);
        QCOMPARE(peer.ask("fields"), "adam|");

        peer.ask("crowd");
        QCOMPARE(type(peer, "hunter"), cannotType);
        QCOMPARE(peer.ask("fields"), "adam|");

        peer.ask("focus name");
        peer.ask("grab");
        QCOMPARE(type(peer, "more"), cannotType);
    }

    void typesNothingIntoAnAppThatWasStartedWithoutAccessibility()
    {
        outputOf("dbus-send --session --print-reply --dest=org.a11y.Bus /org/a11y/bus "
                 "org.freedesktop.DBus.Properties.Set "
                 "string:org.a11y.Status string:IsEnabled variant:boolean:false");
        // The app inherits this variable and keeps its GTK accessibility bridge off. It is unset
        // right after the start, so that programs started later are not affected.
        qputenv("NO_AT_BRIDGE", "1");
        const DesktopApp before("galculator");
        qunsetenv("NO_AT_BRIDGE");
        QVERIFY(type(before, "1").startsWith("This app hides its password fields"));
        // Accessibility was switched off above and must be on again after the refused attempt, so
        // that an app started from now on accepts text, as the next line shows.
        QVERIFY(AccessibilityBus().isEnabled());
        QCOMPARE(type(PeerWindow(), "a"), "");
    }

    void stopsInTheMiddleOfAText_data()
    {
        QTest::addColumn<bool>("isTurnedOff");
        QTest::newRow("turned off") << true;
        QTest::newRow("the focus leaves") << false;
    }
    void stopsInTheMiddleOfAText()
    {
        QFETCH(bool, isTurnedOff);
        // The peer is opened last and so has the focus when typing begins.
        PeerWindow other, peer;
        std::stop_source stop;
        // Each line waits for the app, which the test holds up at the right moment.
        auto refusal = std::async([&] { return type(peer, QString("A\n").repeated(1'024), stop.get_token()); });
        // Waits until the first letters have arrived, so that the interruption falls inside the
        // text and not before it.
        while (peer.ask("text").isEmpty()) {
        }
        kill(peer.pid(), SIGSTOP);
        if (isTurnedOff) {
            stop.request_stop();
        } else {
            XDisplay display;
            display.activate(other.pid());
            // The app may go on only when the focus has really moved. Otherwise the rest of the
            // text could still reach it.
            QTRY_COMPARE(display.processOf(display.focus()), other.pid());
        }
        kill(peer.pid(), SIGCONT);
        QCOMPARE(refusal.get(), targetChanged);
        // The whole text would have 2,048 characters, as the peer reports each line break as one
        // character.
        QVERIFY(peer.ask("text").size() < 2'048);

        // Shows that no key is left pressed by the text that was cut off: with Shift still down,
        // the letter would be a capital.
        QCOMPARE(type(other, "b"), "");
        QCOMPARE(other.ask("text"), "b");
    }

    void needsX11()
    {
        const PeerWindow peer;
        qputenv("WAYLAND_DISPLAY", "wayland-0");
        const auto backToX11 = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
        // The variable alone makes the session count as Wayland, although the peer still runs
        // under X11. Typing, screenshots and activation each have their own refusal.
        QVERIFY(type(peer, "a").startsWith("The system blocked clicks and keyboard input."));
        QVERIFY(problemOf(inBackground(&DesktopAction::screenshot, peer.pid())).contains("window screenshots"));
        QCOMPARE(problemOf(inBackground(&DesktopAction::activate, peer.pid())), "Could not activate app.");
    }
};

QTEST_GUILESS_MAIN(DesktopActionTest)
#include "DesktopActionTest.moc"
