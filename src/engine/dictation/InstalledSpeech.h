#pragma once

#include "engine/dictation/Speech.h"

#include <QLocale>

/// Runs helpers/dictation for each dictation. With its process the microphone is closed and the model's memory is free.
class InstalledSpeech final : public Speech
{
public:
    /// `spoken` is the user's language. The model knows only English.
    explicit InstalledSpeech(const QLocale &spoken = QLocale::system()) : m_language(spoken.language()) {}

    Task<> listen(Listener heard) override;

private:
    QLocale::Language m_language;
};
