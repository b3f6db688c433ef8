#pragma once

#include <QPointer>
#include <qqmlintegration.h>
#include <QQuickItem>

/// The sheets, alerts, menus and popovers that are open, in the order of opening. `FloatingPanel` keeps it up to date.
///
/// Qt does not give the keyboard focus back when a popup closes, so this does.
class Popups : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(int count READ count NOTIFY changed)
    /// Null when nothing is open.
    Q_PROPERTY(QObject *top READ top NOTIFY changed)
    /// A sheet or an alert is open, not only menus and popovers.
    Q_PROPERTY(bool sheetOpen READ isSheetOpen NOTIFY changed)

public:
    enum Kind { Panel, Menu, Sheet };
    Q_ENUM(Kind)

    int count() const { return int(m_open.size()); }
    QObject *top() const { return m_open.isEmpty() ? nullptr : m_open.last().popup; }
    bool isSheetOpen() const;

    /// Before the popup takes the focus. `content` is its contentItem, `opener` any item of the window.
    Q_INVOKABLE void enter(QObject *popup, Popups::Kind kind, QQuickItem *content, QQuickItem *opener);
    /// After it has closed. One that is destroyed while open leaves by itself.
    Q_INVOKABLE void leave(QObject *popup);

    /// Emits `triggered` of a menu's row, then closes the menus that were open. The row's action may destroy the row.
    Q_INVOKABLE void choose(QObject *row);

    /// The item with the focus is a field that the user writes in, from which nothing takes the keyboard unasked.
    Q_INVOKABLE static bool isWriting(QQuickItem *focused);

signals:
    void changed();

private:
    struct Focus
    {
        QPointer<QQuickItem> item;
        Qt::FocusReason reason = Qt::PopupFocusReason;
    };
    struct Entry
    {
        QObject *popup;
        Kind kind;
        QPointer<QQuickItem> frame;
        QPointer<QQuickWindow> window;
        Focus former;
        /// The popup in which `former` lies, if any.
        QObject *formerPopup;
    };

    void giveBackFocus(const Entry &closed) const;

    QList<Entry> m_open;
};
