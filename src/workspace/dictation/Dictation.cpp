#include "workspace/dictation/Dictation.h"

#include "engine/dictation/Speech.h"
#include "workspace/core/Core.h"
#include "workspace/sidechat/SideChatSession.h"

#include <QGuiApplication>
#include <QScopedValueRollback>
#include <QScopeGuard>

Dictation::Dictation(Core &core, SideChatSession &generalChat)
    : m_core(core)
    , m_generalChat(generalChat)
    , m_work(core.window)
{
}

void Dictation::toggle(Draft *draft)
{
    const bool wasListening = target() == draft;
    stop();
    if (!wasListening)
        m_work.start(dictate(draft));
}

Task<> Dictation::dictate(Draft *draft)
{
    m_target = draft;
    const auto rest = qScopeGuard([this] { m_target = nullptr; });
    // The connections end with it.
    QObject receiver;
    stopWithContext(receiver);
    stopWithDraft(receiver);
    // The user may have plugged in a microphone since.
    if (shownFailure() == m_failure)
        showFailure({});

    const Speech::Listener heard = std::bind_front(&Dictation::write, this, draft->text());
    try {
        co_await m_core.services.speech.listen(heard);
    } catch (const Problem &problem) {
        showFailure(problem.sentence());
    }
}

void Dictation::stopWithContext(QObject &receiver)
{
    const auto stopIfChanged = [this, context = m_core.project.context(), isRunning = m_core.turn.isRunning()] {
        if (m_core.project.context() != context || m_core.turn.isRunning() != isRunning)
            stop();
    };
    connect(&m_core.library, &LibraryState::changed, &receiver, stopIfChanged);
    connect(&m_core.project, &CurrentProject::folderChanged, &receiver, stopIfChanged);
    connect(&m_core.turn, &Turn::statusChanged, &receiver, stopIfChanged);
    if (isForGeneralChat())
        connect(&m_generalChat, &SideChatSession::pendingChanged, &receiver, [this] { stop(); });
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, &receiver, [this](Qt::ApplicationState state) {
        if (state != Qt::ApplicationActive)
            stop();
    });
    // A message that waits for its attachments is sent already, and another word would take it back.
    connect(&m_core.composer, &Composer::sendsAfterImportChanged, &receiver, [this] {
        if (m_core.composer.sendsAfterImport())
            stop();
    });
}

void Dictation::stopWithDraft(QObject &receiver)
{
    const auto stopUnlessWriting = [this] {
        if (!m_isWriting)
            stop();
    };
    connect(target(), &Draft::textChanged, &receiver, stopUnlessWriting);
    // The draft of another chat or conversation can have the same text.
    connect(target(), &Draft::replaced, &receiver, stopUnlessWriting);
}

bool Dictation::isForGeneralChat() const
{
    return target() == m_generalChat.message();
}

QString Dictation::shownFailure() const
{
    return isForGeneralChat() ? m_generalChat.failure() : m_core.window.error();
}

// Chat mode doesn't show the window's error.
void Dictation::showFailure(const QString &sentence)
{
    m_failure = sentence;
    if (isForGeneralChat())
        m_generalChat.setFailure(sentence);
    else
        m_core.window.setError(sentence);
}

void Dictation::write(const QString &base, const QString &words)
{
    const QScopedValueRollback writing(m_isWriting, true);
    target()->replace(base.isEmpty() ? words : base + u' ' + words);
}
