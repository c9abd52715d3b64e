/*
 * Gives the player or the hero the attribute id of the suit found among the worn zodiac items for
 * that one's job.
 */
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "qngame/ShengXiao/messages.h"
#include "qngame/shared/item/WornSuit.h"

static const Gives suit{[](Session& s, bool hero) {
  const ServerPlayer player(s);
  const auto row = WornSuit(player.package(zodiacPackage(hero)), zodiacSigns).suit(player.who(hero).job);
  return row ? List{row->attribute_id} : List();
}};
