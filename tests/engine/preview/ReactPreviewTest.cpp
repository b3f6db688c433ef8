/*
 * Tests how ReactPreview recognises a finished build and decides whether a new one is needed. No
 * bundler runs: build() writes a dist folder by hand, with the path comments from which the source
 * files are learnt, and then the sources themselves. The tests about age shift file times with
 * setAge(), while isBuiltFirst() starts from folders without a finished build.
 */
#include "engine/preview/ReactPreview.h"

#include "tests/TestFolder.h"

#include <QTest>

class ReactPreviewTest : public QObject
{
    Q_OBJECT

private:
    // Moves the modification time back by that many seconds, so that tests need not wait. A
    // QVERIFY that fails here leaves only this helper, not the test function that called it.
    static void setAge(const QString &file, int seconds)
    {
        QFile open(file);
        QVERIFY(open.open(QFile::ReadWrite));
        QVERIFY(open.setFileTime(QDateTime::currentDateTime().addSecs(-seconds), QFile::FileModificationTime));
    }

    static void build(const TestFolder &folder)
    {
        // The marker stands for the time of the build: isRebuiltAfterAChange() sets its age and
        // compares the sources with it.
        folder.write("dist/.brindlark-preview");
        folder.write("dist/index.html", "<p>");
        // Of these paths only main.tsx and Button.tsx are to be taken as sources. App.tsx has more
        // words after its name, and gone.ts is never written below.
        folder.write("dist/app.js",
            "(() => {\n  // src/main.tsx\n  x();\n  // src/components/Button.tsx\n  // src/App.tsx is great\n"
            "// src/.env.ts\n// src/../secret.ts\n// src/data.json\n// src/gone.ts\n})();\n");
        // Only index.css is expected among the hints; the indented inner.css is not, although the
        // file exists.
        folder.write("dist/app.css", "/* src/index.css */\na{}\n  /* src/inner.css */\n");
        for (const char *source : {"src/main.tsx", "src/components/Button.tsx", "src/App.tsx", "src/.env.ts",
                 "secret.ts", "src/data.json", "src/index.css", "src/inner.css", "public/a.js"})
            folder.write(source, "import 'react-dom'");
    }

private slots:
    void knowsItsFiles()
    {
        const TestFolder folder;
        // Asked before build() has run, to show that an empty folder has no preview.
        QVERIFY(!ReactPreview::of(folder.path()));
        build(folder);
        const auto preview = ReactPreview::of(folder.path());
        QVERIFY(preview);
        QCOMPARE(preview->entry(), folder.path("src/main.tsx"));
        // The built stylesheet belongs to the preview as well as the sources named in the script
        // and the styles.
        for (const char *part : {"dist/app.css", "src/main.tsx", "src/components/Button.tsx", "src/index.css"})
            QVERIFY2(preview->includes(folder.path(part)), part);
        for (const char *other : {"src/App.tsx", "public/a.js", "src/gone.ts", "src/.env.ts", "../x"})
            QVERIFY2(!preview->includes(folder.path(other)), other);
        QCOMPARE(preview->sourceHints(), QStringList({"src/main.tsx", "src/index.css", "src/components/Button.tsx"}));
    }

    void refusesALinkedBuild()
    {
        const TestFolder folder, elsewhere;
        build(elsewhere);
        // The project has the entry that the linked script names, so a missing entry cannot be the
        // reason for the refusal.
        folder.write("src/main.tsx");
        QVERIFY(QFile::link(elsewhere.path("dist"), folder.path("dist")));
        QVERIFY(!ReactPreview::of(folder.path()));
    }

    void isRebuiltAfterAChange()
    {
        const TestFolder folder;
        build(folder);
        setAge(folder.path("dist/.brindlark-preview"), 100);
        setAge(folder.path("src/App.tsx"), 200);
        // public/a.js has just been written and is newer than the build, but it is no part of the
        // preview and so does not count. App.tsx is 100 seconds older than the marker.
        QVERIFY(!ReactPreview::isNeeded(folder.path(), {"src/App.tsx", "public/a.js"}));
        // main.tsx is part of the build and was written just now, after the time set on the
        // marker.
        QVERIFY(ReactPreview::isNeeded(folder.path(), {"src/App.tsx", "src/main.tsx"}));
    }

    void isBuiltFirst_data()
    {
        QTest::addColumn<QStringList>("files");
        QTest::addColumn<QByteArray>("page");
        QTest::addColumn<bool>("needed");
        const QByteArray plain = "<p>", source = "<script src=\"/src/main.tsx\"></script>";
        QTest::newRow("new project") << QStringList{"src/main.tsx"} << QByteArray() << true;
        QTest::newRow("page loads the source") << QStringList{"src/main.tsx"} << source << true;
        QTest::newRow("page works by itself") << QStringList{"src/main.tsx"} << plain << false;
        // App.tsx imports React too, but without src/main.tsx there is nothing to start a build
        // from.
        QTest::newRow("entry was not saved") << QStringList{"src/App.tsx"} << QByteArray() << false;
        // A dist that already holds something else prevents the first build, even though the entry
        // was saved.
        QTest::newRow("another build") << QStringList{"src/main.tsx", "dist/x"} << QByteArray() << false;
    }
    void isBuiltFirst()
    {
        QFETCH(QStringList, files);
        QFETCH(QByteArray, page);
        const TestFolder folder;
        // The same list serves twice: these files are created, and isNeeded() is told that they
        // were saved.
        for (const QString &file : files)
            folder.write(file, "import {createRoot} from 'react-dom/client'");
        // An empty page in the data means that the project has no index.html, not that it has an
        // empty one.
        if (!page.isEmpty())
            folder.write("index.html", page);
        QTEST(ReactPreview::isNeeded(folder.path(), files), "needed");
    }
};

QTEST_GUILESS_MAIN(ReactPreviewTest)
#include "ReactPreviewTest.moc"
