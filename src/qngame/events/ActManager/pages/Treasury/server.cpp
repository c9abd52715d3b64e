#include "qngame/events/ActManager/server.h"

/// What is done for the goals is counted in the page's own module, which is emptied at midnight: the goals are for one day.
static const ActServer steps{{"ActSubType_31"}, {.did = [](ActDesk desk, ActGoal goal, i64 by) { desk.raise(goal, by); }}};
