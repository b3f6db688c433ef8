#include "platform/apps/XKeyMap.h"

#include "platform/apps/xcbReply.h"

#include <xcb/xtest.h>

#include <algorithm>

XKeyMap::Symbol XKeyMap::symbolOf(char32_t character)
{
    return character < 0x100 ? character : 0x0100'0000 | character;
}

XKeyMap::XKeyMap(xcb_connection_t *connection) : m_connection(connection)
{
    XCB_ASK(xcb_xkb_use_extension, connection, 1, 0);
    // Each keyboard has a map of its own, and the server tells that of the last one used. This release makes it ours.
    const xcb_keycode_t lowest = xcb_get_setup(connection)->min_keycode;
    xcb_test_fake_input(connection, XCB_KEY_RELEASE, lowest, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
    const auto map = XCB_ASK(xcb_xkb_get_map, connection, XCB_XKB_ID_USE_CORE_KBD, XCB_XKB_MAP_PART_KEY_SYMS, 0, 0, 0,
        0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
    if (!map)
        return;

    const auto *next = static_cast<const char *>(xcb_xkb_get_map_map(map.get()));
    for (int index = 0; index < map->nKeySyms; ++index) {
        const auto code = quint8(map->firstKeySym + index);
        const auto *entry = reinterpret_cast<const xcb_xkb_key_sym_map_t *>(next);
        const std::span symbols(xcb_xkb_key_sym_map_syms(entry), entry->nSyms);
        m_entries[code] = QByteArray(next, xcb_xkb_key_sym_map_sizeof(entry));
        next += m_entries[code].size();

        // Toolkits don't pass the lowest code on.
        if (symbols.empty() && code != lowest)
            m_spareCodes += code;
        // Of two keys with one symbol the first is the usual one.
        for (size_t level = 0; level < std::min<size_t>({2, entry->width, symbols.size()}); ++level) {
            if (!m_keys.contains(symbols[level]))
                m_keys[symbols[level]] = {code, level == 1};
        }
    }
}

XKeyMap::~XKeyMap()
{
    if (hasLent())
        send({});
}

void XKeyMap::lendSpareKeys(std::span<const Symbol> symbols)
{
    struct OneSymbol
    {
        // One layout with one level, whatever modifiers are down.
        xcb_xkb_key_sym_map_t head{.kt_index = {}, .groupInfo = 1, .width = 1, .nSyms = 1};
        Symbol symbol;
    };
    m_lent.clear();
    QHash<quint8, QByteArray> replaced;
    for (const Symbol symbol : symbols) {
        if (keyFor(symbol).code || m_lent.size() == m_spareCodes.size())
            continue;
        const quint8 code = m_spareCodes[m_lent.size()];
        const OneSymbol entry{.symbol = symbol};
        replaced[code] = QByteArray(reinterpret_cast<const char *>(&entry), sizeof entry);
        m_lent[symbol] = {code};
    }
    if (hasLent())
        send(replaced);
}

// A request covers a range of codes, so the keys between the spare ones are sent as they were.
void XKeyMap::send(const QHash<quint8, QByteArray> &replaced)
{
    const quint8 first = m_spareCodes.first();
    const auto keyCount = quint8(m_spareCodes.last() - first + 1);
    QByteArray entries;
    for (int code = first; code < first + keyCount; ++code)
        entries += replaced.value(quint8(code), m_entries[quint8(code)]);
    const auto symbolCount = quint16((entries.size() - keyCount * sizeof(xcb_xkb_key_sym_map_t)) / sizeof(Symbol));
    const xcb_setup_t *setup = xcb_get_setup(m_connection);
    xcb_xkb_set_map(m_connection, XCB_XKB_ID_USE_CORE_KBD, XCB_XKB_MAP_PART_KEY_SYMS, 0, setup->min_keycode,
        setup->max_keycode, 0, 0, first, keyCount, symbolCount, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
        entries.constData());
}
