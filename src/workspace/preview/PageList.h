#pragma once

#include "base/Problem.h"
#include "base/Scope.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QStringList>

#include <optional>

/// The pages of a site that match a query. A view makes one each time it shows them.
class PageList : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString entry READ entry WRITE setEntry NOTIFY changed)
    Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY changed)
    Q_PROPERTY(bool isFinding READ isFinding NOTIFY changed)
    Q_PROPERTY(QStringList matching READ matching NOTIFY changed)

public:
    /// The file that the site begins with. Setting it starts the search.
    QString entry() const { return m_entry; }
    void setEntry(const QString &file);
    QString query() const { return m_query; }
    void setQuery(const QString &text);

    bool isFinding() const { return !m_paths; }
    /// Relative to the folder of the entry, which comes first.
    QStringList matching() const;
    Q_INVOKABLE bool isEntry(const QString &path) const { return path == m_entry.section(u'/', -1); }

    /// Chooses the first match, as soon as the pages are found and unless the query has changed by then.
    Q_INVOKABLE void submit();

signals:
    void changed();
    void chosen(const QString &path);

private:
    /// What can't be read is not listed.
    void hear(const Problem &) override {}
    Task<> find();

    QString m_entry;
    QString m_query;
    std::optional<QStringList> m_paths;
    std::optional<QString> m_submitted;
    Scope m_work{*this};
};
