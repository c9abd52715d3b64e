#pragma once
#include "base/base.h"

/// Whether the server's age lies in a window. With mergeStart 0, mergeEnd bounds the day since it opened, which ends to count with the
/// first merge; else both bound the days since the last merge. The counts bound how often it was merged.
bool checkOpenState(i64 mergeStart = 0, i64 mergeEnd = 99999, i64 cntStart = 0, i64 cntEnd = 9999);
i64 getServerDay();  // whole days since the midnight before it opened; 0 while nobody has told when that was
