#pragma once

#include "engine/library/Library.h"

class KeyStore;

/// The file that holds the library, and the key that it is sealed with.
struct Vault
{
    QString file;
    QByteArray key;
    /// There was no file yet when the vault was opened.
    bool isNew = false;

    /// Where the file lies. The folder is made when there is none.
    static QString folder();
    /// Finds the file and its key. Only where there is neither a new key is made: the file could not be read with it.
    static Vault open(KeyStore &keys);

    /// False only when there is surely none: one that can't be reached now, as on a disk that isn't there, counts.
    bool hasFile() const;
    /// What the file holds. Without a file it is an empty library.
    Library load() const;
};
