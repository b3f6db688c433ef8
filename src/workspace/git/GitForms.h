#pragma once

#include "engine/git/GitRepository.h"

#include <QObject>
#include <qqmlintegration.h>

/// What the user has typed into the Git panel, and which of its forms is open. A text outlasts its form.
class GitForms : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(Kind shown MEMBER m_shown NOTIFY shownChanged)
    Q_PROPERTY(QString branch MEMBER m_branch NOTIFY textChanged)
    Q_PROPERTY(QString remoteName MEMBER m_remoteName NOTIFY textChanged)
    Q_PROPERTY(QString address MEMBER m_address NOTIFY textChanged)
    Q_PROPERTY(QString name MEMBER m_name NOTIFY textChanged)
    Q_PROPERTY(QString email MEMBER m_email NOTIFY textChanged)
    Q_PROPERTY(QString message MEMBER m_message NOTIFY textChanged)

public:
    enum class Kind { none, branch, remote, identity };
    Q_ENUM(Kind)

    Kind shown() const { return m_shown; }
    QString branch() const { return m_branch; }
    QString remoteName() const { return m_remoteName; }
    QString address() const { return m_address; }
    GitIdentity identity() const { return {m_name, m_email}; }
    QString message() const { return m_message; }

    /// Fills the identity form, and opens it when a commit would lack a name or an address.
    void showIdentity(const GitIdentity &identity);
    /// Closes the form after its action has succeeded.
    void finish();
    void clearMessage();
    /// Leaves only the message of the commit.
    void reset();

signals:
    void shownChanged();
    void textChanged();

private:
    void show(Kind kind);

    Kind m_shown = Kind::none;
    QString m_branch;
    QString m_remoteName, m_address;
    QString m_name, m_email;
    QString m_message;
};
