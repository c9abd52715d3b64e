/*
 * Answers a turn of the compass and clears it for a new day. A turn is paid first, then a star is
 * drawn by weight among those left, marked and given. The number of turns isn't stored but follows
 * from the marks, so clearing them also brings back the first price.
 */
#include "qngame/ActManager/server.h"
#include "qngame/ActManager/pages/StarCompass/StarCompass.h"

namespace {
using Compass = StarCompass;

i64 drawStar(const Compass& compass) {
  i64 left = upTo(size_t(compass.weight()));
  // Taken stars are passed over before their weight is subtracted. With weights 5, 3 and 2 and the
  // second taken, 7 are left; a draw of 6 goes to 1 after the first star and to -1 at the third,
  // which is it.
  for (size_t i = 0; i < compass.stars.size(); ++i)
    if (auto& [conf, taken] = compass.stars[i]; !taken && (left -= conf->weight) <= 0) return i64(i) + 1;
  throw Error("a compass without stars");
}
Can turn(ActDesk desk, i64, const std::string&) {
  const Compass compass(desk.act);
  if (!compass.price) return "今夜的星已全部取走";
  if (const Can paid = desk.pay({{{Compass::glowItem, compass.price}}}); !paid) return paid;
  const i64 star = drawStar(compass), taken = desk.act.keys[Compass::Taken];
  desk.set(desk.act.keys[Compass::Last], star);
  // Star n has bit n, so star 3 adds 8; the marks of earlier stars are kept.
  desk.set(taken, desk.act.number(taken) | i64(1) << star);
  desk.give(compass.stars[size_t(star - 1)].conf->goods);
  return {};
}
void beginNight(ActDesk desk) {
  desk.set(desk.act.keys[Compass::Taken], 0);
  desk.set(desk.act.keys[Compass::Last], 0);
}
const ActServer steps{{"StarCompass"}, {.answers = {{i64(0), turn}}, .day = beginNight}};
}  // namespace
