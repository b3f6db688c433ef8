/*
 * Drives ShipOperation against real git repositories: a phrase or JSON becomes a ShipRequest,
 * prepare() turns that into an operation, a question or a thrown Problem, and perform() carries
 * the operation out. Project supplies a new repository and its remote for each row, so the shell
 * commands of one row do not reach the next. One test compares the text given before anything
 * runs. Another changes the repository between prepare() and perform() and expects a refusal that
 * leaves index, HEAD and remote alone. The last looks into the commit made when links have
 * replaced a folder.
 */
#include "engine/shipping/ShipOperation.h"

#include "tests/resultOf.h"
#include "tests/TestRepository.h"

/// A repository with one commit, which the remote "origin" has too.
struct Project : TestRepository
{
    const GitHome home;
    const TestRepository bare;

    Project()
    {
        // The push needs both a commit on main and a remote called origin, so it comes after
        // begin() and connect(). It goes without -u, which leaves main with no upstream; the rows
        // that expect a question about the branch depend on that.
        begin();
        connect(bare);
        sh("git push -q origin main");
    }

    /// A typed phrase, or JSON with ' in place of ".
    auto prepare(QString request) const
    {
        // The request is a copy because replace() changes it in place. A phrase has to be one that
        // direct() understands, since its optional is dereferenced unchecked.
        const ShipRequest parsed = request.startsWith('{') ? ShipRequest::parse(request.replace('\'', '"').toUtf8())
                                                           : *ShipRequest::direct(request);
        return resultOf(ShipOperation::prepare(parsed, path()));
    }

    /// What the user reads first: a card, a question or a refusal.
    QString firstAnswer(const QString &request) const
    try {
        const auto prepared = prepare(request);
        if (const auto *question = std::get_if<DestinationQuestion>(&prepared))
            return question->prompt + ' ' + question->options.join(' ');
        const auto &operation = std::get<ShipOperation>(prepared);
        // The remote's path differs from run to run, so it becomes BARE. The expression drops a
        // space and exactly ten word characters in parentheses, such as " (0123456789)", so rows
        // need not foresee them.
        return (QStringList{operation.detail} + operation.files)
            .join(" | ")
            .replace(bare.path(), "BARE")
            .replace(QRegularExpression(R"( \(\w{10}\))"), "");
    } catch (const Problem &problem) {
        return problem.sentence();
    }
};

