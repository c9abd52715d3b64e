#include "qngame/events/ActManager/pages/Chapters/Chapters.h"

#include "core/net/message.h"
#include "qngame/shared/TargetTask/Targets.h"

/// The server notes which prizes the player has taken: in number n by a flag for each goal of chapter n, and in number 0 by a flag for each
/// whole chapter.
Chapters::Chapters(const Act& act)
    : chapters(&literal<std::vector<Chapter>>(the<ConfigManager>().handWrittenTable("DragonChapters"))), day(act.day()) {
  constexpr i64 claimsOfChapters = 0;
  for (i64 n = 1; n <= std::ssize(*chapters); ++n) {
    const auto& chapter = nth(*chapters, n);
    const i64 operation = n * perChapter;
    const i64 claimsOfGoals = n;
    for (i64 goal = 1; goal <= std::ssize(chapter.target); ++goal) {
      const Target& target = nth(chapter.target, goal);
      const i64 have = getTargetTaskPro(*act.player, target.req_type, {target.req_value1.value_or(0)});
      const bool reached = day >= chapter.unlocksOn() && have >= target.req_value;
      const Deal prize = act.prize(operation + goal, reached, goodsIn(target.prize_types, target.prize_nums), claimsOfGoals, goal);
      rows.push_back({prize, &target, n, have});
    }
    const bool isWhole = goalsTaken(n) == std::ssize(chapter.target);
    Row ofChapter{act.prize(operation, isWhole, {{chapter.target_itemtype, 1}}, claimsOfChapters, n)};
    ofChapter.chapter = n;
    ofChapter.forHero = chapter.isNeedJudgeJobAndSec.value_or(false);
    prizes.push_back(std::move(ofChapter));
  }
}
std::vector<Deal> Chapters::deals() const {
  std::vector<Deal> all(rows.begin(), rows.end());
  all.insert(all.end(), prizes.begin(), prizes.end());
  return all;
}
