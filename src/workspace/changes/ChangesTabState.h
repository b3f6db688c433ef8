#pragma once

#include "workspace/changes/LiveSummary.h"
#include "workspace/changes/ShownChange.h"
#include "workspace/tabs/WebTab.h"

/// The changes as a tab reviews them: against a base, filtered, and one file at a time.
///
/// It ends with its view. What the user has chosen is kept in the tab's TabReview.
class ChangesTabState : public LiveSummary
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(WebTab *tab MEMBER m_tab NOTIFY tabChanged REQUIRED)
    /// There is room for the tree or the file, and not for both.
    Q_PROPERTY(bool narrow MEMBER m_isNarrow NOTIFY treeChanged)
    Q_PROPERTY(bool showsTree READ showsTree NOTIFY treeChanged)

    Q_PROPERTY(bool isLarge READ isLarge NOTIFY summaryChanged)
    /// What stands in the place of the totals. Empty when they say more.
    Q_PROPERTY(QString status READ status NOTIFY summaryChanged)
    Q_PROPERTY(QString comparisonTitle READ comparisonTitle NOTIFY summaryChanged)
    /// The short names of what the changes can be compared against.
    Q_PROPERTY(QStringList refNames READ refNames NOTIFY summaryChanged)
    Q_PROPERTY(bool hasRefs READ hasRefs NOTIFY summaryChanged)
    /// The index in `refNames` of what they are compared against, or -1 for the working tree.
    Q_PROPERTY(int comparisonIndex READ comparisonIndex NOTIFY summaryChanged)
    Q_PROPERTY(QString comparisonName READ comparisonName NOTIFY summaryChanged)

    /// The paths of the files that pass the filter, each on one line.
    Q_PROPERTY(QStringList matchNames READ matchNames NOTIFY matchesChanged)
    Q_PROPERTY(int matchCount READ matchCount NOTIFY matchesChanged)
    /// The index of the selected file among them, or -1.
    Q_PROPERTY(int matchIndex READ matchIndex NOTIFY selectionChanged)
    /// The selected file as a ChangeRow whose name is its whole path. Undefined when no file has that path.
    Q_PROPERTY(QVariant selected READ selected NOTIFY selectionChanged)
    Q_PROPERTY(ShownChange *diff READ diff CONSTANT)

public:
    ChangesTabState() : LiveSummary(true) {}

    TabReview &review() const { return *m_tab->review(); }

    bool isNarrow() const { return m_isNarrow; }
    bool showsTree() const;
    Q_INVOKABLE void toggleTree();

    bool isLarge() const { return summary().isLarge(); }
    QString status() const;
    QString comparisonTitle() const;
    QStringList refNames() const { return m_refNames; }
    bool hasRefs() const { return !summary().refs.isEmpty(); }
    int comparisonIndex() const { return int(summary().refs.indexOf(summary().comparison)); }
    QString comparisonName() const;
    /// Takes an index in `refNames`, or -1 for the working tree.
    Q_INVOKABLE void compareAgainst(int index) { review().setBase(summary().refs.value(index)); }
    Q_INVOKABLE QString changedPaths() const;

    /// They point into summary().
    const QList<const Change *> &matches() const { return m_matches; }
    QStringList matchNames() const { return m_matchNames; }
    int matchCount() const { return int(m_matches.size()); }
    int matchIndex() const;
    /// An index that names no match is ignored.
    Q_INVOKABLE void selectMatch(int index);
    QVariant selected() const;
    ShownChange *diff() { return &m_diff; }

    /// Shows the selected file in this tab, which ends this object.
    Q_INVOKABLE void openFile();
    /// The same at one of its lines. Back returns to the row.
    Q_INVOKABLE void openLine(int row, int number, const QString &code);
    /// The row from which the shown file was opened last, if that was in this very text. Else -1.
    Q_INVOKABLE int returnRow(const QString &text) const;

signals:
    void tabChanged();
    void treeChanged();
    void matchesChanged();
    void selectionChanged();

private:
    void componentComplete() override;
    std::optional<QString> base() const override { return review().base(); }
    const Change *selectedChange() const;
    void adoptSummary() override;
    void filter();
    void mendSelection();
    void readSelection();

    WebTab *m_tab = nullptr;
    bool m_isNarrow = false;
    QList<const Change *> m_matches;
    /// Kept, because a view reads the whole property again for each element.
    QStringList m_refNames, m_matchNames;
    /// What the shown text was compared against.
    QString m_comparison;
    ShownChange m_diff;
};
