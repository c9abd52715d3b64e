#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/onwear.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "qngame/growth/JuLingZhu/ExpBead.h"

namespace {
const KeptNumbers numbers{MODULE_TYPE_EXP_BEAD};
constexpr DailyCount uses{MODULE_TYPE_EXP_BEAD, EXP_BEAD_DAY, EXP_BEAD_USES};
/// Sets the count of an earlier day back to 0, since the client doesn't look at its date.
void beginCount(Session& s) {
  constexpr i64 noUse = 0;
  countToday(s, uses, noUse);
}
const OnDay newDay{OnDay::Counts, beginCount};
const OnEnter count{OnEnter::Features, beginCount};  // older accounts may still have the count of an earlier day

/// Lets the bead hold that much experience now, and gather more from now on.
void gatherFromNow(Session& s, i64 held) {
  numbers.set(s, EXP_BEAD_HELD, held);
  numbers.set(s, EXP_BEAD_SINCE, i64(s.server.calendar.now()));
}
/// Runs just before a bead is put on or taken off, and notes how much experience the old one holds. The next bead begins with that amount,
/// even after a long time without a bead.
const OnWear change{PACKAGE_TYPE_EXP_BEAD, [](Session& s) {
                      const ExpBead old{ServerPlayer(s)};
                      gatherFromNow(s, old.level ? old.held : numbers.get(s, EXP_BEAD_HELD));
                    }};
/// In older accounts, the time when the worn bead began to gather may be missing. It may also lie in the future, if the clock was wrong.
const OnEnter begun{OnEnter::Features, [](Session& s) {
                      const ExpBead bead{ServerPlayer(s)};
                      const i64 since = numbers.get(s, EXP_BEAD_SINCE);
                      if (bead.level && (!since || since > i64(s.server.calendar.now()))) gatherFromNow(s, bead.held);
                    }};

const Answer<c2s::take_item_exp> take{[](Session& s, const c2s::take_item_exp&) {
  const ExpBead bead{ServerPlayer(s)};
  if (const Can can = bead.canTake(); !can) return s.refuse(can);
  constexpr i64 nothing = 0;
  gatherFromNow(s, nothing);
  countToday(s, uses);
  gainExperience(s, bead.held);
}};

void swallow(Session& s, const Item& pill, i64) {
  const auto* row = LevelPill::of(pill.item_type);
  if (row->hero && !hasHero(s)) return s.refuse("英雄未激活");
  if (!isCanUseJingyanZsItem(ServerPlayer(s), pill.item_type, row->hero)) return s.refuse(row->hero ? "英雄等级不符" : "角色等级不符");
  if (!raiseLevels(s, row->hero, LevelPill::levels)) return s.refuse("已达最高等级");
  Belongings(s).remove(pill, 1);
}
const UseUnspentItem pills[] = {{60014201, 60014204, swallow}, {60014301, 60014304, swallow}};
}  // namespace
