#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/changes/GitChanges.h"
#include "workspace/git/FileKind.h"

/// The text that shows the change of the selected file.
class ShownChange : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString path READ path NOTIFY changed)
    Q_PROPERTY(FileKind::Value kind READ kind NOTIFY changed)
    /// Empty while the file is read for the first time, and after a failure.
    Q_PROPERTY(QString text READ text NOTIFY changed)
    Q_PROPERTY(bool hasText READ hasText NOTIFY changed)
    Q_PROPERTY(QString failure READ failure NOTIFY changed)
    /// The file itself. Empty unless it may be opened.
    Q_PROPERTY(QString source READ source NOTIFY changed)
    Q_PROPERTY(bool canOpen READ canOpen NOTIFY changed)

public:
    /// The text of the same file stays until the new one is there.
    void read(const Change &change, const QString &root);
    void clear();

    QString path() const { return m_shown.path; }
    FileKind::Value kind() const { return m_shown.kind; }
    QString text() const { return m_shown.text; }
    bool hasText() const { return !m_shown.text.isEmpty(); }
    QString failure() const { return m_shown.failure; }
    QString source() const { return m_shown.source; }
    bool canOpen() const { return !m_shown.source.isEmpty(); }

signals:
    void changed();

private:
    struct Shown
    {
        QString path = {};
        FileKind::Value kind = FileKind::Tracked;
        QString text = {};
        QString source = {};
        QString failure = {};

        bool operator==(const Shown &) const = default;
    };

    void hear(const Problem &problem) override { show({.path = path(), .failure = problem.sentence()}); }
    Task<> load(Change change, QString root);
    void show(const Shown &shown);

    Shown m_shown;
    Scope m_work{*this};
};
