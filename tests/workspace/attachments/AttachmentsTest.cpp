#include "workspace/attachments/Attachments.h"

#include "tests/engine/attachments/ScriptedReader.h"
#include "tests/TestWorkspace.h"
#include "workspace/chats/Chats.h"

using namespace std::chrono_literals;

static QStringList namesOf(const QList<Source> &sources)
{
    QStringList names;
    for (const Source &source : sources)
        names.append(source.name);
    return names;
}

static QStringList namesOf(const QList<SourceRow> &rows)
{
    QStringList names;
    for (const SourceRow &row : rows)
        names.append(row.source.name);
    return names;
}

struct AttachingWorkspace : TestWorkspace
{
    ScriptedReader reader;
    Attachments &attachments = *workspace.attachments();
    SourceImports &imports = *attachments.imports();

    // A busy machine must not decide a test.
    AttachingWorkspace() { imports.timeLimit = 5min; }

    void paste(const QByteArray &script) { imports.pasteImage(reader.picture(script)); }
    QString error() { return workspace.window()->error(); }

    QUuid openChat(const QList<Line> &lines = {})
    {
        const ThreadInfo chat{.folder = workspace.project()->folder(), .lines = lines};
        library.change().threads.append(chat);
        workspace.chats()->select(chat.id);
        return chat.id;
    }
};

class AttachmentsTest : public QObject
{
    Q_OBJECT

private slots:
    void addsChosenFilesWhileThereIsRoom()
    {
        AttachingWorkspace test;
        test.composer.setAttachments(QList<Source>(4));
        test.imports.chooseSources();
        test.services.dialogs.answer({});
        QCOMPARE(test.composer.attachments().size(), 4);

        test.imports.chooseSources();
        test.services.dialogs.answer(
            test.project.write("b #1%.txt", "bee") + '\n' + test.project.write("a") + '\n' + test.project.write("c"));
        QCOMPARE(namesOf(test.composer.attachments().mid(4)), (QStringList{"b #1%.txt", "a"}));
        QCOMPARE(test.error(), "Attach up to six sources per message.");
        QTRY_VERIFY(test.composer.pendingImports().isEmpty());
        QCOMPARE(test.composer.attachments()[4].text, "bee");
    }

    void sendsOnceWhenTheLastIsRead()
    {
        AttachingWorkspace test;
        test.paste("thumbnail; await first; printf One");
        test.paste("await second; thumbnail; printf Two");
        const Source placeholder = test.composer.attachments().first();
        QVERIFY(QRegularExpression("^Screenshot [0-9A-F]{5}$").match(placeholder.name).hasMatch());
        test.send("Look");
        QTRY_COMPARE(test.composer.attachments().first().thumbnail, ScriptedReader::thumbnail);
        QCOMPARE(test.composer.pendingImports().size(), 2);

        test.reader.release("first");
        QTRY_COMPARE(test.composer.pendingImports().size(), 1);
        QVERIFY(test.composer.sendsAfterImport() && !test.turn.isRunning());
        test.reader.release("second");
        QTRY_VERIFY(test.turn.isRunning());
        const QList<Line> &lines = test.library.currentChat()->lines;
        QCOMPARE(std::ranges::count(lines, true, &Line::user), 1);
        QCOMPARE(lines[0].sources[0], (Source{placeholder.id, placeholder.name, "One", ScriptedReader::thumbnail}));
        QCOMPARE(lines[0].sources[1].text, "Two");
    }

    void aFailureKeepsTheDraftUnsent()
    {
        AttachingWorkspace test;
        test.composer.attach({.name = "notes"});
        test.paste("thumbnail");
        test.send("Look");
        QTRY_COMPARE(test.error(), "No text detected. DeepSeek can use screenshot text only.");
        QCOMPARE(namesOf(test.composer.attachments()), QStringList{"notes"});
        QCOMPARE(test.composer.draft(), "Look");
        QVERIFY(!test.composer.sendsAfterImport() && !test.library.currentChat());

        test.paste("thumbnail; printf New");
        QCOMPARE(test.error(), "");
        const TestFolder folder;
        test.imports.addFiles({QUrl::fromLocalFile(folder.write("a.txt", "A")),
            QUrl::fromLocalFile(folder.write("b.txt", QByteArray(1, '\0')))});
        QTRY_VERIFY2(test.error().startsWith("b.txt: "), qPrintable(test.error()));
    }

