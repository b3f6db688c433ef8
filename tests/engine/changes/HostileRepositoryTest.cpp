#include "engine/changes/GitChanges.h"
#include "engine/git/GitRepository.h"
#include "tests/resultOf.h"
#include "tests/TestRepository.h"

/// What git runs when we look at a folder that somebody else has filled, with settings that name programs.
class HostileRepositoryTest : public QObject
{
    Q_OBJECT

private:
    GitHome m_home;

private slots:
    void fetchesNoMissingObject()
    {
        const TestRepository repository;
        repository.begin();
        repository.sh(R"(echo two > a.txt; git commit -qam Second; git config extensions.partialClone origin
            git config remote.origin.promisor true; git config protocol.ext.allow always
            git config remote.origin.url 'ext::touch /proc/self/cwd/mark'
            object=$(git rev-parse @:a.txt); rm -f .git/objects/${object::2}/${object:2}; echo three > a.txt)");
        const GitRepository git(repository.path());
        const QString commit = resultOf(git.snapshot()).head();
        QVERIFY(problemOf(git.diff("a.txt", false)).contains("unable to read"));
        QVERIFY(problemOf(git.patchOfCommit(commit, "a.txt")).contains("unable to read"));
        resultOf(GitChanges::inspect({.folder = repository.path(), .review = true}));
        QVERIFY(!QFile::exists(repository.path("mark")));

        repository.sh("git diff 2>&1 || true");
        QVERIFY(QFile::exists(repository.path("mark")));
    }
};

QTEST_GUILESS_MAIN(HostileRepositoryTest)
#include "HostileRepositoryTest.moc"
