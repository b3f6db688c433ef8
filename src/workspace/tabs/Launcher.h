#pragma once

#include "base/Scope.h"
#include "workspace/tabs/WebTab.h"

class ProblemListener;

/// What the field of a new tab finds: files of the project, or a web address. There is one, for the selected tab.
class Launcher : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString query READ query NOTIFY resultChanged)
    Q_PROPERTY(QString address READ address NOTIFY resultChanged)
    Q_PROPERTY(bool findsNothing READ findsNothing NOTIFY resultChanged)
    Q_PROPERTY(QStringList matches READ matches NOTIFY matchesChanged)
    Q_PROPERTY(int selection READ selection NOTIFY selectionChanged)

public:
    explicit Launcher(ProblemListener &listener) : m_work(listener) {}

    /// May be null.
    void setTab(WebTab *tab);
    /// The folder to search. Empty when there is none.
    void setRoot(const QString &root);

    /// What is typed, without the white space around it.
    QString query() const;
    /// The query as a web address. Empty when it is none, as a single word is.
    QString address() const;
    /// The search is over, and the query is neither a file nor an address.
    bool findsNothing() const;
    /// Absolute paths.
    QStringList matches() const { return m_matches; }
    Q_INVOKABLE QString labelOf(const QString &match) const;

    /// The index of the match that Return opens.
    int selection() const { return m_selection; }
    Q_INVOKABLE void moveSelection(int steps);

    /// Opens the selected match, else the address. Waits for a search that is still running.
    Q_INVOKABLE void submit();
    Q_INVOKABLE void openAddress();

signals:
    void resultChanged();
    void matchesChanged();
    void selectionChanged();

private:
    bool isShown() const { return m_tab && m_tab->kind() == TabPane::start; }
    bool wantsFiles() const;
    bool isSearching() const { return wantsFiles() && query() != m_resolvedQuery; }
    void startOver();
    void search();
    Task<> find(QString query);
    void selectForwardFile();

    QPointer<WebTab> m_tab;
    QString m_root;
    Q_OBJECT_BINDABLE_PROPERTY(Launcher, QStringList, m_matches, &Launcher::matchesChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(Launcher, int, m_selection, 0, &Launcher::selectionChanged)
    /// The query to which the matches belong.
    QString m_resolvedQuery;
    bool m_pendingReturn = false;
    Scope m_work;
};
