#include "workspace/transcript/TranscriptRows.h"

#include "base/Characters.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"
#include "workspace/projects/ProjectList.h"
#include "workspace/tools/ToolPrompts.h"
#include "workspace/transcript/ActivitySteps.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static constexpr auto timeBetweenUpdates = 50ms;

TranscriptRows::TranscriptRows(
    Core &core, Chats &chats, ActivitySteps &steps, ToolPrompts &toolPrompts, ProjectList &projects)
    : m_core(core)
    , m_steps(steps)
    , m_toolPrompts(toolPrompts)
    , m_projects(projects)
{
    m_nextUpdate.setSingleShot(true);
    m_nextUpdate.setTimerType(Qt::PreciseTimer);
    connect(&m_nextUpdate, &QTimer::timeout, this, &TranscriptRows::update);

    connect(&chats, &Chats::opened, this, &TranscriptRows::update);
    connect(&core.library, &LibraryState::changed, this,
        [this] { m_core.library.content().current == m_chat ? updateSoon() : update(); });
    connect(&core.library, &LibraryState::chatChanged, this, [this](const QUuid &chat) {
        if (chat == m_chat)
            updateSoon();
    });
    connect(&core.turn, &Turn::statusChanged, this, &TranscriptRows::updateSoon);
    connect(&core.approvals, &ApprovalState::pendingChanged, this, &TranscriptRows::updateSoon);
    connect(&toolPrompts, &ToolPrompts::toolPromptChanged, this, &TranscriptRows::updateSoon);
}

int TranscriptRows::promptAt(int row) const
{
    return std::max(int(std::ranges::upper_bound(m_promptRows, row) - m_promptRows.begin()) - 1, 0);
}

void TranscriptRows::expand(const QUuid &line, int run, bool isExpanded)
{
    if (isExpanded)
        m_expandedRuns[line].insert(run);
    else
        m_expandedRuns[line].remove(run);
    update();
}

void TranscriptRows::updateSoon()
{
    if (!m_nextUpdate.isActive())
        m_nextUpdate.start(int(m_quietTime.remainingTime()));
}

void TranscriptRows::update()
{
    m_nextUpdate.stop();
    m_quietTime.setRemainingTime(timeBetweenUpdates, Qt::PreciseTimer);
    static const ThreadInfo noChat{.id = {}};
    const ThreadInfo *current = m_core.library.currentChat();
    // A copy, because views run while the rows change, and may change the library.
    const ThreadInfo chat = current ? *current : noChat;
    if (chat.id == m_chat)
        showChanges(chat);
    else
        showChat(chat);
}

void TranscriptRows::showChat(const ThreadInfo &chat)
{
    m_chat = chat.id;
    m_expandedRuns.clear();
    m_lines.clear();
    const QList<LineSituation> situations = situationsOf(chat);
    QList<TranscriptRow> rows;
    for (qsizetype index = 0; index < chat.lines.size(); ++index) {
        QList<TranscriptRow> ofLine = m_cutter.rowsOf(chat.lines[index], situations[index]);
        m_lines.append({chat.lines[index], situations[index], int(ofLine.size())});
        rows.append(std::move(ofLine));
    }
    m_rows.reset(std::move(rows));
    m_prompts.reset({});
    showPrompts();
}

void TranscriptRows::showChanges(const ThreadInfo &chat)
{
    const QList<LineSituation> situations = situationsOf(chat);
    const qsizetype formerCount = m_lines.size();
    m_lines.resize(chat.lines.size());
    int row = 0;
    for (qsizetype index = 0; index < chat.lines.size(); ++index) {
        ShownLine &shown = m_lines[index];
        if (shown.line != chat.lines[index] || shown.situation != situations[index]) {
            const QList<TranscriptRow> rows = m_cutter.rowsOf(chat.lines[index], situations[index]);
            m_rows.replace(row, shown.rowCount, rows);
            shown = {chat.lines[index], situations[index], int(rows.size())};
        }
        row += shown.rowCount;
    }
    m_rows.replace(row, int(all().size()) - row, {});
    showPrompts();

    if (chat.lines.isEmpty() || chat.lines.size() == formerCount)
        return;
    // The reply to a new prompt can have its first words by now.
    const bool hasNewPrompt = std::ranges::any_of(chat.lines.mid(formerCount), &Line::user);
    if (hasNewPrompt || chat.lines.last().user || chat.lines.last().text.isEmpty())
        emit turnBegan();
}

// The text of a prompt never changes, so the marks that are there stay.
void TranscriptRows::showPrompts()
{
    m_promptRows.clear();
    QList<PromptMark> added;
    int row = 0, kept = 0;
    for (const ShownLine &shown : std::as_const(m_lines)) {
        if (shown.line.user) {
            m_promptRows.append(row);
            const QList<PromptMark> &marks = m_prompts.records();
            if (added.isEmpty() && kept < marks.size() && marks[kept].id == shown.line.id) {
                ++kept;
            } else {
                const QString text = shown.line.text;
                added.append({shown.line.id, Characters::first(220, text), Characters::first(100, text)});
            }
        }
        row += shown.rowCount;
    }
    m_prompts.replace(kept, m_prompts.rowCount() - kept, added);
}

QList<LineSituation> TranscriptRows::situationsOf(const ThreadInfo &chat) const
{
    QList<LineSituation> situations(chat.lines.size());
    LineSituation *lastToSave = nullptr, *lastBeforeMove = nullptr;
    for (qsizetype index = 0; index < chat.lines.size(); ++index) {
        const Line &line = chat.lines[index];
        situations[index].expandedRuns = m_expandedRuns.value(line.id);
        if (!line.savedFiles.isEmpty())
            lastToSave = &situations[index];
        if (line.previousProject)
            lastBeforeMove = &situations[index];
    }
    if (lastToSave)
        lastToSave->isLastToSaveFiles = true;
    if (lastBeforeMove)
        lastBeforeMove->divider = {m_projects.projectName(chat.folder), chat.folder.toLocalFile()};
    if (!situations.isEmpty()) {
        situations.last().isLast = true;
        situations.last().live = liveTurn();
    }
    return situations;
}

std::optional<LiveTurn> TranscriptRows::liveTurn() const
{
    if (!m_core.turn.isRunning() || m_core.turn.inBackground())
        return std::nullopt;
    LiveTurn turn{
        .status = m_core.turn.status(),
        .pending = m_steps.pendingStepIDs(),
        .runningCommands = m_steps.runningCommandIDs(),
        .awaitsApproval = !m_core.approvals.pending().isEmpty(),
    };
    if (const ToolPrompt *prompt = m_toolPrompts.toolPrompt()) {
        const bool isQuestion = prompt->kind() == ToolPrompt::Question;
        turn.waitingLabel = isQuestion ? u"Waiting for your answer"_s : u"Waiting for approval"_s;
    }
    return turn;
}
