#include "qngame/events/ActManager/server.h"
#include "localserver/earned.h"
#include "qngame/events/ActManager/pages/Chapters/Chapters.h"

/// The prize of a chapter whose goals are all reached, though some of their own prizes are still to be taken.
static const Earned chapterPrizes{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) {
  for (auto& act : getActsOpenTo(player)) {
    if (act.view != "TuLongZhiZunAct") continue;
    const Chapters now(act);
    for (auto& prize : now.prizes)
      if (prize.claim == Claim::Locked &&
          std::ranges::none_of(now.rows, [&](auto& row) { return row.chapter == prize.chapter && row.claim == Claim::Locked; }))
        all.push_back({text("%s %s", act.badge, prize.operation), prize.goods, prize.forHero});
  }
}};
