#include "workspace/core/Draft.h"

void Draft::edit(const QString &text)
{
    if (text == m_text)
        return;
    m_text = text;
    emit textChanged();
}

void Draft::replace(const QString &text)
{
    if (text != m_text)
        show(text, {});
}

void Draft::keepSelection(const DraftID &context)
{
    // What comes into an empty message meanwhile gets the caret at its end.
    if (m_text.isEmpty())
        m_draftSelections.remove(context);
    else
        m_draftSelections[context] = m_selection;
}

void Draft::restore(const DraftID &context, const QString &text)
{
    const auto kept = m_draftSelections.constFind(context);
    show(text, kept == m_draftSelections.cend() ? std::nullopt : std::optional(*kept));
}

void Draft::show(const QString &text, std::optional<Selection> selection)
{
    const int end = int(text.size());
    const auto fits = [&](int position) {
        return position == end || (position < end && !text[position].isLowSurrogate());
    };
    m_selection = selection && fits(selection->anchor) && fits(selection->caret) ? *selection : Selection{end, end};
    edit(text);
    emit replaced();
}
