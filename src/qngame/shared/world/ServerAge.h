#pragma once
#include "base/base.h"

/// Whether the server's age lies in a window. With mergeStart 0, mergeEnd is the last day since the opening, and no longer counts after the
/// first merge. Otherwise both are days since the last merge, and cntStart is the least number of merges. cntEnd is the greatest number of
/// merges in any case.
bool checkOpenState(i64 mergeStart = 0, i64 mergeEnd = 99999, i64 cntStart = 0, i64 cntEnd = 9999);
i64 getServerDay();  // whole days since the midnight before it opened; 0 while that isn't known
