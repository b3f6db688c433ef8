#include "workspace/git/GitForms.h"

using namespace Qt::StringLiterals;

void GitForms::showIdentity(const GitIdentity &identity)
{
    m_name = identity.name;
    m_email = identity.email;
    emit textChanged();
    if (m_name.isEmpty() || m_email.isEmpty())
        show(Kind::identity);
}

void GitForms::finish()
{
    if (m_shown == Kind::remote)
        m_address.clear();
    m_branch.clear();
    emit textChanged();
    show(Kind::none);
}

void GitForms::clearMessage()
{
    m_message.clear();
    emit textChanged();
}

void GitForms::reset()
{
    m_branch = m_address = m_name = m_email = QString();
    m_remoteName = u"origin"_s;
    emit textChanged();
    show(Kind::none);
}

void GitForms::show(Kind kind)
{
    if (std::exchange(m_shown, kind) != kind)
        emit shownChanged();
}
