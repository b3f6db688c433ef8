/*
 * Runs SiteAssets over a temporary folder, from address to file to response, and then checks what
 * it makes of later changes on disk. serve() answers an address and leaves a record in served();
 * SiteRefresh::decide() compares that record with the folder and asks for a reload, new style
 * sheets, an inline style edit or nothing. Serving a sheet again or acknowledging a refresh brings
 * the record up to date, so the order of calls matters. PreviewIssue uses the same record to name
 * files.
 */
#include "engine/site/SiteAssets.h"

#include "engine/site/PreviewIssue.h"
#include "tests/TestFolder.h"

#include <QTest>

using namespace Qt::StringLiterals;

class SiteAssetsTest : public QObject
{
    Q_OBJECT

    static QUrl at(const QString &path) { return QUrl("morviksite://preview" + path); }

    // Puts a decision into one line of text. A reload hides everything else; sheets are sorted so
    // that their order does not matter, and the inline edit is added after sorting so that it
    // comes last.
    static QString textOf(const SiteRefresh &refresh)
    {
        QStringList styles = refresh.styles;
        styles.sort();
        if (refresh.inlineEdit)
            styles.append(refresh.inlineEdit->before + " -> " + refresh.inlineEdit->after);
        return refresh.reload ? "reload" : styles.join(", ");
    }
    // Only compares and acknowledges nothing, so asking twice gives the same decision.
    static SiteRefresh refreshOf(const SiteAssets &assets)
    {
        return SiteRefresh::decide(assets.folder(), assets.served());
    }
    /// As an editor saves: the file gets another inode, however coarse the clock is.
    static void replace(const TestFolder &folder, const QString &path, const QByteArray &content)
    {
        // The new file is written within the same folder tree, so rename() can put it over the old
        // one in a single step.
        const QString fresh = folder.write("fresh", content);
        QCOMPARE(std::rename(qPrintable(fresh), qPrintable(folder.path(path))), 0);
    }

private slots:
    void routesAnAddress_data()
    {
        QTest::addColumn<QUrl>("address");
        QTest::addColumn<QString>("path");
        QTest::addColumn<QUrl>("directory");
        // A row without a path expects no route. One without a folder expects no directory
        // address.
        const auto row = [](const char *name, const QUrl &address, const QString &path = {}, const QUrl &folder = {}) {
            QTest::newRow(name) << address << path << folder;
        };
        row("top", at("/"), "index.htm");
        // Without the final slash a browser would resolve relative links against the folder above,
        // so the route also carries the address with the slash. In the café row that address keeps
        // the query and the fragment.
        row("top without slash", at(""), "index.htm", at("/"));
        row("page before folder", at("/about"), "about.html");
        row("folder", at("/about/"), "about/index.html");
        row("folder without slash", at("/caf%C3%A9?q=1#top"), "café/index.html", at("/caf%C3%A9/?q=1#top"));
        row("index by name", at("/about/index"), "about/index.html");
        row("encoded", at("/a%20b%25.PNG?v=2"), "a b%.PNG");
        row("made from a path", SiteFolder::address("a b%.PNG"), "a b%.PNG");
        // This file and those of the next two rows exist in the fixture, so it is their name or
        // type that is refused, not their absence.
        row("hidden", at("/.hidden/a.css"));
        row("data", at("/data.json"));
        row("no ending", at("/LICENSE"));
        row("NUL", at("/about.html%00.css"));
        row("above", at("/../x.html"));
        row("above, encoded", at("/%2e%2e%2fx.html"));
        // The link leads to about.html in the same folder and is refused all the same.
        row("link inside", at("/link.html"));
        row("link outside", at("/up/x.html"));
        row("other host", QUrl("morviksite://other/about.html"));
        row("other scheme", QUrl("http://preview/about.html"));
    }
    void routesAnAddress()
    {
        QFETCH(QUrl, address);
        QFETCH(QString, path);
        const TestFolder folder;
        // The first name puts x.html beside the site folder, so the rows that climb out would find
        // a real file if they were let through.
        for (const char *name : {"../x.html", "index.htm", "about.html", "about/index.html", "café/index.html",
                 "a b%.PNG", ".hidden/a.css", "data.json", "LICENSE"})
            folder.write("site/"_L1 + QString::fromUtf8(name));
        QFile::link("about.html", folder.path("site/link.html"));
        // Link targets are relative to the folder of the link, so "up" is the parent of site,
        // where x.html lies.
        QFile::link("..", folder.path("site/up"));

        SiteAssets assets(folder.path("site"));
        const SiteRoute route = assets.route(address).value_or(SiteRoute());
        QCOMPARE(route.path, path);
        QTEST(route.directoryURL, "directory");
        // serve() has to agree with route(): it answers exactly those addresses that have a path.
        QCOMPARE(assets.serve(address).has_value(), !path.isEmpty());
    }

