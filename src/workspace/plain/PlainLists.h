#pragma once

#include <QObject>
#include <qqmlintegration.h>
#include <QVariantList>

class Approvals;
class Chats;
class CurrentProject;
class LibraryState;

/// The chats of the project on the screen, the lines of the current one and what waits for an answer, each as a list of
/// plain objects.
class PlainLists : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QVariantList chats READ chats NOTIFY changed)
    Q_PROPERTY(QVariantList lines READ lines NOTIFY changed)
    Q_PROPERTY(QVariantList approvals READ approvals NOTIFY approvalsChanged)

public:
    PlainLists(
        const LibraryState &library, const Approvals &approvals, const CurrentProject &project, const Chats &chats);

    QVariantList chats() const;
    QVariantList lines() const;
    QVariantList approvals() const;

signals:
    void changed();
    void approvalsChanged();

private:
    const LibraryState &m_library;
    const Approvals &m_approvals;
    const CurrentProject &m_project;
};
