#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/world/TransportUtil.h"

/// Chapters of goals. Each chapter is about one way to get stronger. A player who has taken all prizes of a chapter gets a prize for the
/// whole chapter.
struct Chapters {
  struct Target {
    i64 req_type, req_value;
    std::optional<i64> req_value1;
    std::string req_des;
    List prize_types, prize_nums;
  };
  struct Chapter {
    std::optional<std::string> title;
    std::string icon;
    i64 open_day;  // the first day on which the chapter may have a badge
    i64 target_itemtype, jump_id;
    std::optional<i64> modelId;                // clothes on a figure beside the goals
    std::optional<std::string> picture;        // a large picture in place of that figure, for chapters without clothes
    std::optional<bool> isNeedJudgeJobAndSec;  // whether the prize is equipment for the hero
    std::optional<std::string> jum_act;        // a jump command to the page that sells what the goals take
    std::vector<Target> target;
    i64 unlocksOn() const { return std::max<i64>(1, open_day - 1); }  // a day; the chapter is locked until then
  };
  struct Row : Deal {
    const Target* conf = nullptr;
    i64 chapter = 0, have = 0;
    bool operator==(const Row&) const = default;
  };
  /// Operation n * perChapter + m takes the prize for goal m of chapter n, and operation n * perChapter the one for the whole chapter.
  static constexpr i64 perChapter = 100;
  const std::vector<Chapter>* chapters;
  std::vector<Row> rows, prizes;  // rows: the goals of all chapters; prizes: one for each whole chapter; their conf is null
  i64 day;

  explicit Chapters(const Act& act);
  std::vector<Deal> deals() const;
  i64 goalsTaken(i64 chapter) const {  // for how many of its goals the player has taken the prize
    return std::ranges::count_if(rows, [&](auto& row) { return row.chapter == chapter && row.claim == Claim::Taken; });
  }
  bool hasReady(i64 chapter) const {
    const auto ready = [chapter](auto& row) { return row.chapter == chapter && isReady(row); };
    return day >= nth(*chapters, chapter).open_day && (std::ranges::any_of(rows, ready) || std::ranges::any_of(prizes, ready));
  }
  /// The chapters also end on the day on which the table of systems closes system 3500, if it has that row.
  static bool isOpen(const Act& act) {
    constexpr i64 systemOfChapters = 3500;
    const i64 closes = TransportUtil::get_close_day_by_sysId({systemOfChapters});
    return !closes || act.player->openDay() < closes;
  }
  bool isRed(const Act&) const {
    for (i64 chapter = 1; chapter <= std::ssize(*chapters); ++chapter)
      if (hasReady(chapter)) return true;
    return false;
  }
  bool operator==(const Chapters&) const = default;
};
