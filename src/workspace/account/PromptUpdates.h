#pragma once

#include "base/Problem.h"
#include "base/Scope.h"

#include <QObject>

class LibraryState;
class PromptCatalog;

/// Keeps the model's prompts up to date for as long as there is an account to ask the backend with.
class PromptUpdates : public QObject, private ProblemListener
{
    Q_OBJECT

public:
    PromptUpdates(LibraryState &library, PromptCatalog &prompts);

private:
    void followAccount();
    void hear(const Problem &) override {}

    LibraryState &m_library;
    PromptCatalog &m_prompts;
    QString m_token;
    Scope m_work{*this};
};
