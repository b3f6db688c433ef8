#include "base/JsonMembers.h"

#include <QTest>

class JsonMembersTest : public QObject
{
    Q_OBJECT

private slots:
    void givesTheTextThatIsMeant_data()
    {
        QTest::addColumn<QByteArray>("json");
        QTest::addColumn<QByteArray>("text");
        const auto add = [](const char *name, const char *json, const char *text) {
            QTest::newRow(name) << QByteArray(json) << QByteArray(text);
        };
        add("plain", "\"owl\"", "owl");
        add("empty", "\"\"", "");
        add("each escape", "\"\\\"\\\\\\/\\b\\f\\n\\r\\t\"", "\"\\/\b\f\n\r\t");
        add("accent", "\"\\u00e9\\u0020é\"", "é é");
        add("emoji", "\"\\ud83e\\udd89!\"", "🦉!");
        add("half an emoji", "\"\\ud83e!\"", "?!");
        add("number", "12", "");
    }
    void givesTheTextThatIsMeant()
    {
        QFETCH(QByteArray, json);
        QTEST(textOfJson(json), "text");
    }
};

QTEST_GUILESS_MAIN(JsonMembersTest)
#include "JsonMembersTest.moc"
