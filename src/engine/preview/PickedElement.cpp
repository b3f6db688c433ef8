#include "engine/preview/PickedElement.h"

#include "base/Characters.h"

#include <QJsonArray>

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr qsizetype mostCharactersInName = 48;

QString PickedElement::script()
{
    return uR"(
const under = document.elementFromPoint(x * innerWidth, y * innerHeight);
if (!under) return null;
const element = under.closest('button, a, [role="button"]') ?? under.closest('svg') ?? under;
const box = element.getBoundingClientRect();
const found = {
  tag: element.localName.slice(0, 48),
  rect: [box.left / innerWidth, box.top / innerHeight, box.width / innerWidth, box.height / innerHeight],
};
if (!click) return found;

let label;
const fullSteps = [], compactSteps = [];
for (let node = element; node; node = node.parentElement) {
  // Not `children`, which in a form is the field of that name.
  const namesakes = [...node.parentNode.childNodes].filter((sibling) => sibling.localName === node.localName);
  const index = namesakes.indexOf(node) + 1, isRepeated = namesakes.length > 1;
  if (isRepeated) label ??= `${node === element ? found.tag : node.localName.slice(0, 32)} ${index}`;
  const name = CSS.escape(node.localName), step = `${name}:nth-of-type(${index})`;
  fullSteps.unshift(step);
  compactSteps.unshift(isRepeated || node === element ? step : name);
}
const selector = [fullSteps.join(' > '), compactSteps.join('>')].find((steps) => steps.length <= 1200);
const matches = selector ? document.querySelectorAll(selector) : [];
if (matches.length !== 1 || matches[0] !== element) return found;

const secret = 'input, textarea, select, [contenteditable], [hidden], [aria-hidden="true"]';
const isWithheld = element.matches('html, body') || element.closest(secret) || element.querySelector(secret);
const text = isWithheld ? '' : (element.innerText ?? '').trim().replace(/\s+/g, ' ').slice(0, 320);
return { ...found, selector, label: label ?? found.tag, text };)"_s;
}

std::optional<PickedElement> PickedElement::from(const QJsonValue &answer)
{
    // JSON has null for a number that is not finite.
    const QJsonArray box = answer[u"rect"].toArray();
    const auto isNumber = [](const QJsonValue &value) { return value.isDouble(); };
    if (!answer[u"tag"].isString() || box.size() != 4 || !std::all_of(box.begin(), box.end(), isNumber))
        return std::nullopt;
    const QRectF rect(box[0].toDouble(), box[1].toDouble(), box[2].toDouble(), box[3].toDouble());
    return PickedElement{answer[u"tag"].toString(), rect, answer[u"selector"].toString(), answer[u"label"].toString(),
        answer[u"text"].toString()};
}

static QString capitalized(const QString &words)
{
    QString text = words.toLower();
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (i == 0 || !text[i - 1].isLetterOrNumber())
            text[i] = text[i].toUpper();
    }
    return text;
}

Source PickedElement::attachment(const QString &pagePath) const
{
    const QString detail = text.isEmpty() ? pagePath.section(u'/', -1) : Characters::first(mostCharactersInName, text);
    QStringList lines{u"Page: "_s + pagePath, u"Element: "_s + selector};
    if (!text.isEmpty())
        lines.append(u"Visible text: "_s + text);
    return {.name = capitalized(label) + u" · "_s + detail,
        .text = lines.join(u'\n'),
        .element = Source::Element{pagePath, selector}};
}
