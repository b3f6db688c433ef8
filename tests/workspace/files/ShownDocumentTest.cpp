#include "tests/workspace/tabs/PaneDesk.h"
#include "workspace/files/Files.h"

#include <QSignalSpy>

static const QByteArray minified = "function owl(){return 1};" + QByteArray("hoot(1);").repeated(70);

class DocumentDesk : public PaneDesk
{
public:
    WebTab *tab = nullptr;
    ShownDocument *document = nullptr;

    /// It has not been read yet.
    void open(const QString &path, const QByteArray &content)
    {
        pane.openDocument(project.write(path, content));
        tab = pane.tab();
        delete document;
        document = workspace.files()->document(tab, &m_view);
    }
    void awaitLoad() { QVERIFY(QSignalSpy(document, &ShownDocument::loaded).wait(30'000)); }
    void show(const QString &path, const QByteArray &content)
    {
        open(path, content);
        awaitLoad();
    }
    void reload()
    {
        tab->reloadContent();
        awaitLoad();
    }

    QStringList lines() const
    {
        QStringList lines;
        for (int row = 0; row < document->lineCount(); ++row)
            lines.append(document->rows()->rowText(row).toString());
        return lines;
    }
    QString asked(int start, int end)
    {
        composer.setAttachments({});
        document->ask(start, end);
        return composer.attachments().value(0).text;
    }

private:
    QObject m_view;
};

class ShownDocumentTest : public QObject
{
    Q_OBJECT

private slots:
    void showsLinesOrSaysWhyNot_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QStringList>("lines");
        QTest::addColumn<QString>("failure");
        const auto row = [](const char *name, const QByteArray &content, const QStringList &lines,
                             const char *failure) { QTest::newRow(name) << content << lines << failure; };
        const QByteArray largest(2'097'152, 'x');
        row("empty", "", {"Empty file"}, "");
        row("a line break alone", "\n", {""}, "");
        row("line breaks as git counts them", "a\r\n\nb\rc\u2028d\n", {"a", "", "b\rc\u2028d"}, "");
        row("byte order mark", "\ufeffa\nb", {"a", "b"}, "");
        row("the largest", largest, {largest}, "");
        row("one byte more", largest + 'x', {}, "This file exceeds the 2 MB preview limit.");
        row("Latin-1", "caf\xe9", {}, "Text preview unavailable for this file.");
    }
    void showsLinesOrSaysWhyNot()
    {
        QFETCH(QByteArray, content);
        DocumentDesk desk;
        desk.show("owl.txt", content);
        QTEST(desk.lines(), "lines");
        QTEST(desk.document->failure(), "failure");
    }

    void aCommentKeepsItsColourOnEachOfItsLines()
    {
        DocumentDesk desk;
        desk.show("owl.ts", "a /* b\nccc\nd */ if");
        using Runs = QList<CodeSource::Run>;
        using enum CodeSource::Ink;
        QCOMPARE(desk.document->rows()->runs(1, {1, 3}), (Runs{{{1, 3}, comment}}));
        QCOMPARE(desk.document->rows()->runs(2, {0, 7}), (Runs{{{0, 4}, comment}, {{5, 7}, keyword}}));
    }

    void followsTheDiskAndLeavesAnUnchangedTextAlone()
    {
        DocumentDesk desk;
        desk.show("owl.txt", "tawny");
        QSignalSpy replaced(desk.document->rows(), &CodeSource::replaced);
        desk.reload();
        QCOMPARE(replaced.size(), 0);

        const QString file = desk.project.write("owl.txt", "barn");
        // The user comes back from an editor.
        emit qGuiApp->applicationStateChanged(Qt::ApplicationActive);
        desk.awaitLoad();
        QCOMPARE(desk.lines(), QStringList{"barn"});

        QVERIFY(QFile::remove(file) && QFile::link(desk.project.write("other.txt"), file));
        desk.reload();
        QCOMPARE(desk.document->failure(), "This file is unavailable.");
        QCOMPARE(desk.asked(0, 4), "");

        QVERIFY(QFile::remove(file));
        desk.project.write("owl.txt", "barn");
        desk.reload();
        QVERIFY(desk.document->isShown());
    }

    void asksWithThePathAndTheSelection()
    {
        DocumentDesk desk;
        const QString owls = QString("🦉").repeated(12'000);
        desk.show("src/owls.txt", owls.toUtf8() + "x");
        QCOMPARE(desk.asked(2, 2), "Project file: src/owls.txt");
        QCOMPARE(desk.composer.attachments()[0].name, "src/owls.txt");
        QCOMPARE(desk.composer.attachments()[0].projectPath, "src/owls.txt");
        QCOMPARE(desk.asked(0, 24'000), "Project file: src/owls.txt\nSelected text:\n" + owls);
        QCOMPARE(desk.asked(0, 24'001), desk.asked(0, 24'000) + "\n[Selection truncated]");

        desk.show("empty.txt", "");
        QCOMPARE(desk.asked(0, 5), "Project file: empty.txt");

        desk.show("a.js", minified);
        QCOMPARE(desk.asked(9, 16), "Project file: a.js\nSelected text from formatted preview:\nowl() {");
        desk.document->switchForm();
        desk.awaitLoad();
        QCOMPARE(desk.asked(9, 16), "Project file: a.js\nSelected text:\nowl(){r");
    }

    void goesToAPendingLineOfTheOriginal_data()
    {
        QTest::addColumn<int>("number");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QVariantList>("selection");
        QTest::newRow("unchanged") << 2 << "b()" << QVariantList{5, 8};
        QTest::newRow("changed since") << 2 << "c()" << QVariantList{5, 5};
        QTest::newRow("beyond the end") << 4 << "" << QVariantList();
    }
    void goesToAPendingLineOfTheOriginal()
    {
        QFETCH(int, number);
        QFETCH(QString, text);
        DocumentDesk desk;
        desk.open("a.js", "a()\r\nb()\r\n" + minified + "\n");
        desk.tab->shownFiles().pendingLine = PendingLine{desk.document->path(), number, fingerprintOf(text)};
        QSignalSpy reached(desk.document, &ShownDocument::lineReached);
        desk.awaitLoad();
        QVERIFY(desk.document->hasTwoForms() && !desk.document->isFormatted());
        QTEST(reached.value(0), "selection");
        QVERIFY(!desk.tab->shownFiles().pendingLine);
    }

    void leadsFromABuiltPreviewToItsSource()
    {
        DocumentDesk desk;
        for (const char *path : {"dist/.brindlark-preview", "dist/index.html", "src/main.tsx"})
            desk.project.write(path);
        const auto show = [&](const char *path) {
            desk.open(path, "// src/App.tsx\n");
            return QSignalSpy(desk.document, &ShownDocument::previewChanged).wait();
        };
        QVERIFY(show("dist/app.js") && desk.document->canPreview());
        QCOMPARE(desk.document->bundleEntry(), desk.project.path("src/main.tsx"));
        QVERIFY(show("src/App.tsx") && desk.document->canPreview());
        QCOMPARE(desk.document->bundleEntry(), "");
        QVERIFY(show("src/unused.ts") && !desk.document->canPreview());
        QVERIFY(show("about.HTML") && desk.document->canPreview());
    }
};

QTEST_GUILESS_MAIN(ShownDocumentTest)
#include "ShownDocumentTest.moc"
