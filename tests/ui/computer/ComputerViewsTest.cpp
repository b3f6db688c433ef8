#include "tests/TestWindow.h"
#include "tests/workspace/tools/Pending.h"
#include "workspace/computer/Computer.h"

/// Has one button, and counts its presses.
struct OneButton final : ComputerWindow
{
    explicit OneButton(int &presses) : presses(presses) {}

    QString name() const override { return "<b>Notes"; }
    Task<QList<ComputerElement>> read(std::stop_token) override { co_return QList{button}; }
    Task<> apply(ComputerElement, std::optional<QString>, std::stop_token) override
    {
        ++presses;
        co_return;
    }

    int &presses;
    inline static const ComputerElement button{QUuid::createUuid(), "AXButton", "Save", "click"};
};

struct ProjectWindow : TestWindow
{
    Computer &computer = *workspace.computer();

    [[nodiscard]] bool open()
    {
        workspace.library()->loadSoon();
        const bool isOpen = QTest::qWaitFor([this] { return workspace.library()->isOpen(); });
        workspace.project()->setFolder(QUrl::fromLocalFile(m_project.path()));
        return isOpen;
    }
    void chooseInPlusMenu(const QString &row)
    {
        pressWhenReady("plusButton", [&] { return find(row) != nullptr; });
        press(row);
    }
    /// Cards and sheets take no click that comes too early to be meant for them.
    void pressWhenReady(const QString &name, const std::function<bool()> &hasWorked)
    {
        QTRY_VERIFY2(hasWorked() || (press(name), hasWorked()), qPrintable(name));
    }

private:
    QTemporaryDir m_project;
};

class ComputerViewsTest : public QObject
{
    Q_OBJECT

private slots:
    void computerUseIsEnabledByItsButtonAlone()
    {
        ProjectWindow test;
        QVERIFY(test.open());
        test.chooseInPlusMenu("enableComputerUse");
        QTRY_VERIFY(test.find("alertConfirm"));
        QTest::keyClick(test.window, Qt::Key_Return);
        QVERIFY(!test.computer.isEnabled());
        test.pressWhenReady("alertConfirm", [&] { return test.computer.isEnabled(); });
        QTRY_VERIFY(!test.computer.isConfirming());
        test.pressWhenReady("turnOffComputerUse", [&] { return !test.computer.isEnabled(); });
    }

    void theBarPutsEachStepToTheUser()
    {
        int presses = 0;
        ProjectWindow test;
        QVERIFY(test.open());
        test.computer.sharing().share(std::make_unique<OneButton>(presses));
        ComputerSession *session = test.computer.session();
        for (const char *answer : {"denyStep", "allowStep"}) {
            Pending(session->run(R"({"action": "read"})")).outcome();
            Pending click(session->run(
                QByteArray(R"({"action": "click", "id": "ID"})").replace("ID", OneButton::button.id.toByteArray())));
            QTRY_VERIFY(test.find("proposal"));
            QCOMPARE(test.find("proposal")->property("text"), "A command of the agent asks for this.\nClick “Save”?");
            test.pressWhenReady(answer, [&] { return session->proposal().isEmpty(); });
            click.outcome();
        }
        QCOMPARE(presses, 1);
        test.pressWhenReady("stopSharing", [&] { return !test.find("accessBar"); });
    }

    void ourWindowTakesNoPressWhereTheAgentClicks()
    {
        ProjectWindow test;
        QVERIFY(test.open());
        QTRY_VERIFY(test.find("plusButton"));
        StrayClicks strays;
        const auto isPressed = [&](std::optional<QPoint> distanceOfAgent) {
            const QQuickItem *button = test.find("plusButton");
            const QPoint point = button->mapToScene(button->boundingRect().center()).toPoint();
            if (distanceOfAgent)
                strays.expectAt(test.window->mapToGlobal(point + *distanceOfAgent) * test.window->devicePixelRatio());
            QTest::mousePress(test.window, Qt::LeftButton, {}, point);
            const bool hasTaken = button->property("pressed").toBool();
            QTest::mouseRelease(test.window, Qt::LeftButton, {}, point + QPoint(0, -100));
            return hasTaken;
        };
        QTRY_VERIFY(isPressed(QPoint(5, 0)));
        QVERIFY(!isPressed(QPoint()));
        // The agent has clicked once, so this is the user.
        QVERIFY(isPressed(std::nullopt));
    }

    void withoutADesktopTheSheetsSaySo()
    {
        ProjectWindow test;
        QVERIFY(test.open());
        test.chooseInPlusMenu("shareAppWindow");
        test.pressWhenReady("checkAgain", [&] { return test.find("pickerIssue") != nullptr; });
        QVERIFY(!test.find("chooseApp") && !test.find("shareWindow")->isEnabled());
        QTest::keyClick(test.window, Qt::Key_Escape);
        QTRY_VERIFY(!test.computer.picker()->isOpen());

        test.chooseInPlusMenu("showComputerPermissions");
        QTRY_VERIFY(test.workspace.window()->showComputerPermissions());
        QTRY_VERIFY(
            (QTest::keyClick(test.window, Qt::Key_Return), !test.workspace.window()->showComputerPermissions()));
    }
};

QTEST_MAIN(ComputerViewsTest)
#include "ComputerViewsTest.moc"
