/*
 * Loads recordings as Sound and makes silence, for tests that hand sound to the dictation.
 */
#pragma once

#include "helpers/dictation/Sound.h"

#include <QFile>

/// Real speech, from the package pocketsphinx-testdata.
namespace Recordings {
inline const QString folder = "/usr/share/pocketsphinx/test/data/";
/// "go forward ten meters"
inline const QString goForward = folder + "goforward.raw";
/// "go somewhere and do something"
inline const QString goSomewhere = folder + "something.raw";

inline QByteArray contentOf(const QString &path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        qFatal("%s is missing: run tools/install --test.", qPrintable(path));
    return file.readAll();
}

inline Sound soundOf(const QString &path)
{
    // The usual WAV header has 44 bytes, which would otherwise be heard as samples. Raw files have
    // none.
    const qsizetype headerSize = path.endsWith(".wav") ? 44 : 0;
    const QByteArray bytes = contentOf(path).mid(headerSize);
    // The division drops an incomplete sample at the end.
    Sound sound(bytes.size() / sizeof(Sound::value_type));
    std::memcpy(sound.data(), bytes.constData(), sound.size() * sizeof(Sound::value_type));
    return sound;
}

inline Sound silence(SoundTime length)
{
    // One tick of SoundTime is one sample, so the count is the length of the Sound.
    return Sound(length.count());
}
}
