#pragma once

#include "base/CodeSource.h"
#include "base/Scope.h"

#include <QList>
#include <QObject>
#include <qqmlintegration.h>

/// Finds plain text, in any case, in what a code view shows. Positions are in UTF-16 units.
class TextFinder : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool hasHits READ hasHits NOTIFY changed)
    Q_PROPERTY(QString status READ status NOTIFY changed)

public:
    TextFinder(const CodeSource &source, ProblemListener &listener);

    bool hasHits() const { return !m_hits.isEmpty(); }
    /// "3 of 17" while a hit is selected, else "17 matches". Empty without a query.
    QString status() const;

    /// Goes to the first hit that begins at the position or later. An empty query ends the search.
    Q_INVOKABLE void find(const QString &query, int position);
    // From a position to the nearest hit that begins on that side of it, round the ends.
    Q_INVOKABLE void next(int position);
    Q_INVOKABLE void previous(int position);
    /// The view has selected this.
    Q_INVOKABLE void noteSelection(int start, int end);

signals:
    void changed();
    void found(int start, int end);

private:
    Task<> search(int position);
    Task<> countAgain();
    qsizetype hitsBefore(int position) const;
    void goTo(qsizetype index);

    const CodeSource &m_source;
    QString m_query;
    /// Where they begin. While `m_isCounting` they are those of the former query or text.
    QList<int> m_hits;
    bool m_isCounting = false;
    CodeSource::Span m_selection;
    Scope m_work;
};