    void servesNothingOnceItsFolderIsALink()
    {
        const TestFolder folder;
        folder.write("dist/index.html");
        folder.write("private/index.html");
        SiteAssets assets(folder.path("dist"));
        // The swap happens after SiteAssets was made, and the link leads to a folder with an
        // index.html, so following it would find a page.
        QVERIFY(QDir(folder.path("dist")).removeRecursively() && QFile::link("private", folder.path("dist")));
        QVERIFY(!assets.serve(at("/")));
        QVERIFY(!assets.folder().open("index.html"));
    }

    void putsThePolicyFirst_data()
    {
        QTest::addColumn<QByteArray>("page");
        QTest::addColumn<QByteArray>("body");
        const auto row = [](const char *name, QByteArray body) {
            // The bar marks where the policy belongs, and the page is the same text without it.
            // Two rows below give both texts, as the byte order mark is dropped and an invalid
            // byte is replaced.
            QTest::newRow(name) << QByteArray(body).replace("|", "") << body;
        };
        row("no doctype", "|<p>é");
        // Markup before the doctype would put the browser into quirks mode, so the policy comes
        // right after it.
        row("doctype", " \n<!DocType html>|<p>");
        row("XML declaration and comments", "<?xml version='1.0'?>\n<!-- a > b --><!----><!DOCTYPE html>|<p>");
        // In HTML <!--> is already a whole comment, so this script runs and the policy has to
        // precede it. In the next row --!> ends the comment just as well.
        row("script in a seeming comment", "|<!--><script>x()</script>--><!doctype html>");
        row("comment with the other end", "|<!-- --!><script>x()</script>--><!doctype html>");
        // Behind an unclosed comment mark the policy would be part of the comment, so it goes
        // before.
        row("open comment", "|<!-- <!doctype html>");
        QTest::newRow("byte order mark") << "\xEF\xBB\xBF<!doctype html>"_ba
                                         << "<!doctype html>|"_ba;
        QTest::newRow("not UTF-8") << "\xFF<p>"_ba
                                   << "|\xEF\xBF\xBD<p>"_ba;
    }
    void putsThePolicyFirst()
    {
        QFETCH(QByteArray, page);
        const TestFolder folder;
        folder.write("index.html", page);
        QByteArray body = SiteAssets(folder.path()).serve(at("/")).value().bytes;
        // Cuts out the inserted element by its exact length of 278 bytes and puts the bar back. A
        // change to the policy's length needs a new number here.
        QTEST(body.replace(body.indexOf("<meta http-equiv=\"Content-Security-Policy\""), 278, "|"), "body");
    }

    void handsALargeFileOverUnread()
    {
        const TestFolder folder;
        folder.write("film.webm", QByteArray(4'000'001, 'x'));
        SiteAssets assets(folder.path());
        const WebSite::Resource film = assets.serve(at("/film.webm")).value();
        QCOMPARE(film.type, "video/webm");
        // A file of this size comes as an open file at its start, with no bytes read.
        QVERIFY(film.bytes.isEmpty() && film.file && film.file->pos() == 0);
        QCOMPARE(textOf(refreshOf(assets)), "");
        // Size and content are the same, but the inode is new. A file that was not read leaves no
        // content to compare, so it reloads, unlike the small script rewritten with the same
        // bytes.
        replace(folder, "film.webm", QByteArray(4'000'001, 'x'));
        QCOMPARE(textOf(refreshOf(assets)), "reload");
    }

