#pragma once

#include "base/Scope.h"
#include "engine/sponsor/BannerCreative.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>

class Http;

/// The creative of the banner, as its row shows it.
class ShownCreative : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool isThere READ isThere NOTIFY changed)
    Q_PROPERTY(QString brandName READ brandName NOTIFY changed)
    /// Stands in for the picture. Empty without a brand.
    Q_PROPERTY(QString initial READ initial NOTIFY changed)
    Q_PROPERTY(QString adLine READ adLine NOTIFY changed)
    /// A PNG. Empty until it has come, and when there is none.
    Q_PROPERTY(QByteArray artwork READ artwork NOTIFY artworkChanged)

public:
    ShownCreative(Http &http, ProblemListener &listener) : m_http(http), m_work(listener) {}

    void show(const std::optional<BannerCreative> &creative);

    bool isThere() const { return m_creative.isValid(); }
    /// Blank while none is there.
    const BannerCreative &content() const { return m_creative; }
    QString brandName() const;
    QString initial() const;
    QString adLine() const;
    QByteArray artwork() const { return m_artwork; }

signals:
    void changed();
    void artworkChanged();

private:
    Task<> loadArtwork();

    Http &m_http;
    BannerCreative m_creative;
    Q_OBJECT_BINDABLE_PROPERTY(ShownCreative, QByteArray, m_artwork, &ShownCreative::artworkChanged)
    Scope m_work;
};
