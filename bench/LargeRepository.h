#pragma once

#include "bench/Figures.h"
#include "tests/TestRepository.h"

/// Writes 20,000 source files of 40 lines each: src/part000/file000.js to src/part199/file099.js.
inline void writeManyFiles(const TestFolder &folder)
{
    for (int file = 0; file < 20'000; ++file) {
        QByteArray code;
        for (int line = 0; line < 40; ++line)
            code += QString::asprintf("export const value%d = compute(%d, \"text\");\n", line, file).toUtf8();
        folder.write(QString::asprintf("src/part%03d/file%03d.js", file / 100, file % 100), code);
    }
}

/// A repository of those files on the branch main, with 2,000 branches of the remote "origin". Every 40th file, 500 in
/// all, has a change that is not staged. Make a GitHome first.
struct LargeRepository : TestRepository
{
    LargeRepository()
    {
        writeManyFiles(*this);
        // Git reads a file that is as new as the index at every status, so the files are dated back.
        sh(R"sh(find src -type f -exec touch -d '1 hour ago' {} +
            git init -q; git config gc.auto 0; git add -A; git commit -qm 'Add the sources'
            git remote add origin "$PWD/.git/nowhere.git"
            seq -f "create refs/remotes/origin/feature-%04g $(git rev-parse HEAD)" 2000 | git update-ref --stdin
            git pack-refs --all
            git ls-files | sed -n '1~40p' | xargs sed -i '20s/compute/computeAgain/')sh");
    }
};

/// The milliseconds that git alone takes in a folder, with its output thrown away.
inline double timeOfGit(const TestFolder &folder, const QStringList &arguments)
{
    QProcess git;
    git.setWorkingDirectory(folder.path());
    git.setStandardOutputFile(QProcess::nullDevice());
    const auto start = std::chrono::steady_clock::now();
    git.start("git", arguments);
    if (!git.waitForFinished(-1) || git.exitCode() != 0)
        qFatal("git %s: %s", qPrintable(arguments.join(' ')), git.readAllStandardError().constData());
    return millisecondsSince(start);
}
