/*
 * Pours the player's oil into the lanterns in one go, after checking that one is still dark and
 * that there is oil to pour.
 */
#include "qngame/ActManager/server.h"
#include "qngame/ActManager/pages/LanternPath/LanternPath.h"

/// No more than the last lantern takes.
static Can pour(ActDesk desk, i64, const std::string&) {
  const LanternPath path(desk.act);
  if (path.isFull()) return "河灯已全部点亮";
  if (!path.oil) return LanternPath::oilItem;
  // With 90 poured, a last lantern at 100 and 25 in hand, 10 are paid and 15 stay with the player.
  // This counts on the last lantern needing the most.
  const i64 amount = std::min(path.oil, path.lanterns.back().oil - path.poured);
  if (const Can paid = desk.pay({{{LanternPath::oilItem, amount}}}); !paid) return paid;
  desk.raise(desk.act.keys[LanternPath::Poured], amount);
  return {};
}
static const ActServer steps{{"LanternPath"}, {.answers = {{i64(LanternPath::Pour), pour}}}};