    void decidesWhatAnEditTakes_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QString>("decision");
        const auto row = [](const char *name, const QString &path, const QByteArray &content, const QString &decision) {
            QTest::newRow(name) << path << content << decision;
        };
        row("same bytes", "app.js", "x", "");
        row("script of the same size", "app.js", "y", "reload");
        row("sheet", "css/site.css", "y", "/css/site.css");
        // A sheet can be fetched anew by itself, so one too large to compare is listed as changed
        // and needs no reload.
        row("sheet too large to compare", "css/site.css", QByteArray(4'000'001, ' '), "/css/site.css");
        // The test serves old.css before the page, and serving a page starts the record afresh.
        row("sheet of the page before", "old.css", "y", "");
        row("picture that was missing", "logo.png", "y", "reload");
        // JSON is not a type that is served, so its appearance cannot help the page, unlike the
        // picture's.
        row("data that was missing", "data.json", "y", "");
        row("style block", "index.html", "<style>b{}</style><p>", "a{} -> b{}");
        row("before the style block", "index.html", " <style>b{}</style><p>", "reload");
        row("after the style block", "index.html", "<style>b{}</style><b>", "reload");
        // The new content would close the block itself, and the rest would become markup, so it
        // cannot be put in as a style edit. The case of the tag does not matter.
        row("style block ended early", "index.html", "<style></STYLE><b></style><p>", "reload");
        row("style block not UTF-8", "index.html", "<style>\xFF</style><p>", "reload");
        row("page grown too large", "index.html", "<style>" + QByteArray(1'000'000, ' ') + "</style><p>", "reload");
    }
    void decidesWhatAnEditTakes()
    {
        QFETCH(QString, path);
        QFETCH(QByteArray, content);
        const TestFolder folder;
        folder.write("index.html", "<style>a{}</style><p>");
        for (const char *name : {"old.css", "app.js", "css/site.css"})
            folder.write(name);
        SiteAssets assets(folder.path());
        for (const char *request : {"/old.css", "/", "/app.js", "/css/site.css", "/logo.png", "/data.json"})
            assets.serve(at(request));

        replace(folder, path, content);
        const SiteRefresh refresh = refreshOf(assets);
        QTEST(textOf(refresh), "decision");
        // After a reload the page asks for its files again, so there is nothing to acknowledge.
        if (refresh.reload)
            return;
        assets.acknowledgeUnchanged(refresh.unchanged);
        if (refresh.inlineEdit)
            assets.acknowledgeInline(*refresh.inlineEdit);
        for (const QString &sheet : refresh.styles)
            assets.serve(at(sheet + "?again"));
        // Once the refresh is taken in, neither a change nor a file rewritten with the same bytes
        // may be reported again.
        QVERIFY(!refreshOf(assets).changesPage() && refreshOf(assets).unchanged.isEmpty());
    }

    void reloadsForASheetThatHasGone()
    {
        const TestFolder folder;
        const QString sheet = folder.write("a.css");
        SiteAssets assets(folder.path());
        assets.serve(at("/a.css"));
        QVERIFY(QFile::rename(sheet, folder.path("b.css")));
        QCOMPARE(textOf(refreshOf(assets)), "reload");
        // The link leads to the very same sheet under its new name, yet it counts as gone.
        QVERIFY(QFile::link("b.css", sheet));
        QCOMPARE(textOf(refreshOf(assets)), "reload");
    }

    void keepsTrackOfItsFilesWhenItHasNoRoomForMore()
    {
        const TestFolder folder;
        folder.write("a.css");
        folder.write("late.css");
        SiteAssets assets(folder.path());
        assets.serve(at("/a.css"));
        for (int number = 0; number < 300; ++number)
            assets.serve(at(u"/%1.png"_s.arg(number)));
        QVERIFY(assets.serve(at("/late.css")));
        // a.css and 255 missing pictures fill 256 places. late.css is still served but no longer
        // recorded, which is why the next line lists a.css alone.
        QCOMPARE(assets.served().missing.size(), 255);
        QCOMPARE(assets.servedFiles(), QStringList{folder.path("a.css")});

        replace(folder, "a.css", "y");
        // Serving a recorded file again renews its record even when there is no room for another;
        // otherwise this sheet would be reported as changed for ever.
        assets.serve(at("/a.css?again"));
        QCOMPARE(textOf(refreshOf(assets)), "");
    }

    void namesTheFileOfAnIssue()
    {
        const TestFolder folder;
        for (const char *name : {"docs/index.html", "js/a b.js", "unused.js", "a\u202Eb.js"})
            folder.write(name);
        SiteAssets assets(folder.path());
        for (const char *request : {"/docs/", "/js/a%20b.js", "/a\u202Eb.js", "/a.png", "/.cache/a.js"})
            assets.serve(at(request));
        const auto place = [&](const QString &source, int line) {
            // No issue becomes an empty location.
            return PreviewIssue::scriptError(assets, at(source), line).value_or(PreviewIssue()).location;
        };
        // The query is dropped and the name decoded. A line of 0 leaves out the line number.
        QCOMPARE(place("/js/a%20b.js?v=1", 12), "js/a b.js · line 12");
        QCOMPARE(place("/docs/", 0), "docs/index.html");
        // unused.js exists but was not served. The next name was asked for, but its direction mark
        // could reorder the text around it, so it is not shown either.
        QCOMPARE(place("/unused.js", 1), "");
        QCOMPARE(place("/a\u202Eb.js", 1), "");

        // A missing picture and a missing hidden script raise no issue. Below, the script b.JS
        // does, whatever the case of its ending, and is named although c.css is missing too.
        QVERIFY(!PreviewIssue::missingFile(assets));
        assets.serve(at("/c.css"));
        assets.serve(at("/b.JS"));
        QVERIFY(PreviewIssue::missingFile(assets) == PreviewIssue({"Missing preview file", "b.JS"}));
    }
};

QTEST_GUILESS_MAIN(SiteAssetsTest)
#include "SiteAssetsTest.moc"
