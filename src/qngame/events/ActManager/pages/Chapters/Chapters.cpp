#include "qngame/events/ActManager/pages/Chapters/Chapters.h"

#include "core/net/message.h"
#include "qngame/shared/TargetTask/Targets.h"

Chapters::Chapters(const Act& act) : chapters(&act.table<Chapter>("chapters")), day(act.day()) {
  constexpr i64 prizeWord = 0;  // the number with the flags for whole chapters; number n has those for the goals of chapter n
  for (i64 n = 1; n <= std::ssize(*chapters); ++n) {
    const auto& chapter = nth(*chapters, n);
    for (i64 i = 1; i <= std::ssize(chapter.target); ++i) {
      const Target& target = nth(chapter.target, i);
      const i64 have = getTargetTaskPro(*act.player, target.req_type, {target.req_value1.value_or(0)});
      const bool reached = day >= chapter.lock_day && have >= target.req_value;
      rows.push_back({act.prize(n * perChapter + i, reached, goodsIn(target.prize_types, target.prize_nums), n, i), &target, n, have});
    }
    const bool isWhole = taken(n) == std::ssize(chapter.target);
    Row prize{act.prize(n * perChapter, isWhole, {{chapter.target_itemtype, 1}}, prizeWord, n), nullptr, n};
    prize.forHero = chapter.isNeedJudgeJobAndSec.value_or(false);
    prizes.push_back(std::move(prize));
  }
}
std::vector<Deal> Chapters::deals() const {
  std::vector<Deal> all(rows.begin(), rows.end());
  all.insert(all.end(), prizes.begin(), prizes.end());
  return all;
}
