/*
 * Lines up the prompts of tool calls and suspends each call until its card is answered, declined,
 * withdrawn or out of time. situationChanged wakes the waiting calls, and each then checks its own
 * conditions again. A Ticket lives in the coroutine frame of requestTool(), so every way out of it
 * gives up the place in the queue and lets the next call move up.
 */
#include "workspace/tools/ToolPrompts.h"

#include "base/Problem.h"
#include "base/Signal.h"
#include "workspace/core/Core.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

/// Holds a call's place in the queue, and takes its card back however the call ends.
class ToolPrompts::Ticket
{
public:
    Ticket(ToolPrompts &prompts, const ToolPrompt::Content &content)
        : prompt(new ToolPrompt(content, &prompts))
        , m_prompts(&prompts)
    {
        connect(prompt, &ToolPrompt::answered, &prompts, &ToolPrompts::situationChanged);
        prompts.m_queue.append(prompt);
    }
    Ticket(const Ticket &) = delete;
    ~Ticket()
    {
        // The relay belongs to the core, so its calls end after the features when the program quits.
        if (m_prompts)
            m_prompts->release(prompt);
    }

    ToolPrompt *const prompt;

private:
    QPointer<ToolPrompts> m_prompts;
};

ToolPrompts::ToolPrompts(Core &core) : m_core(core)
{
    // A turn that finishes on the screen is not stopped.
    connect(&core.turn, &Turn::statusChanged, this, [this] {
        if (!m_core.turn.isRunning())
            withdraw();
    });

    // A card that is taken away or replaced must wake its call, which finds out only by comparing
    // m_shown.
    connect(this, &ToolPrompts::toolPromptChanged, this, &ToolPrompts::situationChanged);
    connect(&core.turn, &Turn::statusChanged, this, &ToolPrompts::situationChanged);
    connect(&core.library, &LibraryState::changed, this, &ToolPrompts::situationChanged);
    connect(&core.window, &WindowState::modeChanged, this, &ToolPrompts::situationChanged);
    connect(&core.window, &WindowState::showingAutomationsChanged, this, &ToolPrompts::situationChanged);
    connect(&core.project, &CurrentProject::folderChanged, this, &ToolPrompts::situationChanged);
    connect(&core.project, &CurrentProject::accessChanged, this, &ToolPrompts::situationChanged);
    connect(&core.computer, &ComputerUse::changed, this, &ToolPrompts::situationChanged);
}

Task<QString> ToolPrompts::requestTool(ToolRequest request)
{
    // The time runs from here, so waiting in the queue uses it up: a consent request that stands
    // behind others for 100 s has 40 s left on the screen.
    const BootClock::time_point usual = BootClock::now() + (request.prompt.review ? 90s : 140s);
    const BootClock::time_point deadline = std::min(usual, request.until.value_or(usual));
    const auto isWanted = [&] { return request.valid() && BootClock::now() < deadline; };
    const Ticket ticket(*this, request.prompt);

    while (true) {
        // Comes before the grant, so enabled computer use cannot approve an action whose turn has
        // ended.
        if (!isWanted())
            throw Problem(u"Chat changed or prompt expired."_s);
        if (isGranted(request))
            co_return ToolPrompt::approved();
        if (m_queue.first() == ticket.prompt)
            break;
        co_await nextChange(deadline);
    }

    show(ticket.prompt);
    // Declining is stored as an empty answer. It is tested here, before the answer is returned, so
    // the caller never receives an empty text.
    while (isWanted() && m_shown == ticket.prompt && !ticket.prompt->isDeclined()) {
        if (ticket.prompt->answer())
            co_return *ticket.prompt->answer();
        if (isGranted(request))
            co_return ToolPrompt::approved();
        co_await nextChange(deadline);
    }
    // The loop also ends when the card is withdrawn or the chat changes, so the clock decides
    // which of the two messages fits.
    throw Problem(BootClock::now() < deadline ? request.refusal : request.expiry);
}

void ToolPrompts::show(ToolPrompt *prompt)
{
    if (std::exchange(m_shown, prompt) != prompt)
        emit toolPromptChanged();
}

void ToolPrompts::release(ToolPrompt *prompt)
{
    // Leaves the queue before any signal goes out, so the call that is next finds itself first
    // when it wakes.
    m_queue.removeOne(prompt);
    if (m_shown == prompt)
        withdraw();
    // The card's bindings read it until the card is deleted.
    prompt->deleteLater();
    emit situationChanged();
}

bool ToolPrompts::isGranted(const ToolRequest &request) const
{
    return request.computerAction && !m_core.computer.computerUseID().isNull() && !m_core.computerUseContext().isNull();
}

Task<> ToolPrompts::nextChange(BootClock::time_point deadline)
{
    // The timer wakes the call at its deadline even if nothing else changes; otherwise an ignored
    // card would stay.
    co_await Signal(this, &ToolPrompts::situationChanged, BootClock::timerFor(deadline));
}
