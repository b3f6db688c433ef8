#include "base/reserveHeap.h"

#include "base/useLargePages.h"

#include <QByteArrayList>

void reserveHeap(qsizetype size)
{
    // A larger piece would be mapped by itself. A heap ends at 64 MB, and a further one is unmapped when it is empty.
    constexpr qsizetype piece = 120 << 10, most = 60 << 20;
    // The heap stays writable when they are freed.
    QByteArrayList pieces(std::min(size, most) / piece);
    for (QByteArray &bytes : pieces) {
        bytes.reserve(piece);
        // The others will follow the first one. Memory that is in use already gets no large pages.
        if (&bytes == &pieces.first())
            useLargePages(bytes.constData(), std::size_t(pieces.size() * piece));
    }
}
