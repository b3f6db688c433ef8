#include "engine/inference/InferenceWorker.h"

#include "base/Problem.h"
#include "base/Signal.h"
#include "platform/Resources.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

static constexpr qsizetype longestAnswer = 32'000'000;

/// Puts an answer together on the thread of the pipes, and hands it over whole.
class InferenceWorker::Answers : public QObject
{
    Q_OBJECT

public:
    void read(const QByteArray &bytes)
    {
        m_answer += bytes;
        if (m_answer.endsWith('\n') || m_answer.size() > longestAnswer)
            emit finished(std::exchange(m_answer, {}));
    }

signals:
    void finished(const QByteArray &answer);

private:
    QByteArray m_answer;
};

static Program programFor(const QString &scriptName)
{
    const QString script = Resources::file(u"workers/%1.mjs"_s.arg(scriptName));
    if (!QFileInfo::exists(Resources::node) || !QFileInfo::exists(script))
        throw Problem(u"Rebuild Brindlark to install the inference runtime."_s);
    return {
        Resources::node, {QFile::encodeName(script)}, {}, QFile::encodeName(QCoreApplication::applicationDirPath())};
}

InferenceWorker::InferenceWorker(const QString &scriptName)
    : InferenceWorker(programFor(scriptName), std::make_shared<Answers>())
{
}

InferenceWorker::InferenceWorker(const Program &program, const std::shared_ptr<Answers> &answers)
    : m_process(program, [answers](const QByteArray &bytes) { answers->read(bytes); })
{
    connect(answers.get(), &Answers::finished, this, &InferenceWorker::answered, Qt::QueuedConnection);
    connect(&m_process, &ChildProcess::ended, this, [this] { emit answered({}); });
}

Task<QByteArray> InferenceWorker::exchange(QList<QByteArray> line)
{
    auto end = qScopeGuard([this] { m_process.terminate(); });
    for (const QByteArray &piece : std::exchange(line, {}))
        m_process.write(piece);
    const auto values = co_await Signal(this, &InferenceWorker::answered);
    const QByteArray answer = values ? std::get<0>(*values) : QByteArray();
    if (answer.isEmpty())
        throw Problem(u"The inference helper closed before a reply arrived."_s);
    if (answer.size() > longestAnswer)
        throw Problem(u"Inference reply too large."_s);
    end.dismiss();
    co_return answer;
}

#include "InferenceWorker.moc"
