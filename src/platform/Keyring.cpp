// Before all headers of Qt, whose word "signals" it uses for a name.
#include <libsecret/secret.h>

#include "platform/Keyring.h"

#include "base/Problem.h"
#include "platform/Owned.h"

#include <QProcess>
#include <QStandardPaths>

#include <future>
#include <thread>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

// Other versions of the program look for the same names.
static const SecretSchema schema = {"co.morvikhub.mac", SECRET_SCHEMA_NONE,
    {{"service", SECRET_SCHEMA_ATTRIBUTE_STRING}, {"account", SECRET_SCHEMA_ATTRIBUTE_STRING}}, 0, 0, 0, 0, 0, 0, 0, 0};

using Attributes = Owned<GHashTable, g_hash_table_unref>;
using Failure = Owned<GError, g_error_free>;
using Items = Owned<GList, [](GList *items) { g_list_free_full(items, g_object_unref); }>;
using Secret = Owned<SecretValue, [](SecretValue *value) { secret_value_unref(value); }>;

static Attributes attributes()
{
    return Attributes(secret_attributes_build(&schema, "service", "co.morvikhub.mac", "account", "library", nullptr));
}

static Items search(int flags)
{
    GError *error = nullptr;
    // Without the schema, because with it an item of a locked keyring is not found.
    Items items(
        secret_service_search_sync(nullptr, nullptr, attributes().get(), SecretSearchFlags(flags), nullptr, &error));
    if (const Failure failure(error); failure)
        throw Problem(QString::fromUtf8(failure->message));
    return items;
}

// Once gnome-keyring is installed, it answers in place of KWallet, which still has the key.
static std::optional<QByteArray> keyInKWallet()
{
    // Where the user has no wallet, the question would start KWallet.
    if (QStandardPaths::locate(QStandardPaths::GenericDataLocation, u"kwalletd"_s, QStandardPaths::LocateDirectory)
            .isEmpty())
        return {};
    QByteArray key;
    // About once in a hundred times KWallet and secret-tool fail to agree on the key of their session.
    for (int attempt = 0; attempt < 2 && key.isEmpty(); ++attempt) {
        QProcess lookup;
        // secret_service_open_sync() ignores the name that it is given. Only the environment counts.
        lookup.start(u"env"_s, {u"SECRET_SERVICE_BUS_NAME=org.kde.kwalletd5"_s, u"secret-tool"_s, u"lookup"_s,
                                   u"service"_s, u"co.morvikhub.mac"_s, u"account"_s, u"library"_s});
        lookup.waitForFinished(-1);
        key = lookup.readAllStandardOutput();
    }
    return key.isEmpty() ? std::nullopt : std::optional(QByteArray::fromBase64(key));
}

static std::optional<QByteArray> storedKey()
{
    // First without unlocking: a locked keyring would seem to have no key, and a second one would be made.
    if (!search(SECRET_SEARCH_ALL))
        return keyInKWallet();
    const Items items = search(SECRET_SEARCH_UNLOCK | SECRET_SEARCH_LOAD_SECRETS);
    const Secret secret(items ? secret_item_get_secret(static_cast<SecretItem *>(items->data)) : nullptr);
    if (!secret)
        throw Problem(u"The keyring is locked."_s);
    gsize size = 0;
    const char *text = secret_value_get(secret.get(), &size);
    return QByteArray::fromBase64(QByteArray(text, qsizetype(size)));
}

static bool store(const QByteArray &key)
{
    GError *error = nullptr;
    // As text, because some keyrings keep nothing else.
    const bool isKept = secret_password_storev_sync(&schema, attributes().get(), SECRET_COLLECTION_DEFAULT, "Brindlark",
        key.toBase64().constData(), nullptr, &error);
    if (const Failure failure(error); failure)
        throw Problem(QString::fromUtf8(failure->message));
    return isKept;
}

// The keyring may ask the user, who can answer in an hour or quit the program. A call to it can't be ended: with a
// question on the screen it never returns. So it gets a thread that is left behind.
template <class Call>
auto Keyring::wait(Call call)
{
    std::packaged_task<std::invoke_result_t<Call>()> task(std::move(call));
    auto result = task.get_future();
    std::thread(std::move(task)).detach();
    while (result.wait_for(100ms) != std::future_status::ready) {
        if (m_isClosed)
            throw Problem(u"The keyring has not answered."_s);
    }
    return result.get();
}

std::optional<QByteArray> Keyring::key()
{
    return wait(&storedKey);
}

void Keyring::keep(const QByteArray &key)
{
    if (!wait([key] { return store(key); }))
        throw Problem(u"The keyring refused the key."_s);
}

void Keyring::close()
{
    m_isClosed = true;
}
