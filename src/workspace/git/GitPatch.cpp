#include "workspace/git/GitPatch.h"

#include "base/Cell.h"

using namespace Qt::StringLiterals;

void GitPatch::show(const Subject &subject, bool isBusy)
{
    if (subject == m_subject && isBusy == m_isBusy)
        return;
    m_subject = subject;
    m_isBusy = isBusy;
    m_chosen = 0;
    m_paths.clear();
    emit pathsChanged();
    clearPatch();
    if (!isBusy && subject != Subject())
        m_work.start(subject.revision.isEmpty() ? readFile() : readCommit());
}

void GitPatch::readAgain()
{
    if (!m_isBusy && !isReading() && m_subject.revision.isEmpty() && m_subject != Subject())
        m_work.restart(u"again"_s, readFile());
}

void GitPatch::choose(int index)
{
    if (index == m_chosen || index < 0 || index >= m_paths.size())
        return;
    m_chosen = index;
    clearPatch();
    m_work.start(readChosen());
}

QStringList GitPatch::paths() const
{
    QStringList shown;
    for (const QByteArray &path : m_paths)
        shown.append(nameOnOneLine(QString::fromUtf8(path)));
    return shown;
}

QString GitPatch::path() const
{
    return nameOnOneLine(QString::fromUtf8(m_paths.value(m_chosen, m_subject.path)));
}

void GitPatch::clearPatch()
{
    m_work.stop();
    m_patch.reset();
    m_failure.clear();
    emit changed();
}

Task<> GitPatch::readFile()
{
    if (GitFile{.pathBytes = m_subject.path}.isRepository())
        throw Problem(u"This folder is a repository of its own. Open it as a project to use its Git."_s);
    const QString patch = co_await m_repository.diff(m_subject.path, m_subject.staged);
    m_failure.clear();
    if (m_patch != patch) {
        m_patch = patch;
        emit changed();
    }
}

Task<> GitPatch::readCommit()
{
    m_paths = co_await m_repository.filesOfCommit(m_subject.revision);
    if (m_paths.isEmpty())
        m_patch = QString();
    emit pathsChanged();
    emit changed();
    if (!m_paths.isEmpty())
        co_await readChosen();
}

Task<> GitPatch::readChosen()
{
    m_patch = co_await m_repository.patchOfCommit(m_subject.revision, m_paths.at(m_chosen));
    emit changed();
}

void GitPatch::hear(const Problem &problem)
{
    m_patch.reset();
    m_failure = problem.sentence();
    emit changed();
}
