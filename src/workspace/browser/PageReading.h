#pragma once

#include "base/Scope.h"

#include <QObject>
#include <QPointer>
#include <qqmlintegration.h>

class RightPane;
class WebTab;
struct Core;

/// Attaches what a page says to the message that is being written.
class PageReading : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_MOC_INCLUDE("workspace/tabs/WebTab.h")

public:
    PageReading(Core &core, RightPane &pane);

    /// What is selected on the page, else its text. Nothing when the user or the page has moved on before it answers.
    Q_INVOKABLE void attachText(WebTab *tab);

private:
    Task<> read(QPointer<WebTab> tab);

    Core &m_core;
    RightPane &m_pane;
    Scope m_work;
};
