#include "tests/TestWindow.h"
#include "workspace/account/UserAccount.h"

#include <QQmlComponent>

class LocalTokenSummaryTest : public QObject
{
    Q_OBJECT

private slots:
    void takesRoomFromTheFirstReplyOn()
    {
        TestWindow test;
        QQmlComponent component(&test.engine);
        component.setData("import Brindlark.Ui\nLocalTokenSummary { width: 420 }", {});
        const QVariantMap given{{"tokens", QVariant::fromValue(test.workspace.account()->tokenUse())}};
        const std::unique_ptr<QObject> made(component.createWithInitialProperties(given));
        auto *summary = qobject_cast<QQuickItem *>(made.get());
        QVERIFY2(summary, qPrintable(component.errorString()));
        summary->setParentItem(test.window->contentItem());

        QCOMPARE(summary->height(), 0);
        test.services.tokens.add({.input = 1'000'000, .output = 100'000, .cached = 400'000});
        QTRY_VERIFY(summary->height() > 40);
    }
};

QTEST_MAIN(LocalTokenSummaryTest)
#include "LocalTokenSummaryTest.moc"
