#include "engine/prompts/PromptSet.h"

#include <QStringList>

using namespace Qt::StringLiterals;

QString PromptSet::instructions(const PromptPurpose &purpose) const
{
    QStringList wanted{u"core"_s, u"formatting"_s, purpose.coding ? u"coding"_s : u"chat"_s};
    if (purpose.search)
        wanted.append(u"research"_s);
    if (purpose.deepSeek)
        wanted.append(u"deepseek"_s);

    QStringList texts;
    for (const QString &name : wanted)
        if (sections.contains(name))
            texts.append(sections[name]);
    return texts.join(u"\n\n");
}
