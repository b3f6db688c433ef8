#pragma once

#include "engine/library/Library.h"

class KeyStore;

/// The file that holds the library, and the key that it is sealed with.
struct Vault
{
    QString file;
    QByteArray key;

    /// Where the file lies. The folder is made when there is none.
    static QString folder();
    /// Finds the file and its key. Only where there is neither a new key is made: the file could not be read with it.
    static Vault open(KeyStore &keys);

    /// What the file holds. Without a file it is an empty library.
    Library load() const;
};
