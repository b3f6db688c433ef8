#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "workspace/changes/Changes.h"

#include <QQmlParserStatus>

/// What has changed in the project, kept up to date for the view that has made it.
///
/// One inspection runs at a time. A refresh lets it finish and then starts one more, so the list moves during a long
/// run of edits. Another folder or base ends it.
class LiveSummary : public QObject, public QQmlParserStatus, private ProblemListener
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ANONYMOUS
    Q_PROPERTY(Changes *changes MEMBER m_changes REQUIRED)
    /// Set it to false while the view is hidden: then no git runs.
    Q_PROPERTY(bool active MEMBER m_isActive NOTIFY activeChanged)

    /// False until the first summary of a folder is there.
    Q_PROPERTY(bool isLoaded READ isLoaded NOTIFY summaryChanged)
    Q_PROPERTY(bool inWorkTree READ inWorkTree NOTIFY summaryChanged)
    /// Empty for a detached head too.
    Q_PROPERTY(QString branch READ branch NOTIFY summaryChanged)
    Q_PROPERTY(int fileCount READ fileCount NOTIFY summaryChanged)
    Q_PROPERTY(double plus READ plus NOTIFY summaryChanged)
    Q_PROPERTY(double minus READ minus NOTIFY summaryChanged)
    Q_PROPERTY(bool limited READ limited NOTIFY summaryChanged)
    Q_PROPERTY(QString failure READ failure NOTIFY summaryChanged)

public:
    /// The empty one until isLoaded().
    const FileSummary &summary() const { return m_summary; }
    /// The folder that it is about.
    QString root() const { return m_root; }

    bool isLoaded() const { return m_isLoaded; }
    bool inWorkTree() const { return m_summary.branch.has_value(); }
    QString branch() const { return m_summary.branch.value_or(QString()); }
    int fileCount() const { return int(m_summary.files.size()); }
    double plus() const { return double(m_summary.plus()); }
    double minus() const { return double(m_summary.minus()); }
    bool limited() const { return m_summary.limited; }
    QString failure() const { return m_summary.failure; }

signals:
    void activeChanged();
    /// Not for a reload that finds the same.
    void summaryChanged();
    /// After every inspection.
    void reloaded();

protected:
    /// See GitChanges::Inspection::review.
    explicit LiveSummary(bool isForReview) : m_isForReview(isForReview) {}

    void componentComplete() override;
    virtual std::optional<QString> base() const { return {}; }
    /// Called when summary() has changed, before anybody hears of it.
    virtual void adoptSummary() = 0;
    void reload();
    /// "1 file", "12 files".
    QString fileCountText() const;

private:
    void classBegin() override {}
    void hear(const Problem &problem) override { show(FileSummary{.failure = problem.sentence()}); }
    Task<> load(bool waitsFirst);
    void show(const std::optional<FileSummary> &summary);

    const bool m_isForReview;
    Changes *m_changes = nullptr;
    bool m_isActive = true;

    FileSummary m_summary;
    bool m_isLoaded = false;

    // What was asked for last.
    QString m_root;
    std::optional<QString> m_base;
    bool m_isInspecting = false;
    bool m_isOutdated = false;
    bool m_wasSlow = false;
    Scope m_work{*this};
};
