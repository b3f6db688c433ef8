#include "workspace/tools/ToolPrompt.h"

#include "base/Cell.h"

#include <ranges>

ToolPrompt::ToolPrompt(const Content &content, QObject *parent) : QObject(parent), m_content(content) {}

ToolPrompt::Kind ToolPrompt::kind() const
{
    if (m_content.review)
        return FileReview;
    return m_content.options ? Question : Consent;
}

static QStringList shown(QString (*form)(const QString &), const QStringList &texts)
{
    const auto forms = texts | std::views::transform(form);
    return {forms.begin(), forms.end()};
}

// Characters without a picture could carry a secret in a query, or orders in a task, and the user would agree unaware.
// In a question they may belong to the language.
QString ToolPrompt::detail() const
{
    return kind() == Question ? withGapsMarked(m_content.detail) : withHiddenMarked(m_content.detail);
}

QStringList ToolPrompt::shownOptions() const
{
    return shown(&withGapsMarked, options());
}

QStringList ToolPrompt::files() const
{
    return m_content.review ? shown(&nameOnOneLine, m_content.review->files) : QStringList();
}

void ToolPrompt::reply(const QString &text)
{
    if (m_answer)
        return;
    m_answer = text;
    emit answered();
}

void ToolPrompt::approve()
{
    reply(m_content.review ? action() : approved());
}
