#pragma once

#include "engine/attachments/Source.h"

#include <QJsonValue>
#include <QRectF>

/// The element of a previewed page that the user points at.
struct PickedElement
{
    QString tag;
    /// In fractions of the viewport.
    QRectF rect;
    /// Only after a click, and only if it matches this element alone. Otherwise empty.
    QString selector;
    /// The tag, or the nearest thing that the page has several of, with its number: "li 3".
    QString label;
    /// Empty for a form field or hidden content, and for what holds or lies in any.
    QString text;

    /// For WebPage::evaluate(), with the arguments `x` and `y` in fractions of the viewport, and `click`.
    static QString script();
    /// Reads what the script has given.
    static std::optional<PickedElement> from(const QJsonValue &answer);

    /// The page's path is relative to the project.
    Source attachment(const QString &pagePath) const;
};
