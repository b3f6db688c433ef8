#pragma once

#include <memory>

template <auto release>
struct Releaser
{
    void operator()(auto *object) const { release(object); }
};

/// Owns what a C library has allocated, and frees it with that library's own function.
template <class T, auto release>
using Owned = std::unique_ptr<T, Releaser<release>>;
