#pragma once

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QSet>

#include <optional>

/// How the user has arranged the review of changes in one tab. It outlasts reloads and visits to files.
class TabReview : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString selection READ selection WRITE setSelection NOTIFY selectionChanged)
    Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY queryChanged)
    Q_PROPERTY(bool wrap READ wrap WRITE setWrap NOTIFY layoutChanged)

public:
    /// The row from which a file was opened last.
    struct Focus
    {
        QString path;
        /// A hash of the file's patch. The row means nothing in another patch.
        size_t patch = 0;
        int row = 0;
    };

    /// The path of the changed file that is shown.
    QString selection() const { return m_selection; }
    void setSelection(const QString &path) { m_selection = path; }

    /// Filters the changed files.
    QString query() const { return m_query; }
    void setQuery(const QString &text) { m_query = text; }

    /// The folders that are folded in the tree.
    QSet<QString> collapsed() const { return m_collapsed; }
    void setCollapsed(const QSet<QString> &folders) { m_collapsed = folders; }

    /// What the changes are compared with: std::nullopt until one is chosen, empty for the working tree.
    std::optional<QString> base() const { return m_base; }
    void setBase(const std::optional<QString> &base) { m_base = base; }

    /// std::nullopt leaves it to the view.
    std::optional<bool> treeVisible() const { return m_treeVisible; }
    void setTreeVisible(std::optional<bool> isVisible) { m_treeVisible = isVisible; }

    bool compactTree() const { return m_compactTree; }
    void setCompactTree(bool isCompact) { m_compactTree = isCompact; }

    bool wrap() const { return m_wrap; }
    void setWrap(bool wraps) { m_wrap = wraps; }

    std::optional<Focus> focus() const { return m_focus; }
    void setFocus(const std::optional<Focus> &focus) { m_focus = focus; }

    /// Selects a file of the working tree, and drops a filter that would hide it.
    void reveal(const QString &path)
    {
        setBase(QString());
        setCompactTree(false);
        if (!path.contains(query(), Qt::CaseInsensitive))
            setQuery({});
        setSelection(path);
    }

signals:
    void selectionChanged();
    void queryChanged();
    void collapsedChanged();
    void baseChanged();
    void layoutChanged();

private:
    Q_OBJECT_BINDABLE_PROPERTY(TabReview, QString, m_selection, &TabReview::selectionChanged)
    Q_OBJECT_BINDABLE_PROPERTY(TabReview, QString, m_query, &TabReview::queryChanged)
    Q_OBJECT_BINDABLE_PROPERTY(TabReview, QSet<QString>, m_collapsed, &TabReview::collapsedChanged)
    Q_OBJECT_BINDABLE_PROPERTY(TabReview, std::optional<QString>, m_base, &TabReview::baseChanged)
    Q_OBJECT_BINDABLE_PROPERTY(TabReview, std::optional<bool>, m_treeVisible, &TabReview::layoutChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(TabReview, bool, m_compactTree, false, &TabReview::layoutChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(TabReview, bool, m_wrap, true, &TabReview::layoutChanged)
    std::optional<Focus> m_focus;
};