class ShipOperationTest : public QObject
{
    Q_OBJECT

private slots:
    // The state column is a shell command run on top of Project's setup, and an empty one leaves
    // the pushed commit as it is. The answer column is the detail with each file after " | ", or
    // else the question or refusal.
    void showsWhatWouldHappen_data()
    {
        QTest::addColumn<QString>("state");
        QTest::addColumn<QString>("request");
        QTest::addColumn<QString>("answer");
        QTest::newRow("second repository") << ""
                                           << "git init"
                                           << "Git is already initialized.";
        const QString connect = "connect git@github.com:o/r";
        QTest::newRow("connect") << "git remote rm origin" << connect << "origin → git@github.com:o/r";
        QTest::newRow("second origin") << "" << connect << "This remote already exists. Choose a different name.";

        const QString commit = "commit with message \"Fix\"", card = "Local branch · main\nFix";
        const QString unselectable = "Select changed files on a branch without conflicts.";
        // Of three changes, .env is left out and counted, while the deleted a.txt and the new b
        // are listed: a deletion is a change to commit as well.
        QTest::newRow("a credential file")
            << "touch .env b; rm a.txt" << commit << card + "\nSkipping 1 possible credential files. | a.txt | b";
        QTest::newRow("only that") << "touch .env" << commit << "No eligible files to commit.";
        // Under "all changes" such a file is skipped, but naming it refuses the whole request.
        QTest::newRow("named") << "touch .env"
                               << "{'action':'commit','message':'m','paths':['.env']}"
                               << "Selection includes a possible credential file.";
        QTest::newRow("unchanged") << ""
                                   << "{'action':'commit','message':'m','paths':['a.txt']}" << unselectable;
        QTest::newRow("a folder") << "mkdir d; touch d/b"
                                  << "{'action':'commit','message':'m','paths':['d']}" << ShipRequest::pathRefusal;
        QTest::newRow("detached") << "touch b; git switch -q --detach" << commit << unselectable;
        QTest::newRow("a repository in a subfolder") << "touch b; git init -q sub" << commit << card + " | b";
        // HEAD has d/e while the working folder has a file d. One git tree cannot hold both, so
        // the card lists the removal and the new file together, and naming d alone is refused.
        const QString replacesFolder = "mkdir d; touch d/e; git add d; git commit -qm D; rm -r d; touch d";
        QTest::newRow("a folder became a file") << replacesFolder << commit << card + " | d/e | d";
        QTest::newRow("only that file is named")
            << replacesFolder << "{'action':'commit','message':'m','paths':['d']}" << unselectable;
        // Git stores a link as the text of its target, so b can be committed without reading what
        // it points to.
        QTest::newRow("a link that leads out") << "ln -s /etc/passwd b" << commit << card + " | b";
        QTest::newRow("a pipe") << "rm a.txt; mkfifo a.txt" << commit
                                << "Only regular files can be committed through chat: `a.txt`";
        const QString onlyPanel = "No eligible files to commit. Only the Git panel takes this name: ";
        // The shell makes a name of the single byte E9, which is no valid UTF-8 and therefore
        // appears as the replacement character.
        QTest::newRow("not UTF-8") << "touch b $'\\xe9'" << commit << onlyPanel + "`\uFFFD`";
        // The refusal quotes the name in backticks, so a backtick within it is shown as the
        // similar sign ˋ, which cannot end the quotation early.
        QTest::newRow("a name of several signs") << "touch b '👩‍💻`'" << commit << onlyPanel + "`👩‍💻ˋ`";

        const QString second = "git remote add backup /backup; ", dev = "git switch -qc dev -t origin/main; ";
        const QString whichRemote = "Which remote should I push to? backup origin";
        const QString whichBranch = "Which existing branch on origin should receive this push? main";
        QTest::newRow("new branch") << "touch b"
                                    << "push to new branch x"
                                    << "main → new branch origin/x\nBARE\nUncommitted changes will stay local.";
        // The phrase gives only "backup/a/b". Because a remote called backup exists, the first
        // part is read as the remote and the rest, a/b, as the branch.
        QTest::newRow("remote in the branch") << second << "push to backup/a/b"
                                              << "main → backup/a/b\n/backup";
        QTest::newRow("two remotes") << second << "push" << whichRemote;
        // A setting that names an unknown remote counts as no setting and leads to the question,
        // whereas the next row shows that a request naming one is refused.
        QTest::newRow("a setting names none") << second + "git config remote.pushDefault gone" << "push" << whichRemote;
        QTest::newRow("the request names none") << ""
                                                << "{'action':'push','remote':'gone'}"
                                                << "Remote gone is not configured in this project.";
        // The upstream of dev is on origin, yet remote.pushDefault decides. In the next row
        // branch.main.pushRemote in turn beats remote.pushDefault.
        QTest::newRow("pushDefault wins") << second + dev + "git config remote.pushDefault backup" << "push to x"
                                          << "dev → backup/x\n/backup";
        QTest::newRow("pushRemote wins")
            << second + "git config remote.pushDefault backup; git config branch.main.pushRemote origin" << "push to x"
            << "main → origin/x\nBARE";
        QTest::newRow("no upstream") << ""
                                     << "push" << whichBranch;
        // Without push.default the upstream's name is used, so dev goes to origin/main. With
        // "simple" the differing names lead to a question, and with "current" the branch keeps its
        // own name, origin/dev.
        QTest::newRow("upstream of another name") << dev << "push"
                                                  << "dev → origin/main\nBARE";
        QTest::newRow("simple") << dev + "git config push.default simple" << "push" << whichBranch;
        QTest::newRow("current") << dev + "git config push.default current" << "push"
                                 << "dev → origin/dev\nBARE";
        QTest::newRow("a mapping") << dev + "git config remote.origin.push HEAD:x" << "push" << whichBranch;
        QTest::newRow("no branch") << "git switch -q --detach"
                                   << "push to main"
                                   << "HEAD → origin/main\nBARE";
        QTest::newRow("no commit") << "git switch -q --orphan new"
                                   << "push"
                                   << "Commit changes before pushing.";
    }
    void showsWhatWouldHappen()
    {
        QFETCH(QString, state);
        QFETCH(QString, request);
        const Project project;
        project.sh(state);
        QTEST(project.firstAnswer(request), "answer");
    }

