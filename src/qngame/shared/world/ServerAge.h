#pragma once
#include "base/base.h"

/// Whether something is open on a server of this age: from day firstDay to day lastDay after each merge, from merge number fewestMerges to
/// mostMerges. With firstDay 0, it is open until day lastDay after the server's opening, and again as soon as the server has been merged,
/// but not after more than mostMerges.
bool checkOpenState(i64 firstDay = 0, i64 lastDay = 99999, i64 fewestMerges = 0, i64 mostMerges = 9999);
i64 getServerDay();  // whole days since the midnight before it opened; 0 while that isn't known
