/*
 * Marks each day on which the player is there, and lets a new red packet be taken.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/Festival/pages/Welcome/WelcomeGifts.h"

static void beginDay(ActDesk desk) {
  desk.set(desk.act.keys[WelcomeGifts::LoggedIn] + desk.act.day() - 1, 1);
  desk.set(desk.act.keys[WelcomeGifts::PacketTaken], 0);
}
static const ActServer gifts{{"FestivalType42"}, {.day = beginDay}};
