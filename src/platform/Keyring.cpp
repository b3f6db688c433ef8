// Before all headers of Qt, whose word "signals" it uses for a name.
#include <libsecret/secret.h>

#include "platform/Keyring.h"

#include "base/Problem.h"

#include <memory>

using namespace Qt::StringLiterals;

// Other versions of the program look for the same names.
static const SecretSchema schema = {"co.morvikhub.mac", SECRET_SCHEMA_NONE,
    {{"service", SECRET_SCHEMA_ATTRIBUTE_STRING}, {"account", SECRET_SCHEMA_ATTRIBUTE_STRING}}, 0, 0, 0, 0, 0, 0, 0, 0};

namespace {
struct Free
{
    void operator()(GHashTable *table) const { g_hash_table_unref(table); }
    void operator()(GList *items) const { g_list_free_full(items, g_object_unref); }
    void operator()(GError *error) const { g_error_free(error); }
    void operator()(SecretValue *value) const { secret_value_unref(value); }
};
}

static std::unique_ptr<GHashTable, Free> attributes()
{
    return std::unique_ptr<GHashTable, Free>(
        secret_attributes_build(&schema, "service", "co.morvikhub.mac", "account", "library", nullptr));
}

static std::unique_ptr<GList, Free> search(int flags)
{
    GError *error = nullptr;
    // Without the schema, because with it an item of a locked keyring is not found.
    std::unique_ptr<GList, Free> items(
        secret_service_search_sync(nullptr, nullptr, attributes().get(), SecretSearchFlags(flags), nullptr, &error));
    if (const std::unique_ptr<GError, Free> failure(error); failure)
        throw Problem(QString::fromUtf8(failure->message));
    return items;
}

std::optional<QByteArray> Keyring::key()
{
    // First without unlocking: a locked keyring would have no items, and a second key would be made.
    if (!search(SECRET_SEARCH_ALL))
        return {};
    const auto items = search(SECRET_SEARCH_UNLOCK | SECRET_SEARCH_LOAD_SECRETS);
    const std::unique_ptr<SecretValue, Free> secret(
        items ? secret_item_get_secret(static_cast<SecretItem *>(items->data)) : nullptr);
    if (!secret)
        throw Problem(u"The keyring is locked."_s);
    gsize size = 0;
    const char *text = secret_value_get(secret.get(), &size);
    return QByteArray::fromBase64(QByteArray(text, qsizetype(size)));
}

void Keyring::keep(const QByteArray &key)
{
    GError *error = nullptr;
    // As text, because some keyrings keep nothing else.
    const bool isKept = secret_password_storev_sync(&schema, attributes().get(), SECRET_COLLECTION_DEFAULT, "Brindlark",
        key.toBase64().constData(), nullptr, &error);
    const std::unique_ptr<GError, Free> failure(error);
    if (!isKept)
        throw Problem(failure ? QString::fromUtf8(failure->message) : u"The keyring refused the key."_s);
}
