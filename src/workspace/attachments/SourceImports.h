#pragma once

#include "base/Scope.h"
#include "engine/attachments/SourceDecoding.h"

#include <QObject>
#include <qqmlintegration.h>

#include <chrono>

struct Core;

/// Turns files and pasted pictures into attachments of the message. Each is a placeholder while it is being read, and
/// arrives in the draft that it was meant for, also when the user has gone to another chat meanwhile.
class SourceImports : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    explicit SourceImports(Core &core);

    /// Asks for files and adds them.
    Q_INVOKABLE void chooseSources();
    /// Adds as many as the message has room for. Other addresses than those of files are ignored: false when there is
    /// nothing else.
    Q_INVOKABLE bool addFiles(const QList<QUrl> &urls);
    Q_INVOKABLE void pasteImage(const QByteArray &bytes);

    /// Also stops reading it.
    Q_INVOKABLE void removeAttachment(QUuid id);

    /// For one attachment.
    std::chrono::milliseconds timeLimit = std::chrono::seconds(8);

private:
    using Decoder = std::function<Task<Source>(SourceDecoding::Preview preview)>;

    Task<> choose();
    bool beginImport(const QString &name, const Decoder &decoder, bool isOneOfSeveral = false);
    Task<> prepare(Source placeholder, Decoder decoder, bool isOneOfSeveral);
    void endImport(QUuid id, const std::optional<Source> &result);
    bool isInComposer(const QUuid &id) const;

    Core &m_core;
    /// The last one that was shown, until another attachment is read.
    QString m_failure;
    Scope m_work;
};
