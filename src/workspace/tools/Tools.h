#pragma once

#include "workspace/tools/ToolPrompts.h"
#include "workspace/tools/TurnTools.h"

/// What the model can do through the program, and how it asks the user for that.
class Tools : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(ToolPrompts *prompts READ prompts CONSTANT)

public:
    explicit Tools(Core &core);

    ToolPrompts *prompts() { return &m_prompts; }
    TurnTools *table() { return &m_table; }

private:
    ToolPrompts m_prompts;
    TurnTools m_table;
};
