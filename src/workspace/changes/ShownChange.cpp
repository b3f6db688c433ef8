#include "workspace/changes/ShownChange.h"

void ShownChange::read(const Change &change, const QString &root)
{
    // Git starts first, so that it works while the view changes.
    m_work.stop();
    m_work.start(load(change, root));
    if (change.id != path())
        show({.path = change.id});
}

void ShownChange::clear()
{
    m_work.stop();
    show({});
}

Task<> ShownChange::load(Change change, QString root)
{
    const GitChanges::Details details = co_await GitChanges::details(change, root);
    show({change.id, FileKind::of(change.kind), details.text, details.canOpen ? root + u'/' + change.id : QString()});
}

void ShownChange::show(const Shown &shown)
{
    if (std::exchange(m_shown, shown) != shown)
        emit changed();
}
