#pragma once

#include <QByteArray>
#include <QHash>
#include <QList>

#include <span>

struct xcb_connection_t;

/// Which key gives which symbol in the keyboard's first layout. Keys without a symbol are lent to symbols without a
/// key, until this is destroyed.
class XKeyMap
{
public:
    /// A keysym of X.
    using Symbol = quint32;

    struct Key
    {
        /// 0 when there is none.
        quint8 code = 0;
        bool needsShift = false;
    };

    static Symbol symbolOf(char32_t character);

    explicit XKeyMap(xcb_connection_t *connection);
    ~XKeyMap();
    Q_DISABLE_COPY(XKeyMap)

    Key keyFor(Symbol symbol) const { return m_keys.value(symbol, m_lent.value(symbol)); }
    bool hasLent() const { return !m_lent.isEmpty(); }
    /// Takes back what is lent, and gives a key to as many of the first symbols as it can. All at once, because every
    /// program reloads the map after each change, and a window manager took 40 ms for that.
    void lendSpareKeys(std::span<const Symbol> symbols);

private:
    void send(const QHash<quint8, QByteArray> &replaced);

    xcb_connection_t *m_connection;
    /// By key code, as the server has told them.
    QHash<quint8, QByteArray> m_entries;
    QHash<Symbol, Key> m_keys;
    /// Ascending.
    QList<quint8> m_spareCodes;
    QHash<Symbol, Key> m_lent;
};
