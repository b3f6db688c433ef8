/*
 * Checks that a key press which follows the release of the same key at the same timestamp is
 * marked as a repeat. Each case sends a release, a ShortcutOverride and a press through the window
 * that KeyRepeats watches.
 */
#include "ui/shell/KeyRepeats.h"

#include <QTest>
#include <QWindow>

class KeyRepeatsTest : public QObject
{
    Q_OBJECT

private:
    struct ListeningWindow : QWindow
    {
        QList<bool> repeats;

        void keyPressEvent(QKeyEvent *event) override { repeats.append(event->isAutoRepeat()); }
    };

    // Says whether the event was accepted.
    static bool send(QWindow &window, QEvent::Type type, quint32 scanCode, quint64 time)
    {
        QKeyEvent event(type, Qt::Key_Return, {}, scanCode, 0, 0);
        event.setTimestamp(time);
        QCoreApplication::sendEvent(&window, &event);
        return event.isAccepted();
    }

private slots:
    void aPressInTheMomentOfItsReleaseIsARepeat_data()
    {
        QTest::addColumn<int>("scanCode");
        QTest::addColumn<int>("time");
        QTest::addColumn<bool>("isRepeat");
        // The release is always key 36 at 1000. Only a press that agrees in both numbers is a
        // repeat; one tick later or another scan code makes it a new press.
        QTest::newRow("held") << 36 << 1000 << true;
        QTest::newRow("pressed again") << 36 << 1001 << false;
        QTest::newRow("another key") << 104 << 1000 << false;
    }
    void aPressInTheMomentOfItsReleaseIsARepeat()
    {
        QFETCH(int, scanCode);
        QFETCH(int, time);
        QFETCH(bool, isRepeat);
        ListeningWindow window;
        new KeyRepeats(&window);
        send(window, QEvent::KeyRelease, 36, 1000);
        // Qt asks with this event before it tries shortcuts. Accepting it for a repeat keeps a
        // held key from triggering them.
        QCOMPARE(send(window, QEvent::ShortcutOverride, scanCode, time), isRepeat);
        send(window, QEvent::KeyPress, scanCode, time);
        // The press must arrive exactly once, whether it is a repeat or not.
        QCOMPARE(window.repeats, QList{isRepeat});
    }
};

QTEST_MAIN(KeyRepeatsTest)
#include "KeyRepeatsTest.moc"
