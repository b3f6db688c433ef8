/*
 * Builds small React projects with buildPreview() and looks at what appears in dist. Each test
 * function has its own project folder, mostly filled by newProject(), and takes the outcome
 * through resultOf(). What was written is then read directly, and some tests also ask ReactPreview
 * about the same folder, because it has to recognise what the build leaves behind.
 */
#include "engine/preview/buildPreview.h"

#include "engine/preview/ReactPreview.h"
#include "tests/platform/SandboxUser.h"
#include "tests/resultOf.h"
#include "tests/Sites.h"
#include "tests/TestFolder.h"

class PreviewBuildTest : public QObject
{
    Q_OBJECT

    static TestFolder newProject()
    {
        TestFolder project;
        // The sources import react-dom/client, but the project gets no package.json and no
        // node_modules, so the build has to find React elsewhere.
        project.write("src/main.tsx",
            "import { createRoot } from 'react-dom/client';\nimport { App } from './App';\nimport './look.css';\n"
            "createRoot(document.getElementById('root')!).render(<App />);\n");
        project.write("src/App.tsx", "export const App = () => <p>Hello</p>;\n");
        project.write("src/look.css", "p { color: red }\n");
        return project;
    }

private slots:
    void initTestCase()
    {
        const QByteArray refusal = SandboxUser().refusal();
        // A skip in initTestCase() skips all test functions of the class, so nothing is built
        // where the sandbox user is refused.
        if (!refusal.isEmpty())
            QSKIP(refusal);
    }

    void buildsWithoutInstalledPackages()
    {
        const TestFolder project = newProject();
        // The page has its own title and loads the TypeScript source. The built page must keep the
        // title but load ./app.js instead.
        project.write("index.html",
            "<title>Mine</title><div id=root></div><script type=\"module\" src=\"/src/main.tsx\"></script>");
        const PreviewBuild build = resultOf(buildPreview(project.path())).value();
        QCOMPARE(build.status, PreviewBuild::done);
        QVERIFY(!build.issue);

        const QByteArray page = project.read("dist/index.html");
        QVERIFY(
            page.startsWith("<title>Mine</title>") && page.contains("src=\"./app.js\"") && !page.contains("main.tsx"));
        const auto preview = ReactPreview::of(project.path());
        QVERIFY(preview);
        // The order counts: the entry, then the stylesheet, then the component, although main.tsx
        // imports the component before the stylesheet.
        QCOMPARE(preview->sourceHints(), QStringList({"src/main.tsx", "src/look.css", "src/App.tsx"}));
        // Nothing was saved since the build, so it still holds. Writing App.tsx again below makes
        // the same question come out true.
        QVERIFY(!ReactPreview::isNeeded(project.path(), {"src/App.tsx"}));
        project.write("src/App.tsx", "export const App = () => <b>Bye</b>;\n");
        QVERIFY(ReactPreview::isNeeded(project.path(), {"src/App.tsx"}));
        // This second build finds the dist of the first and must replace it, not refuse it as it
        // does a foreign one.
        QCOMPARE(resultOf(buildPreview(project.path()))->status, PreviewBuild::done);
        QVERIFY(project.read("dist/app.js").contains("Bye"));
    }

    void buildsStylesThatThePreviewUnderstands()
    {
        const TestFolder project = newProject();
        project.write("src/App.tsx",
            "import look from './App.module.css';\nexport const App = () => <p className={look.card} />;\n");
        // The nested rule has to come out flat: with the class renamed after its file, \"& b\"
        // inside .card becomes \".App_card b\".
        project.write("src/App.module.css", ".card { color: red; & b { color: blue } }\n");
        QCOMPARE(resultOf(buildPreview(project.path()))->status, PreviewBuild::done);
        QVERIFY(project.read("dist/app.js").contains("card: \"App_card\""));
        QVERIFY(project.read("dist/app.css").contains(".App_card b {"));
    }

    void buildsTheTemplateOfVite()
    {
        const TestFolder project;
        Sites::copy(Sites::viteTemplate, project.path());
        QCOMPARE(resultOf(buildPreview(project.path()))->status, PreviewBuild::done);
        QVERIFY(ReactPreview::of(project.path())->includes(project.path("src/App.css")));
        // The first half makes sure that the template does use nesting with \"&:\". Without it,
        // the second half would pass even if nothing had been flattened.
        QVERIFY(project.read("src/App.css").contains("&:") && !project.read("dist/app.css").contains("&:"));
    }

    void tellsWhereItFailed()
    {
        const TestFolder project = newProject();
        project.write("src/App.tsx", "\nimport './missing';\n");
        const PreviewBuild build = resultOf(buildPreview(project.path())).value();
        QCOMPARE(build.status, 1);
        QVERIFY(build.issue == PreviewBuildIssue({"src/App.tsx", 2, true}));
        QVERIFY(!QFileInfo::exists(project.path("dist")));
    }

    void keepsWhatItHasNotMade()
    {
        const TestFolder project = newProject();
        // A dist with a page but no sign of an earlier build counts as the user's own: the build
        // refuses and leaves the page as it was.
        project.write("dist/index.html", "mine");
        QCOMPARE(resultOf(buildPreview(project.path()))->status, PreviewBuild::refused);
        QCOMPARE(project.read("dist/index.html"), "mine");

        QVERIFY(QDir(project.path("dist")).removeRecursively());
        QCOMPARE(resultOf(buildPreview(project.path()))->status, PreviewBuild::done);
        // Even in a dist that the build made itself, a file changed afterwards is kept, and the
        // next build is refused.
        project.write("dist/app.css", "mine");
        QCOMPARE(resultOf(buildPreview(project.path()))->status, PreviewBuild::refused);
        QCOMPARE(project.read("dist/app.css"), "mine");
    }
};

int main(int count, char **words)
{
    return runSandboxTest<PreviewBuildTest>(count, words);
}

#include "PreviewBuildTest.moc"
