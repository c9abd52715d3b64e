#pragma once
#include "qngame/events/ActManager/Act.h"

/// A picture in eight parts. Each try lights one part and brings a prize. The whole picture brings a better prize, and the next picture
/// begins.
struct Jigsaw {
  struct Conf {
    std::vector<Goods> items;       // one entry: the prize for the whole picture
    std::vector<Goods> items2;      // what a try can bring
    std::vector<Goods> cost_items;  // one entry: what a try costs
    const Goods& prize() const { return nth(items, 1); }
    const Goods& cost() const { return nth(cost_items, 1); }
  };
  enum Places { Current, Lit };
  static constexpr i64 parts = 8, whole = 510;  // whole: the value of `lit` when bits 1 to 8 are set, one for each part
  const std::vector<Conf>* puzzles;
  i64 current, lit;
  bool done;
  i64 owned;

  explicit Jigsaw(const Act& act)
      : puzzles(&puzzlesOf(act)),
        current(std::max<i64>(1, act.number(act.keys[Current]))),
        lit(act.number(act.keys[Lit])),
        done(current > std::ssize(*puzzles)),
        owned(act.player->owned(conf().cost().itemtype)) {}
  const Conf& conf() const { return nth(*puzzles, std::min(current, std::ssize(*puzzles))); }
  bool isLit(i64 part) const { return lit >> part & 1; }
  bool isWhole() const { return lit == whole; }
  /// Whether the player can take the prize for the whole picture or, before that, light a part.
  Can canGo() const {
    if (done) return "您已完成所有拼图";
    return isWhole() || owned >= conf().cost().num ? Can() : conf().cost().itemtype;
  }
  bool isRed(const Act&) const { return bool(canGo()); }
  bool operator==(const Jigsaw&) const = default;

 private:
  /// In the table of a festival, the pictures of a stage are the page's own entry for it.
  static const std::vector<Conf>& puzzlesOf(const Act& act) {
    return act.festival ? literal<std::vector<Conf>>((*act.conf)[act.stage]) : act.table<Conf>("award_show");
  }
};
