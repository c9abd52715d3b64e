#pragma once
#include "base/base.h"

/// Whether something is open on a server of this age.
/// mergeStart 0: it is open until day mergeEnd after the server's opening, and again as soon as the server has been merged, but not after
/// more than cntEnd merges. Otherwise: it is open from day mergeStart to day mergeEnd after each merge from number cntStart to cntEnd.
bool checkOpenState(i64 mergeStart = 0, i64 mergeEnd = 99999, i64 cntStart = 0, i64 cntEnd = 9999);
i64 getServerDay();  // whole days since the midnight before it opened; 0 while that isn't known
