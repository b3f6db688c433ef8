#include "SignedRelease.h"

#include "platform/Owned.h"
#include "require.h"

#include <openssl/evp.h>
#include <simdjson.h>

#include <filesystem>
#include <fstream>
#include <vector>

using Bytes = std::vector<unsigned char>;
using Digest = Owned<EVP_MD_CTX, EVP_MD_CTX_free>;

static Bytes bytesOf(std::string_view text)
{
    return {text.begin(), text.end()};
}

static Bytes fromBase64(std::string_view text, std::size_t size)
{
    // Its padding is decoded to zeros, which are cut off below.
    Bytes bytes((size + 2) / 3 * 3);
    const bool fits = text.size() == bytes.size() / 3 * 4;
    require(fits && EVP_DecodeBlock(bytes.data(), bytesOf(text).data(), int(text.size())) == int(bytes.size()),
        "a key or a signature is malformed");
    bytes.resize(size);
    return bytes;
}

static bool hasSigned(const Bytes &publicKey, const Bytes &message, const Bytes &signature)
{
    const Owned<EVP_PKEY, EVP_PKEY_free> key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, publicKey.data(), publicKey.size()));
    const Digest state(EVP_MD_CTX_new());
    return key && state && EVP_DigestVerifyInit(state.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(state.get(), signature.data(), signature.size(), message.data(), message.size()) == 1;
}

static std::string sha256Of(const std::string &path)
{
    const Digest state(EVP_MD_CTX_new());
    bool isGood = state && EVP_DigestInit_ex(state.get(), EVP_sha256(), nullptr) == 1;
    std::ifstream file(path, std::ios::binary);
    char piece[64 * 1024];
    while (isGood && file.read(piece, sizeof piece).gcount() > 0)
        isGood = EVP_DigestUpdate(state.get(), piece, std::size_t(file.gcount())) == 1;
    Bytes sum(32);
    require(isGood && file.eof() && EVP_DigestFinal_ex(state.get(), sum.data(), nullptr) == 1, path + " can't be read");

    std::string hexadecimal;
    for (const unsigned char byte : sum)
        hexadecimal += {"0123456789abcdef"[byte / 16], "0123456789abcdef"[byte % 16]};
    return hexadecimal;
}

// simdjson throws when a file or a member is missing, or when a member is of another type.
SignedRelease SignedRelease::read(const std::string &feedPath, const std::string &settingsPath)
{
    simdjson::dom::parser parser;
    const Bytes key = fromBase64(parser.load(settingsPath)["key"], 32);

    const simdjson::dom::element envelope = parser.load(feedPath);
    const std::string payload(envelope["payload"].get_string().value());
    const Bytes signature = fromBase64(envelope["signature"], 64);
    require(hasSigned(key, bytesOf(payload), signature), "the feed is not signed with the installed key");

    const simdjson::dom::element release = parser.parse(payload);
    const auto text = [&](const char *name) { return std::string(release[name].get_string().value()); };
    return {text("package"), text("version"), release["size"].get_uint64().value(), text("sha256")};
}

bool SignedRelease::describes(const std::string &path) const
{
    return std::filesystem::file_size(path) == size && sha256Of(path) == sha256;
}
