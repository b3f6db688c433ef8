#pragma once

#include <QFont>
#include <qqmlintegration.h>
#include <QQuickPaintedItem>

/// One line of text that fades to nothing over the last pixels of its width. See FadingTitle.
class FadingText : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString text MEMBER m_text NOTIFY changed)
    Q_PROPERTY(QFont font MEMBER m_font NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)

public:
    FadingText();

    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    QString m_text;
    QFont m_font;
    QColor m_color;
};
