#pragma once

#include "workspace/core/DraftID.h"

#include <QHash>
#include <QObject>
#include <qqmlintegration.h>

/// The text of a message while it is written, and what is selected in it. An editor shows it.
class Draft : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString text READ text NOTIFY textChanged)

public:
    QString text() const { return m_text; }
    /// The ends of the selection in UTF-16 units. They are equal when nothing is selected.
    Q_INVOKABLE int anchor() const { return m_selection.anchor; }
    Q_INVOKABLE int caret() const { return m_selection.caret; }

    /// What the user has done in the editor.
    Q_INVOKABLE void edit(const QString &text);
    Q_INVOKABLE void select(int anchor, int caret) { m_selection = {anchor, caret}; }

    /// Another text for the same chat, with the caret at its end. An equal text changes nothing.
    void replace(const QString &text);
    /// Remembers the selection for `restore()`.
    void keepSelection(const DraftID &context);
    /// The text of another chat, with the selection that was kept for it if that still fits.
    void restore(const DraftID &context, const QString &text);

signals:
    void textChanged();
    /// The text has not come from the editor, which must show it and forget what it could undo.
    void replaced();

private:
    struct Selection
    {
        int anchor = 0;
        int caret = 0;
    };

    void show(const QString &text, std::optional<Selection> selection);

    QString m_text;
    Selection m_selection;
    QHash<DraftID, Selection> m_draftSelections;
};
