// Before all headers of Qt, whose word "signals" it uses for a name.
#include <libsecret/secret.h>

#include "platform/Keyring.h"

#include "base/Problem.h"

using namespace Qt::StringLiterals;

// Other versions of the program look for the same names.
static const SecretSchema schema = {"co.morvikhub.mac", SECRET_SCHEMA_NONE,
    {{"service", SECRET_SCHEMA_ATTRIBUTE_STRING}, {"account", SECRET_SCHEMA_ATTRIBUTE_STRING}}, 0, 0, 0, 0, 0, 0, 0, 0};

template <auto release>
struct Releaser
{
    void operator()(auto *object) const { release(object); }
};
template <class T, auto release>
using Owned = std::unique_ptr<T, Releaser<release>>;

using Attributes = Owned<GHashTable, g_hash_table_unref>;
using Failure = Owned<GError, g_error_free>;
using Items = Owned<GList, [](GList *items) { g_list_free_full(items, g_object_unref); }>;
using Secret = Owned<SecretValue, [](SecretValue *value) { secret_value_unref(value); }>;

/// All calls can be ended by this one object.
struct Keyring::Calls
{
    Owned<GCancellable, g_object_unref> end{g_cancellable_new()};

    Items search(int flags) const;
};

static Attributes attributes()
{
    return Attributes(secret_attributes_build(&schema, "service", "co.morvikhub.mac", "account", "library", nullptr));
}

Items Keyring::Calls::search(int flags) const
{
    GError *error = nullptr;
    // Without the schema, because with it an item of a locked keyring is not found.
    Items items(
        secret_service_search_sync(nullptr, nullptr, attributes().get(), SecretSearchFlags(flags), end.get(), &error));
    if (const Failure failure(error); failure)
        throw Problem(QString::fromUtf8(failure->message));
    return items;
}

Keyring::Keyring() : m_calls(std::make_unique<Calls>()) {}

Keyring::~Keyring() = default;

void Keyring::close()
{
    g_cancellable_cancel(m_calls->end.get());
}

std::optional<QByteArray> Keyring::key()
{
    // First without unlocking: a locked keyring would seem to have no key, and a second one would be made.
    if (!m_calls->search(SECRET_SEARCH_ALL))
        return {};
    const Items items = m_calls->search(SECRET_SEARCH_UNLOCK | SECRET_SEARCH_LOAD_SECRETS);
    const Secret secret(items ? secret_item_get_secret(static_cast<SecretItem *>(items->data)) : nullptr);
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
        key.toBase64().constData(), m_calls->end.get(), &error);
    const Failure failure(error);
    if (!isKept)
        throw Problem(failure ? QString::fromUtf8(failure->message) : u"The keyring refused the key."_s);
}
