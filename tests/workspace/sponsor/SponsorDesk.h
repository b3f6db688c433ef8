#pragma once

#include "tests/TestBrowser.h"
#include "tests/workspace/tabs/PaneDesk.h"
#include "workspace/sponsor/Sponsors.h"

#include <QJsonArray>
#include <QJsonDocument>

/// Somebody before the window, whose seconds pass when the test says so.
class FakeAudience final : public Audience
{
public:
    bool sees = true;
    bool attends = true;

    bool canSee() const override { return sees; }
    bool isAttentive() const override { return attends; }
    Task<> nextSecond() override
    {
        Waiting second;
        m_second = &second;
        co_await second;
    }

    /// Lets the banner do all that it does in this time, with answers that come at once. No real time is waited for.
    void pass(int seconds)
    {
        settle();
        for (int passed = 0; passed < seconds && m_second; ++passed) {
            m_second->wake();
            settle();
        }
    }
    bool isWaitedFor() const { return m_second; }

private:
    static void settle()
    {
        for (int round = 0; round < 10; ++round) {
            QCoreApplication::processEvents();
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
    }

    QPointer<Waiting> m_second;
};

/// Plays turns in the chat on the screen, without an agent.
struct PlayedTurns
{
    Workspace &workspace;

    void begin(const QString &message, const QString &reply = {}, ChatModel model = ChatModel::privateAI)
    {
        Core &core = workspace.core();
        const QUuid chat = core.library.content().current;
        core.library.changeChat(chat)->lines << Line{.user = true, .text = message} << Line();
        emit workspace.sending()->launch().launched(chat, model);
        core.turn.begin(chat, TurnLaunch::connecting);
        core.turn.changeReply()->text = reply;
        core.turn.setStatus("Working");
    }
    void finish() { workspace.core().ending.finish(); }
};

/// A workspace with an account, whose backend has a banner and whose worker has a summary.
class SponsorDesk : public PaneDesk
{
public:
    static constexpr auto sitePath = "/api/talvoro/v1/monetize/append";

    TestBrowser browser;
    FakeAudience audience;
    PlayedTurns turns{workspace};
    WorkingBannerState &banner = *workspace.sponsors()->banner();
    ReplyAd &replyAd = *workspace.sponsors()->reply();

    SponsorDesk()
    {
        library.change().account = Account{.working_banner = true, .token = "token-of-owls", .plan = "free"};
        services.http.answers = {{"/ads/delivery", {200, {}, {}}}};
        offer({{"brandName", "Owl"}, {"impUrl", "https://ads.invalid/seen"}});
        install("workers/ad-summary.mjs", "console.log(JSON.stringify({question: 'Q', answer: 'A'}))");
        browser.thenRuns("echo \"$1\" >>" + project.path("opened").toUtf8());
    }

    /// The answer to each request for a banner.
    void answerWith(const HttpReply &reply)
    {
        services.http.answers["/mac/banner"] = services.http.answers["/ad"] = reply;
    }
    void offer(QJsonObject creative)
    {
        creative["clickUrl"] = "https://ads.invalid/click";
        answerWith({200, {{"x-morvik-inventory", "live"}}, QJsonDocument(creative).toJson()});
    }
    void offerFallback()
    {
        answerWith({200, {{"x-morvik-inventory", "live"}, {"x-morvik-fallback", "mac-chat-working"}}, "[]"});
    }

    QString status() { return workspace.sponsors()->state()->adStatus(); }
    /// All that the browser was given, one address a line.
    QByteArray opened() const { return project.read("opened"); }
    QList<HttpRequest> requestsFor(const QString &path) const
    {
        QList<HttpRequest> found = services.http.requests;
        found.removeIf([&path](const HttpRequest &request) { return request.url.path() != path; });
        return found;
    }
    /// Each as "banner gravity,talvoro talvoro": the surface, who was asked, and who has filled it or "-".
    QStringList reports() const
    {
        QStringList texts;
        for (const HttpRequest &request : requestsFor("/ads/delivery")) {
            const QJsonDocument report = QJsonDocument::fromJson(request.body);
            texts << report["surface"].toString() + ' ' + report["attempted"].toVariant().toStringList().join(',') +
                         ' ' + report["filled"].toString("-");
        }
        return texts;
    }

    /// The newest page, which is null once it has gone.
    FakeWebView *page() const { return services.web.views.isEmpty() ? nullptr : services.web.views.last().get(); }
    void pageSays(const QJsonValue &body) { page()->listener.hostCalled({0, "height", body}); }
    void pageDelivers(const QJsonArray &attempted, bool filled)
    {
        pageSays(QJsonObject{{"attempted", attempted}, {"filled", filled}});
    }
};
