#include "engine/agent/AgentConfig.h"

#include "engine/files/SecretNames.h"
#include "platform/agentAddress.h"
#include "platform/Resources.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUrl>

using namespace Qt::StringLiterals;

using Object = QJsonObject;

static const QString modelID = u"deepseek-v4-1-flash-1214"_s;
const QString AgentConfig::model = u"morvik/"_s + modelID;

const QString AgentConfig::unasked =
    u" would need the user’s approval, and in this mode the user is not asked. Go on without it, and say so at the end."_s;

// The agent drops a line of a tool's output that goes beyond this, by default 50 KB. A page of web_fetch is one line of
// up to 72,000 bytes.
static constexpr int mostToolOutputBytes = 75'000;

// The last rule that fits counts.
static Object readRules()
{
    Object rules{{"*", "allow"}};
    for (const QString &pattern : SecretNames::agentPatterns())
        rules[pattern] = u"deny"_s;
    return rules;
}

// Where the agent's own tools may look and work apart from the project. The sandbox guards these places, and has a /tmp
// of its own.
static const QStringList sharedPlaces{u"/tmp"_s, u"/usr"_s};

static const Object taskRules{{"*", "deny"}, {"explore", "allow"}};

// Of its own it has one that explains its settings, which are ours.
static const Object skillRules{{"*", "allow"}, {"customize-opencode", "deny"}};

static Object permissions(Access access)
{
    if (access == Access::full)
        return {{"*", "allow"}, {"question", "deny"}, {"task", taskRules}, {"webfetch", "deny"}, {"websearch", "deny"}};
    return {{"*", "ask"}, {"bash", access == Access::automatic ? "allow" : "ask"},
        // Asked when a call is repeated for the third time, as those of a model that waits for something are.
        {"doom_loop", "allow"},
        // The agent finds a place only in some commands: it would refuse "cat /var/log/syslog" and run the same with
        // "head". The sandbox guards them all, and the plugin keeps the agent's own tools in their places.
        {"external_directory", "allow"}, {"glob", "allow"}, {"grep", "allow"}, {"list", "allow"}, {"morvik_*", "allow"},
        {"question", "deny"}, {"read", readRules()}, {"skill", skillRules}, {"task", taskRules}, {"todowrite", "allow"},
        {"webfetch", "deny"}, {"websearch", "deny"}};
}

static Object provider(const QString &relay, const QString &key)
{
    const Object model{{"attachment", true}, {"limit", Object{{"context", 128'000}, {"output", 16'000}}},
        {"modalities", Object{{"input", QJsonArray{"text", "image"}}, {"output", QJsonArray{"text"}}}},
        {"name", "DeepSeek"}};
    // The relay sends nothing until the reply is whole. The agent would give up after five minutes, and ask again.
    const Object options{{"apiKey", key}, {"baseURL", relay + u"/v1"_s}, {"headerTimeout", false}, {"timeout", false}};
    return {{"models", Object{{modelID, model}}}, {"name", "Brindlark"}, {"npm", "@ai-sdk/openai-compatible"},
        {"options", options}};
}

static Object toolServer(const QString &relay, const QString &key)
{
    // A tool may wait for the user, so the limit is longer than any question stays open.
    return {{"headers", Object{{"Authorization", u"Bearer "_s + key}}}, {"oauth", false}, {"timeout", 310'000},
        {"type", "remote"}, {"url", relay + u"/mcp"_s}};
}

// What the plugin does for each mode.
static QJsonArray plugin(Access access, const QStringList &places)
{
    Object options;
    // Commands have a /tmp of their own there.
    if (access != Access::full)
        options = {{"asks", access == Access::ask}, {"places", QJsonArray::fromStringList(places)},
            {"secrets", Object{{"names", SecretNames::approvalPattern}, {"refusal", AgentConfig::unasked}}},
            {"temporary", "/tmp"}, {"unreadable", QJsonArray::fromStringList(SecretNames::agentPatterns())}};
    return {QUrl::fromLocalFile(Resources::file(u"agent/plugin.mjs"_s)).toString(QUrl::FullyEncoded), options};
}

QByteArray AgentConfig::document(quint16 relayPort, const QString &relayKey, Access access,
    const QStringList &ownPlaces, const QString &instructions)
{
    const QString relay = u"http://%1:%2"_s.arg(agentAddress).arg(relayPort);
    const QStringList places = sharedPlaces + ownPlaces;
    const Object explorer{
        {"*", "deny"}, {"glob", "allow"}, {"grep", "allow"}, {"list", "allow"}, {"read", readRules()}};
    const Object agents{{"build", Object{{"prompt", instructions}}}, {"explore", Object{{"permission", explorer}}},
        {"title", Object{{"disable", true}}}};
    // No snapshots: git would take them with settings that the agent's commands can write, and run programs of theirs
    // which are then told the password that answers the questions to the user.
    const Object config{{"agent", agents}, {"autoupdate", false}, {"enabled_providers", QJsonArray{"morvik"}},
        // Where nobody is asked, only this program refuses anything, and that shall not end the turn.
        {"experimental", Object{{"continue_loop_on_deny", access == Access::automatic}}},
        {"mcp", Object{{"morvik", toolServer(relay, relayKey)}}}, {"model", model}, {"permission", permissions(access)},
        {"plugin", QJsonArray{plugin(access, places)}}, {"provider", Object{{"morvik", provider(relay, relayKey)}}},
        {"share", "disabled"}, {"small_model", model}, {"snapshot", false},
        {"tool_output", Object{{"max_bytes", mostToolOutputBytes}}}};
    return QJsonDocument(config).toJson(QJsonDocument::Compact);
}
