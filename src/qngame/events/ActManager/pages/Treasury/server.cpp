#include "qngame/events/ActManager/server.h"

/// Counts progress towards the goals in the page's own module. Since the goals are for one day, that module is emptied at midnight.
static const ActServer steps{{"ActSubType_31"}, {.did = [](ActDesk desk, ActGoal goal, i64 by) { desk.raise(goal, by); }}};
