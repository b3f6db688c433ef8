#pragma once

#include "engine/attachments/Source.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QVariant>

class SourceImports;
struct Core;

/// The sheet that shows sources one at a time, as the model gets them. It keeps them as they were when it opened.
class SourceReview : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY isOpenChanged)
    /// A ShownSource. After the sheet has closed, still its last one.
    Q_PROPERTY(QVariant shown READ shown NOTIFY changed)
    Q_PROPERTY(int index READ index NOTIFY changed)
    Q_PROPERTY(int count READ count NOTIFY changed)
    /// They are the attachments of the message that is being written, and can be removed.
    Q_PROPERTY(bool isOfDraft READ isOfDraft NOTIFY changed)

public:
    SourceReview(Core &core, SourceImports &imports) : m_core(core), m_imports(imports) {}

    /// Begins at `first`, or shows it alone when it is not among them.
    void open(const Source &first, const QList<Source> &among, bool isOfDraft = false);
    Q_INVOKABLE void close();

    bool isOpen() const { return m_isOpen; }
    QVariant shown() const;
    int index() const { return m_index; }
    int count() const { return int(m_items.size()); }
    bool isOfDraft() const { return m_isOfDraft; }

    /// Not beyond the ends.
    Q_INVOKABLE void step(int distance);
    /// Closes the sheet and takes the source out of the draft.
    Q_INVOKABLE void removeShown();

signals:
    void isOpenChanged();
    void changed();

private:
    Core &m_core;
    SourceImports &m_imports;
    QList<Source> m_items;
    int m_index = 0;
    bool m_isOfDraft = false;
    bool m_isOpen = false;
};
