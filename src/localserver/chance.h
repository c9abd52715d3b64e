#pragma once
#include "base/base.h"

/// What the local server leaves to chance. Features whose luck can be followed have dice of their own.
i64 below(i64 n);                                        // 0 to n - 1
inline i64 upTo(size_t n) { return below(i64(n)) + 1; }  // 1 to n
