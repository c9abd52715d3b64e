#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/RechargeTiers/RechargeTiers.h"

static const ActServer steps{
    {"ActSubType_54", "ActSubType_56", "ActTypeLJCZ", "ActTypeHCBZ", "FestivalType02"}, {.paid = [](ActDesk desk, const Payment& m) {
      desk.raise(desk.act.keys[RechargeTiers::Paid], RechargeTiers::countsDiamonds(desk.act) ? m.diamonds : m.yuan);
    }}};
