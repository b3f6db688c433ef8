#pragma once

#include "base/Scope.h"
#include "workspace/core/Draft.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>

class SideChatSession;
struct Core;

/// Writes what the user says behind the text of a draft. There is one microphone, so it serves one composer at a time.
///
/// It ends by itself when anybody else changes the draft, and when the words could land in a message that they were
/// not meant for. What it has written stays.
class Dictation : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(Draft *target READ target NOTIFY targetChanged)

public:
    Dictation(Core &core, SideChatSession &generalChat);

    /// The draft for which it is listening. Null while the microphone is closed.
    Draft *target() const { return m_target; }
    /// Stops when it is listening for this draft, and else begins to.
    Q_INVOKABLE void toggle(Draft *draft);
    Q_INVOKABLE void stop() { m_work.stop(); }

signals:
    void targetChanged();

private:
    Task<> dictate(Draft *draft);
    void stopWithContext(QObject &receiver);
    void stopWithDraft(QObject &receiver);
    bool isForGeneralChat() const;
    QString shownFailure() const;
    void showFailure(const QString &sentence);
    void write(const QString &base, const QString &words);

    Core &m_core;
    SideChatSession &m_generalChat;
    Q_OBJECT_BINDABLE_PROPERTY(Dictation, Draft *, m_target, &Dictation::targetChanged)
    bool m_isWriting = false;
    /// The last one of its own.
    QString m_failure;
    Scope m_work;
};
