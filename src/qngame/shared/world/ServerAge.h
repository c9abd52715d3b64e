#pragma once
#include "base/base.h"

/// Whether the server's age lies in a window. With mergeStart 0, the window ends on day mergeEnd after the server's opening, but is open
/// again from the first merge on. Otherwise it lasts from day mergeStart to day mergeEnd after the latest merge, if there have been at
/// least cntStart merges. In both cases it is closed after more than cntEnd merges.
bool checkOpenState(i64 mergeStart = 0, i64 mergeEnd = 99999, i64 cntStart = 0, i64 cntEnd = 9999);
i64 getServerDay();  // whole days since the midnight before it opened; 0 while that isn't known