    // Each row name is itself the shell command that the test runs between prepare() and
    // perform(), so rewording a name changes what is tested.
    void refusesWhenAnythingMovedUnderTheCard_data()
    {
        QTest::addColumn<QString>("request");
        QTest::addColumn<QString>("refusal");
        const QString moved = "Changes moved during review. Check the current diff before committing";
        // Content, mode, file type, link target, a new file, a removal and mere staging each count
        // as a move, and the refusal names the file. Switching the branch touches no file, so that
        // sentence ends in a full stop.
        for (const auto &[change, ending] : {std::pair("echo other > b", ": `b`"), {"chmod +x b", ": `b`"},
                 {"rm b; ln -s c b", ": `b`"}, {"ln -sf /etc l", ": `l`"}, {"touch c", ": `c`"}, {"rm b", ": `b`"},
                 {"git add b", ": `b`"}, {"git switch -qc side", "."}}) {
            QTest::newRow(change) << "commit the changes" << moved + ending;
        }
        // An editor saves just when git reads the file, which a filter tells by the only thing that it may write.
        QTest::newRow("(until [ -e .git/objects/late ]; do sleep 0.05; done; echo late > b) >/dev/null 2>&1 &"
                      "echo 'b filter=f' > .git/info/attributes; git config filter.f.clean 'touch .git/objects/late; "
                      "sleep 1; cat'")
            << "commit the changes" << moved + ": `b`";
        // Each command moves one part of the target: the commit, the remote's URL, the upstream
        // taken away, or the upstream set to another branch.
        for (const char *change : {"git commit -qm More --allow-empty", "git remote set-url origin /other",
                 "git branch --unset-upstream", "git push -qu origin main:other"}) {
            QTest::newRow(change) << "push"
                                  << "The remote, branch or commit changed. Check the target again.";
        }
    }
    void refusesWhenAnythingMovedUnderTheCard()
    {
        QFETCH(QString, request);
        const Project project;
        // The upstream lets "push" be prepared without a question, and the second commit gives it
        // something to send. The untracked b and l, a link to b, are there for the commit rows.
        project.sh("git branch -qu origin/main; git commit -qm Second --allow-empty; echo first > b; "
                   "ln -s b l");
        const auto operation = std::get<ShipOperation>(project.prepare(request));
        project.sh(QTest::currentDataTag());

        const QString state = "git ls-files -s; git rev-parse HEAD; git ls-remote " + project.bare.path();
        // Taken after the row's own command, so a later difference can only come from perform().
        const QByteArray before = project.sh(state);
        QTEST(problemOf(operation.perform()), "refusal");
        QCOMPARE(project.sh(state), before);
    }

    void commitsWhereLinksLead_data()
    {
        QTest::addColumn<QString>("state");
        QTest::addColumn<QString>("request");
        QTest::newRow("all changes") << ""
                                     << "commit the changes";
        // Both d and d/e are named because the link d takes the place of the folder that held e.
        QTest::newRow("some of them") << "touch other; git add other"
                                      << "{'action':'commit','message':'m','paths':['d','d/e','l']}";
    }
    void commitsWhereLinksLead()
    {
        QFETCH(QString, state);
        QFETCH(QString, request);
        const Project project;
        project.sh("mkdir d; touch d/e; git add d; git commit -qm D; rm -r d; ln -s /etc d; ln -s gone l; " + state);
        resultOf(std::get<ShipOperation>(project.prepare(request)).perform());
        // Listing d and l but no d/e shows that the folder is gone from the commit. The blob of a
        // link is its target without a line break, hence the echo between the two: "/etc", then
        // "gone", though gone does not exist.
        QCOMPARE(project.sh("git ls-tree -r --name-only HEAD -- d l; git show HEAD:d; echo; git show HEAD:l"),
            "d\nl\n/etc\ngone");
    }
};

// The class with Q_OBJECT is defined in this source file, so the generated .moc has to be included
// here, after the class.
QTEST_GUILESS_MAIN(ShipOperationTest)
#include "ShipOperationTest.moc"
