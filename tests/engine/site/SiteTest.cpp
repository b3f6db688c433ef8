/*
 * Checks how a project folder becomes a page to show: whether a page needs a build, which one
 * opens first, which built page replaces a source page, which paths are valid, which homepage may
 * be kept, and how recent edits and the list of pages are found. Apart from requiresBuild(), which
 * takes the bytes of a page, the functions look at the disk, so tests write files, ask, change
 * them and ask again.
 */
#include "engine/site/Site.h"

#include "tests/TestFolder.h"

#include <QTest>

#include <ctime>

// A browser cannot run TypeScript, so a page that loads main.tsx serves throughout as the one that
// needs a build.
static const QByteArray sourcePage = "<script type=module src=\"/src/main.tsx\"></script>";

class SiteTest : public QObject
{
    Q_OBJECT

private:
    // setFileTime() needs an open file, and ReadWrite keeps its content. A failing QVERIFY marks
    // the test as failed but leaves only this helper.
    static void setTime(const QString &file, int secondsAgo)
    {
        QFile open(file);
        QVERIFY(open.open(QFile::ReadWrite));
        QVERIFY(open.setFileTime(QDateTime::currentDateTime().addSecs(-secondsAgo), QFile::FileModificationTime));
    }

private slots:
    void knowsPagesThatNeedABuild_data()
    {
        QTest::addColumn<QByteArray>("page");
        QTest::addColumn<bool>("requiresBuild");
        QTest::newRow("TypeScript") << sourcePage << true;
        QTest::newRow("JSX, other case, with a query") << QByteArray("<SCRIPT async SRC = 'a.JSX?v=1'>") << true;
        QTest::newRow("development client") << QByteArray("<script src=\"/@vite/client\">") << true;
        QTest::newRow("placeholder") << QByteArray("<link href=%PUBLIC_URL%/a.css>") << true;
        // Only the address of a script counts; the .tsx on the link tag is ignored.
        QTest::newRow("script") << QByteArray("<script src=\"app.js\"></script><a src=\"a.tsx\">") << false;
        QTest::newRow("in a comment") << "<!-- old\n" + sourcePage + " --><p>" << false;
        // A comment that never closes does not hide the script, whereas the closed one in the row
        // before does.
        QTest::newRow("after an open comment") << "<!-- " + sourcePage << true;
        QTest::newRow("beyond what is read") << QByteArray(128'000, ' ') + sourcePage << false;
        // 9,000 times 13 bytes makes 117,000, and the next row has 126,413. Both stay below the
        // 128,000 bytes that push the script out of reach in the row before, so the whole text is
        // searched.
        QTest::newRow("hostile") << QByteArray("<script src=\"").repeated(9'000) << false;
        QTest::newRow("hostile address") << "<script src=\"" + QByteArray(".ts?").repeated(31'600) << false;
    }
    void knowsPagesThatNeedABuild()
    {
        QFETCH(QByteArray, page);
        // Measures processor time, so waiting for other programs does not count. The limit of one
        // second catches a search whose time explodes on repeated near matches.
        const std::clock_t start = std::clock();
        QTEST(Site::requiresBuild(page), "requiresBuild");
        QVERIFY(std::clock() - start < CLOCKS_PER_SEC);
    }

    void choosesTheEntry_data()
    {
        QTest::addColumn<QStringList>("files");
        QTest::addColumn<QString>("preferred");
        QTest::addColumn<QString>("entry");
        // The test writes index.html as a page that needs a build and the others as plain ones.
        // notes.txt is there to be preferred without being a page.
        const QStringList both{"dist/index.html", "index.html", "about.html", "notes.txt"};
        QTest::newRow("built before source") << both << ""
                                             << "dist/index.html";
        QTest::newRow("preferred") << both << "about.html"
                                   << "about.html";
        QTest::newRow("preferred is no page") << both << "notes.txt"
                                              << "dist/index.html";
        QTest::newRow("preferred has gone") << both << "old.html"
                                            << "dist/index.html";
        // A preference for a page that needs a build gives way to the built one, just as one for a
        // missing file or for no page does.
        QTest::newRow("preferred needs a build") << both << "index.html"
                                                 << "dist/index.html";
        QTest::newRow("last candidate") << QStringList{"web/index.html"} << ""
                                        << "web/index.html";
        // about.html opens when preferred but is not a candidate by itself.
        QTest::newRow("no candidate") << QStringList{"about.html"} << ""
                                      << "";
    }
    void choosesTheEntry()
    {
        QFETCH(QStringList, files);
        QFETCH(QString, preferred);
        QFETCH(QString, entry);
        const TestFolder folder;
        for (const QString &file : files)
            folder.write(file, file == "index.html" ? sourcePage : "<p>");
        QCOMPARE(Site::entry(folder.path(), preferred).value_or(""), entry.isEmpty() ? "" : folder.path(entry));
    }

    void findsTheBuiltPageBesideThePublicFolder()
    {
        const TestFolder folder;
        const QString page = folder.write("public/index.html", sourcePage), built = folder.write("dist/index.html");
        // The page is in public, and its built counterpart is looked for beside that folder, as
        // long as this is still inside the project.
        QCOMPARE(Site::builtEntry(page, folder.path()).value_or(""), built);
        // A project that is itself called "public".
        QVERIFY(!Site::builtEntry(page, folder.path("public")));
        // With public as the project, dist lies outside it, while public/out is within.
        const QString inner = folder.write("public/out/index.html");
        QCOMPARE(Site::builtEntry(page, folder.path("public")).value_or(""), inner);
        folder.write("public/index.html", "<p>works as it is");
        QVERIFY(!Site::builtEntry(page, folder.path()));
    }

    void servesOnlyWhatLiesInside()
    {
        const TestFolder folder;
        folder.write("outside.html");
        folder.write("site/.hidden/a.html");
        folder.write("site/a.html");
        QFile::link(folder.path("outside.html"), folder.path("site/link.html"));
        QFile large(folder.write("site/large.html"));
        // One byte below the limit is valid. The same file at 32,000,000 bytes is refused below.
        QVERIFY(large.resize(31'999'999));
        const QString site = folder.path("site");
        QVERIFY(Site::valid(site + "/a.html", site));
        QVERIFY(Site::valid(site + "/large.html", site));
        QVERIFY(large.resize(32'000'000));
        // All but gone.html exist, so they are refused for size, a hidden folder, a link or a
        // place outside. The empty path is the site folder itself.
        for (const char *path : {"/large.html", "/.hidden/a.html", "/link.html", "/../outside.html", "/gone.html", ""})
            QVERIFY2(!Site::valid(site + path, site), qPrintable(path));
    }

    void remembersHomepages_data()
    {
        QTest::addColumn<QString>("page");
        QTest::addColumn<bool>("withEntry");
        QTest::addColumn<bool>("accepted");
        // When the folder has an entry, that page is accepted and docs/index.html is not. Without
        // an entry, a page in a build folder will do.
        QTest::newRow("the entry") << "index.html" << true << true;
        QTest::newRow("another page") << "docs/index.html" << true << false;
        QTest::newRow("built, without entry") << "app/dist/index.html" << false << true;
        QTest::newRow("not built, without entry") << "docs/index.html" << false << false;
        QTest::newRow("too deep") << "1/2/3/4/5/dist/index.html" << false << false;
        // The spelling has to be exact: app/dist/index.html passes above, but a leading or doubled
        // slash does not.
        QTest::newRow("leading slash") << "/app/dist/index.html" << false << false;
        QTest::newRow("doubled slash") << "app//dist/index.html" << false << false;
        QTest::newRow("hidden") << "app/.x/dist/index.html" << false << false;
        QTest::newRow("dependencies") << "node_modules/dist/index.html" << false << false;
        QTest::newRow("nothing") << "" << false << false;
    }
    void remembersHomepages()
    {
        QFETCH(QString, page);
        QFETCH(bool, withEntry);
        const TestFolder folder;
        if (!page.isEmpty())
            folder.write(page);
        if (withEntry)
            folder.write("index.html");
        QTEST(Site::savedHomepage(page, folder.path()).has_value(), "accepted");
    }

    void showsWhatWasEditedLast()
    {
        const TestFolder folder;
        const QString top = folder.write("index.html"), blog = folder.write("blog/index.html");
        const QString post = folder.write("blog/post.html");
        folder.write("node_modules/new.html");
        folder.write("1/2/3/4/5/new.html");
        for (const QString &old : {top, blog, post})
            setTime(old, 1'000);
        const QDateTime since = QDateTime::currentDateTime().addSecs(-500);
        // The three pages are 1,000 seconds old and the limit is 500. The files in node_modules
        // and five folders down are new, but neither place is searched.
        QVERIFY(!Site::recent(folder.path(), since));

        setTime(post, 10);
        // The edited post.html is not given itself: the answer is the index page at the top, or
        // the blog's when that is passed as the third argument.
        QCOMPARE(Site::recent(folder.path(), since).value_or(""), top);
        QCOMPARE(Site::recent(folder.path(), since, blog).value_or(""), blog);
        // The blog's index page is now 20 seconds old and the post only 10, yet the index page
        // wins, because it was edited itself.
        setTime(blog, 20);
        QCOMPARE(Site::recent(folder.path(), since).value_or(""), blog);
        const QString built = folder.write("dist/index.html");
        QCOMPARE(Site::recent(folder.path(), since).value_or(""), built);
    }

    void listsPagesAsPeopleDo()
    {
        const TestFolder folder;
        for (const char *page : {"page10.html", "page2.html", "a/b/c/d/page.html", "a/b/c/d/e/page.html", ".x/a.html",
                 "node_modules/a.html", "style.css", "index.html", "about.HTM"})
            folder.write(page);
        // The index page comes first, then natural order, so page2 precedes page10. Four folders
        // down is still listed, five is not, and .HTM counts as a page.
        QCOMPARE(Site::pages(folder.path("index.html")),
            QStringList({"index.html", "a/b/c/d/page.html", "about.HTM", "page2.html", "page10.html"}));
    }
};

QTEST_GUILESS_MAIN(SiteTest)
#include "SiteTest.moc"
