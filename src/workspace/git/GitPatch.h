#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/git/GitRepository.h"

#include <QObject>
#include <qqmlintegration.h>

/// The patch beside the list of the Git panel: that of a changed file, or of one file of a commit.
class GitPatch : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QStringList paths READ paths NOTIFY pathsChanged)
    Q_PROPERTY(int chosenIndex READ chosenIndex NOTIFY changed)
    Q_PROPERTY(QString path READ path NOTIFY changed)
    Q_PROPERTY(bool isReading READ isReading NOTIFY changed)
    Q_PROPERTY(QString text READ text NOTIFY changed)
    Q_PROPERTY(QString failure READ failure NOTIFY changed)

public:
    /// A commit, or without `revision` a file of the working tree. With neither there is nothing to read.
    struct Subject
    {
        QString revision = {};
        QByteArray path = {};
        bool staged = false;

        bool operator==(const Subject &) const = default;
    };

    explicit GitPatch(const GitRepository &repository) : m_repository(repository) {}

    /// While the repository is busy nothing is read, and afterwards everything anew.
    void show(const Subject &subject, bool isBusy);
    /// The file may have changed. Its former patch stays until then.
    void readAgain();

    /// What the commit has changed. Empty for a file of the working tree.
    QStringList paths() const;
    int chosenIndex() const { return m_chosen; }
    /// Shows the patch of another of paths().
    Q_INVOKABLE void choose(int index);

    /// The file whose patch is shown or being read.
    QString path() const;
    bool isReading() const { return !m_patch && m_failure.isEmpty(); }
    QString text() const { return m_patch.value_or(QString()); }
    QString failure() const { return m_failure; }

signals:
    void pathsChanged();
    void changed();

private:
    void hear(const Problem &problem) override;
    void clearPatch();
    Task<> readFile();
    Task<> readCommit();
    Task<> readChosen();

    const GitRepository &m_repository;
    Subject m_subject;
    bool m_isBusy = false;
    QByteArrayList m_paths;
    int m_chosen = 0;
    std::optional<QString> m_patch;
    QString m_failure;
    Scope m_work{*this};
};
