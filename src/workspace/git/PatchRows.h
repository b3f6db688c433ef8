#pragma once

#include "base/CodeSource.h"
#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/changes/ReviewPatch.h"
#include "workspace/git/FileKind.h"

#include <QQmlParserStatus>
#include <QSet>
#include <QVariantMap>

/// The change of one file as rows for a code view, with folds that open to the lines of the file as it is now.
///
/// A new text closes the folds and leaves the view where it is. A new path begins at the top.
class PatchRows : public CodeSource, public QQmlParserStatus, private ProblemListener
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QString patch MEMBER m_patch NOTIFY patchChanged)
    Q_PROPERTY(FileKind::Value kind MEMBER m_kind NOTIFY patchChanged)
    /// Relative to the project.
    Q_PROPERTY(QString path MEMBER m_path NOTIFY pathChanged)
    /// The project's folder with `path` appended. Without it no fold opens.
    Q_PROPERTY(QString source MEMBER m_source NOTIFY sourceChanged)
    /// The numbers of lines that the file still has are buttons.
    Q_PROPERTY(bool opensLines MEMBER m_opensLines NOTIFY lookChanged)
    /// The id of a ReviewPatch::Row, or -1.
    Q_PROPERTY(int returnRow MEMBER m_returnRow NOTIFY markChanged)
    /// Where `returnRow` stands among the rows, or -1.
    Q_PROPERTY(int markedRow READ markedRow NOTIFY markChanged)
    /// The `title`, `isOpen` and `canOpen` of each fold, by its row.
    Q_PROPERTY(QVariantMap folds READ folds NOTIFY foldsChanged)

public:
    RowLook look(int row) const override;
    /// Each line is coloured by itself.
    QList<Run> runs(int row, Span part) const override;
    bool isButton(int row) const override { return m_shown[row].hidden.has_value(); }

    int markedRow() const;
    QVariantMap folds() const;

    /// Opens or closes a fold. For another row it emits `lineOpened`.
    Q_INVOKABLE void press(int row);

signals:
    void patchChanged();
    void pathChanged();
    void sourceChanged();
    void markChanged();
    void foldsChanged();
    /// A line of an open fold has the fold's id.
    void lineOpened(int id, double number, const QString &code);

private:
    using Rows = QList<ReviewPatch::Row>;

    void classBegin() override {}
    void componentComplete() override;
    // A file that can't be read only leaves the folds closed.
    void hear(const Problem &) override {}

    void readPatch();
    void readSource();
    Task<> fillFolds(QString folder, QString file);
    bool canOpen(const ReviewPatch::Row &fold) const;
    Rows unfolded() const;
    void show(const Rows &rows);

    QString m_patch, m_path, m_source;
    FileKind::Value m_kind = FileKind::Tracked;
    bool m_opensLines = false;
    int m_returnRow = -1;

    /// They point into the patch.
    Rows m_rows;
    /// The lines of the file.
    QStringList m_context;
    /// The ids of the open folds.
    QSet<int> m_expanded;

    /// With the lines of the open folds. They point into text().
    Rows m_shown;
    Scope m_work{*this};
};
