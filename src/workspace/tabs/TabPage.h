#pragma once

#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>

struct Core;

/// The web page of a tab, and its address.
class TabPage : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString title READ title NOTIFY titleChanged)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY loadingChanged)

public:
    TabPage(Core &, const QString &) {}

    QString title() const { return QStringLiteral("New tab"); }
    QString address() const { return {}; }
    bool isLoading() const { return false; }
    /// It has no address, and none was typed or submitted.
    bool isBlank() const { return true; }

    bool canGoBack() const { return false; }
    bool canGoForward() const { return false; }
    void travel(bool) {}
    void go(const QString &) { emit aboutToLoad(); }
    void reloadPage() {}
    void stop() {}

signals:
    void titleChanged();
    void addressChanged();
    void loadingChanged();
    void historyChanged();
    void aboutToLoad();
    /// An address is to open in another tab.
    void popup(const QUrl &url);
};