    void endsAReaderThatIsNoLongerWanted()
    {
        AttachingWorkspace test;
        test.paste("trap '' TERM; thumbnail; await never");
        QTRY_VERIFY(!test.composer.attachments().first().thumbnail.isEmpty());
        QVERIFY(test.reader.isRunning());
        test.imports.removeAttachment(test.composer.attachments().first().id);
        QTRY_VERIFY(!test.reader.isRunning());
        QCOMPARE(test.error(), "");

        test.imports.timeLimit = 300ms;
        test.paste("await never");
        QTRY_COMPARE(test.error(), "Couldn't read this attachment in time. Try a smaller image or paste the text.");
        QTRY_VERIFY(!test.reader.isRunning());
        QVERIFY(test.composer.attachments().isEmpty() && test.composer.pendingImports().isEmpty());
    }

    void isRemovedFromOneMessageAlone()
    {
        AttachingWorkspace test;
        const Source file{.name = "a"};
        const Line prompt{.user = true, .text = "Hats", .sources = {file}};
        const QUuid chat = test.openChat({prompt});
        Chats &chats = *test.workspace.chats();
        chats.branch(prompt.id);
        const QUuid first = test.library.currentChat()->id;
        chats.select(chat);
        chats.branch(prompt.id);
        test.imports.removeAttachment(file.id);
        QVERIFY(test.composer.attachments().isEmpty());
        chats.select(first);
        QCOMPARE(namesOf(test.composer.attachments()), QStringList("a"));
    }

    void arrivesInTheDraftThatItWasMeantFor()
    {
        AttachingWorkspace test;
        test.paste("await go; thumbnail; printf New");
        const QUuid left = test.openChat();
        test.paste("await go; thumbnail; printf Left");
        test.paste("await go; exit 1");
        test.openChat();
        QVERIFY(!test.composer.preparingSources());

        test.reader.release("go");
        QTRY_VERIFY(test.composer.pendingImports().isEmpty());
        QVERIFY(test.composer.attachments().isEmpty());
        QCOMPARE(test.error(), "");
        test.workspace.chats()->select(left);
        QCOMPARE(test.composer.attachments().size(), 1);
        QCOMPARE(test.composer.attachments().first().text, "Left");
        test.workspace.chats()->startChatIn(test.workspace.project()->folder());
        QCOMPARE(test.composer.attachments().value(0).text, "New");
    }

    void listsEachSourceOnceFromTheNewest()
    {
        AttachingWorkspace test;
        ChatSources &sources = *test.attachments.sources();
        const QUuid chat =
            test.openChat({{.user = true, .text = "https://a.org www.b.org", .sources = {{.name = "o\nld"}}},
                {.text = "https://c.org and https://a.org"}});
        test.composer.attach({.name = "https://c.org", .text = "The page"});
        QCOMPARE(namesOf(sources.readySources()),
            (QStringList{"https://c.org", "https://a.org", "o\nld", "http://www.b.org"}));

        const auto view = std::make_unique<QObject>();
        sources.watch(view.get());
        test.library.changeChat(chat)->lines.last().text += "/owls";
        QTRY_COMPARE(namesOf(sources.first()->records()), (QStringList{"https://c.org", "https://a.org/owls", "o↵ld"}));

        test.openChat();
        test.paste("await never");
        QVERIFY(sources.first()->records().value(0).source.isPending);
        QVERIFY(!sources.hasReady() && sources.readySources().isEmpty());
    }

    void searchesNamesAndTexts()
    {
        AttachingWorkspace test;
        SourceSearch &search = *test.attachments.search();
        const auto shown = [&] { return namesOf(search.matches()->records()); };
        test.openChat({{.text = "https://a.org", .sources = {{.name = "Café"}, {.name = "menu", .text = "A CAFE"}}}});
        search.begin();
        search.moveSelection(-1);
        QCOMPARE(search.selection(), 2);
        search.find("http");
        QCOMPARE(shown(), QStringList{"https://a.org"});
        search.find("");
        QCOMPARE(search.selection(), 2);
        search.find(" cafe ");
        QCOMPARE(shown(), (QStringList{"Café", "menu"}));
        QCOMPARE(search.selection(), 0);

        // The review has all files, whatever is searched.
        search.find("menu");
        search.open(search.selection());
        QCOMPARE(test.attachments.review()->count(), 2);
        QCOMPARE(test.attachments.review()->index(), 1);
        search.find("owl");
        search.moveSelection(1);
        QCOMPARE(search.selection(), -1);
    }
};

QTEST_GUILESS_MAIN(AttachmentsTest)
#include "AttachmentsTest.moc"
