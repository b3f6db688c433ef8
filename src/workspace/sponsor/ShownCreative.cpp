#include "workspace/sponsor/ShownCreative.h"

#include "base/Characters.h"

using namespace Qt::StringLiterals;

// More than the widest row can show. A view would lay out all of a longer text before it cuts it.
static QString forBannerRow(const QString &text)
{
    return Characters::first(300, text.simplified());
}

void ShownCreative::show(const std::optional<BannerCreative> &creative)
{
    const BannerCreative former = std::exchange(m_creative, creative.value_or(BannerCreative()));
    if (m_creative.imageURLs() != former.imageURLs()) {
        m_artwork = QByteArray();
        m_work.restart(u"artwork"_s, loadArtwork());
    }
    emit changed();
}

Task<> ShownCreative::loadArtwork()
{
    m_artwork = co_await BannerCreative::thumbnail(m_creative.imageURLs(), m_http);
}

QString ShownCreative::brandName() const
{
    return forBannerRow(m_creative.brandName);
}

QString ShownCreative::initial() const
{
    return Characters::first(1, brandName()).toUpper();
}

QString ShownCreative::adLine() const
{
    return forBannerRow(m_creative.adText.value_or(m_creative.title));
}
