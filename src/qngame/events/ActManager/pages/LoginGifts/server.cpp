/*
 * Makes login gifts available again: ActSubType_23 clears its claim flags for a stage, and a
 * festival's day counts a login and reopens the daily gift.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/LoginGifts/LoginGifts.h"

static const ActServer comesAgain{{"ActSubType_23"}, {.stage = [](ActDesk desk) { desk.set(desk.act.keys[LoginGifts::Taken], 0); }}};
static void countLogin(ActDesk desk) {
  desk.raise(desk.act.keys[LoginGifts::Logins]);
  desk.set(desk.act.keys[LoginGifts::TakenToday], 0);
}
static const ActServer festival{{"FestivalType01"}, {.day = countLogin}};
