#include "qngame/events/ActManager/pages/Chapters/Chapters.h"

#include "core/net/message.h"
#include "qngame/shared/TargetTask/Targets.h"

Chapters::Chapters(const Act& act) : chapters(&act.table<Chapter>("chapters")), day(act.day()) {
  constexpr i64 prizeWord = 0;
  for (i64 n = 1; n <= std::ssize(*chapters); ++n) {
    const auto& chapter = (*chapters)[size_t(n - 1)];
    for (i64 i = 1; i <= std::ssize(chapter.target); ++i) {
      const Target& target = chapter.target[size_t(i - 1)];
      const i64 have = getTargetTaskPro(*act.player, target.req_type, {target.req_value1.value_or(0)});
      std::vector<Goods> goods;
      for (size_t k = 0; k < target.prize_types.size(); ++k) goods.push_back({target.prize_types[k], valueAt(target.prize_nums, k, 1)});
      rows.push_back(
          {act.prize(n * perChapter + i, day >= chapter.lock_day && have >= target.req_value, std::move(goods), n, i), &target, n, have});
    }
    Row prize{act.prize(n * perChapter, taken(n) == std::ssize(chapter.target), {{chapter.target_itemtype, 1}}, prizeWord, n), nullptr, n};
    prize.forHero = chapter.isNeedJudgeJobAndSec.value_or(false);
    prizes.push_back(std::move(prize));
  }
}
std::vector<Deal> Chapters::deals() const {
  std::vector<Deal> all(rows.begin(), rows.end());
  all.insert(all.end(), prizes.begin(), prizes.end());
  return all;
}
