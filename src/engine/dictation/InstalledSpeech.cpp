#include "engine/dictation/InstalledSpeech.h"

#include "base/Problem.h"
#include "base/Signal.h"
#include "engine/dictation/SpeechProtocol.h"
#include "platform/ChildProcess.h"
#include "platform/Resources.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace {
/// Cuts the helper's output into lines on the thread of the pipes.
class SpokenLines : public QObject
{
    Q_OBJECT

public:
    void read(const QByteArray &bytes)
    {
        QByteArrayList lines = (m_begun + bytes).split('\n');
        m_begun = lines.takeLast();
        // Each line replaces the one before.
        if (!lines.isEmpty())
            emit arrived(QString::fromUtf8(lines.last()));
    }

signals:
    void arrived(const QString &words);

private:
    QByteArray m_begun;
};

/// One run of the helper. It keeps what comes while nobody waits.
class SpeechRun : public QObject
{
    Q_OBJECT

public:
    SpeechRun(const Program &helper, const std::shared_ptr<SpokenLines> &lines)
    {
        const auto keepWords = [this](const QString &words) {
            m_words = words;
            emit advanced();
        };
        // Before the start, or the first words could come too early.
        connect(lines.get(), &SpokenLines::arrived, this, keepWords, Qt::QueuedConnection);
        m_process.emplace(helper, [lines](const QByteArray &bytes) { lines->read(bytes); });
        connect(&*m_process, &ChildProcess::ended, this, [this](const ProgramEnd &end) {
            m_end = end;
            emit advanced();
        });
    }

    /// Empty when none have come since the last call.
    QString takeWords() { return std::exchange(m_words, {}); }
    const std::optional<ProgramEnd> &end() const { return m_end; }

signals:
    void advanced();

private:
    QString m_words;
    std::optional<ProgramEnd> m_end;
    std::optional<ChildProcess> m_process;
};
}

static Program speechHelper()
{
    Program helper{QFile::encodeName(Resources::helper(u"dictation/brindlark-dictation"_s))};
    // By these it finds the sound server, and the cookie that lets it in.
    for (const char *name : {"DISPLAY", "HOME", "PULSE_CLIENTCONFIG", "PULSE_COOKIE", "PULSE_RUNTIME_PATH",
             "PULSE_SERVER", "XAUTHORITY", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"}) {
        if (qEnvironmentVariableIsSet(name))
            helper.environment += QByteArray(name) + '=' + qgetenv(name);
    }
    return helper;
}

static Problem unknownLanguage()
{
    return Problem(u"On-device dictation is unavailable for this language."_s);
}

static void checkEnd(const ProgramEnd &end)
{
    if (end.exitCode == SpeechProtocol::noMicrophone)
        throw Problem(u"No microphone available."_s);
    if (end.exitCode == SpeechProtocol::missingLanguage)
        throw unknownLanguage();
    if (!end.isSuccess())
        throw Problem(u"Dictation stopped unexpectedly."_s);
}

Task<> InstalledSpeech::listen(Listener heard)
{
    if (m_language != QLocale::English && m_language != QLocale::C)
        throw unknownLanguage();

    SpeechRun run(speechHelper(), std::make_shared<SpokenLines>());
    while (!run.end()) {
        std::ignore = co_await Signal(&run, &SpeechRun::advanced);
        if (const QString words = run.takeWords(); !words.isEmpty())
            heard(words);
    }
    checkEnd(*run.end());
}

#include "InstalledSpeech.moc"
