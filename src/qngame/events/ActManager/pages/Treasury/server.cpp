#include "qngame/events/ActManager/server.h"

/// The treasury's goals are those of the day, so they are counted beside its own numbers.
static const ActServer steps{{"ActSubType_31"}, {.did = [](ActDesk desk, ActGoal goal, i64 by) { desk.raise(goal, by); }}};
