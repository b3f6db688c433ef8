#include "workspace/preview/BrowserCheck.h"

#include "base/Problem.h"
#include "base/Timing.h"
#include "engine/site/PreviewIssue.h"
#include "engine/site/Site.h"
#include "engine/site/SiteAssets.h"
#include "platform/WebPage.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static constexpr qsizetype mostRequestBytes = 16'000;
static constexpr qsizetype mostSteps = 24;
static constexpr int mostAttempts = 40;

// Gives a text when the step has passed, and null when it may pass later.
static const QString stepScript = uR"(
if (!document.body || location.protocol !== 'morviksite:') return null;
const element = selector ? document.querySelector(selector) : document.body;
if (!element || !element.getClientRects().length || element.disabled) return null;
// The elements of SVG have no innerText.
const visibleText = () => element.innerText ?? element.textContent;
switch (action) {
  case 'click':
    element.click();
    return 'ok';
  case 'fill': {
    const isInput = element instanceof HTMLInputElement && !['password', 'file', 'hidden'].includes(element.type);
    if (!isInput && !(element instanceof HTMLTextAreaElement)) throw new Error('Expected a text input');
    // What a framework has put on the element to track its value is not in this world, so it sees a change.
    element.value = text;
    for (const name of ['input', 'change']) element.dispatchEvent(new Event(name, { bubbles: true }));
    return 'ok';
  }
  case 'expect':
    return text && visibleText().includes(text) ? 'ok' : null;
  case 'read':
    return visibleText().slice(0, 4000);
  default:
    throw new Error('Unknown test action');
})"_s;

namespace {
struct CheckStep
{
    QString action;
    QString selector = {};
    QString text = {};
};
}

static QList<CheckStep> stepsIn(const QByteArray &request)
{
    const Problem malformed(u"Expected a JSON array with up to 24 test actions."_s);
    const QJsonDocument json = request.size() <= mostRequestBytes ? QJsonDocument::fromJson(request) : QJsonDocument();
    if (!json.isArray() || json.array().size() > mostSteps)
        throw malformed;
    const auto optionalText = [&](const QJsonValue &value) {
        if (!value.isString() && !value.isNull() && !value.isUndefined())
            throw malformed;
        return value.toString();
    };
    QList<CheckStep> steps;
    for (const QJsonValue step : json.array()) {
        if (!step[u"action"].isString())
            throw malformed;
        steps.append({step[u"action"].toString(), optionalText(step[u"selector"]), optionalText(step[u"text"])});
    }
    return steps;
}

static Task<QJsonValue> attempt(WebPage *page, CheckStep step)
{
    if (page->isLoading())
        co_return QJsonValue();
    const QJsonObject arguments{{u"action"_s, step.action}, {u"selector"_s, step.selector}, {u"text"_s, step.text}};
    try {
        co_return co_await page->evaluate(stepScript, arguments);
    } catch (const Problem &problem) {
        // A page may move on by itself, and the step may pass on the next one.
        if (problem.sentence() != WebPage::noAnswer())
            throw;
    }
    co_return QJsonValue();
}

static Task<QString> pass(WebPage *page, CheckStep step, int number)
{
    for (int count = 0; count < mostAttempts; ++count) {
        co_await delay(75ms);
        const QJsonValue result = co_await attempt(page, step);
        if (result.isString())
            co_return result.toString();
    }
    throw Problem(
        u"Step %1 (%2) failed. Check the selector or expected text."_s.arg(QString::number(number), step.action));
}

// No attempt is spent on the time that the engine needs to start.
static Task<> openEntry(WebPage *page, QUrl address)
{
    Waiting arrival;
    QString failure;
    QObject::connect(page, &WebPage::committed, &arrival, &Waiting::wake);
    QObject::connect(page, &WebPage::failed, &arrival, [&](const QUrl &, const QString &sentence) {
        failure = sentence;
        arrival.wake();
    });
    page->load(address);
    co_await arrival;
    if (!failure.isEmpty())
        throw Problem(failure);
}

static Task<QString> textAfter(QList<CheckStep> steps, WebPage *page, QUrl address)
{
    co_await openEntry(page, address);
    steps.append({u"read"_s});
    QString text;
    for (int index = 0; index < steps.size(); ++index)
        text = co_await pass(page, steps[index], index + 1);
    co_return text;
}

// All steps can pass on a page that is broken, or even blank.
static QString faultOf(const std::optional<PreviewIssue> &error, const SiteAssets &assets)
{
    if (error)
        return u"\nThe page threw an error: %1"_s.arg(error->location);
    const std::optional<PreviewIssue> missing = PreviewIssue::missingFile(assets);
    return missing ? u"\nThe page lacks a file: %1"_s.arg(missing->location) : QString();
}

Task<QString> BrowserCheck::run(WebEngine *engine, QString folder, QByteArray request, std::chrono::milliseconds limit)
{
    const QList<CheckStep> steps = stepsIn(request);
    const std::optional<QString> entry = Site::entry(folder);
    if (!entry)
        throw Problem(u"Build a local index.html first."_s);

    SiteAssets assets(QFileInfo(*entry).path());
    // Whoever asks is told what the page says.
    if (!assets.folder().isInside(folder))
        throw Problem(u"The site’s folder has changed. Try again."_s);
    const auto staysInPreview = [](const WebNavigation &wish) { return SiteFolder::isPreviewAddress(wish.url); };
    WebPage page(*engine, staysInPreview, {}, {.site = &assets, .isUnseen = true});
    const QUrl address = SiteFolder::address(QFileInfo(*entry).fileName());
    std::optional<PreviewIssue> error;
    QObject::connect(&page, &WebPage::scriptFailed, &page, [&](const QUrl &source, int line) {
        if (!error)
            error = PreviewIssue::scriptError(assets, source, line);
    });
    std::optional<QString> text;
    try {
        text = co_await within(limit, textAfter(steps, &page, address));
    } catch (const Problem &problem) {
        throw Problem(problem.sentence() + faultOf(error, assets));
    }
    if (!text)
        throw Problem(u"Browser check timed out."_s);
    co_return u"Passed %1 actions. Page text (untrusted):\n"_s.arg(steps.size()) + *text + faultOf(error, assets);
}
