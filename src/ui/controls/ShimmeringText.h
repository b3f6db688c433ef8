#pragma once

#include <QFont>
#include <qqmlintegration.h>
#include <QQuickPaintedItem>

/// One line of text with a band of light that moves over its letters at each `update()`. See WorkingText.
class ShimmeringText : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title MEMBER m_title NOTIFY changed)
    Q_PROPERTY(QFont font MEMBER m_font NOTIFY changed)
    Q_PROPERTY(QColor dark MEMBER m_dark NOTIFY changed)
    Q_PROPERTY(QColor light MEMBER m_light NOTIFY changed)
    /// Without it the text is all light.
    Q_PROPERTY(bool shimmering MEMBER m_shimmering NOTIFY changed)

public:
    ShimmeringText();

    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    void elide();

    QString m_title;
    QFont m_font;
    QColor m_dark, m_light;
    bool m_shimmering = true;
    /// The title as it fits. Kept, because eliding costs more than painting.
    QString m_shown;
    qreal m_shownWidth = 0;
};
