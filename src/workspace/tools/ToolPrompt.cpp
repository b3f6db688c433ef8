#include "workspace/tools/ToolPrompt.h"

ToolPrompt::ToolPrompt(const Content &content, QObject *parent) : QObject(parent), m_content(content) {}

ToolPrompt::Kind ToolPrompt::kind() const
{
    if (m_content.review)
        return FileReview;
    return m_content.options ? Question : Consent;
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
