#pragma once
#include "qngame/events/ActManager/Act.h"

/// Goals in chapters, one for each way to grow. Taking all prizes of a chapter brings the prize for the whole chapter.
struct Chapters {
  struct Target {
    i64 req_type, req_value;
    std::optional<i64> req_value1;
    std::string req_des;
    List prize_types, prize_nums;
  };
  struct Chapter {
    std::string title, icon;
    i64 open_day, lock_day;  // days from which its badge may be lit, and from which the player may open it and take its prizes
    i64 target_itemtype, jump_id, modelId;     // modelId: clothes that a figure wears beside the goals
    std::optional<bool> isNeedJudgeJobAndSec;  // the prize is equipment for the hero
    std::string jum_act;
    std::vector<Target> target;
  };
  struct Row : Deal {
    const Target* conf = nullptr;
    i64 chapter = 0, have = 0;
    bool operator==(const Row&) const = default;
  };
  static constexpr i64 perChapter = 100;
  const std::vector<Chapter>* chapters;
  std::vector<Row> rows, prizes;  // the goals of all chapters; the prize for each whole chapter, whose conf is null
  i64 day;

  explicit Chapters(const Act& act);
  std::vector<Deal> deals() const;
  i64 taken(i64 chapter) const {
    return std::ranges::count_if(rows, [&](auto& row) { return row.chapter == chapter && row.claim == Claim::Taken; });
  }
  bool hasReady(i64 chapter) const {
    const auto ready = [chapter](auto& row) { return row.chapter == chapter && isReady(row); };
    return day >= nth(*chapters, chapter).open_day && (std::ranges::any_of(rows, ready) || std::ranges::any_of(prizes, ready));
  }
  bool isRed(const Act&) const {
    for (i64 chapter = 1; chapter <= std::ssize(*chapters); ++chapter)
      if (hasReady(chapter)) return true;
    return false;
  }
  bool operator==(const Chapters&) const = default;
};
