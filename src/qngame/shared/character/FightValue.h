#pragma once
#include "core/ui/composite.h"

/// How a window shows combat power. Without showFightValue, it is computed from attrIds for the player's job.
struct FightShow {
  std::optional<i64> showFightValue{}, nextFightValue{};  // nextFightValue: the value to which it would rise
  List attrIds{}, newAttrIds{};
  std::vector<double> grow_nums{};  // a factor for each id, in ten-thousandths; 10000 if none is given
  bool showArrow = false, hideBg = false, notshowImg = false;
  std::string fightBg{};    // a plate of the window's own, which shows only if there is such a picture
  bool isDoAction = false;  // counts up from what was shown before
};

/// Combat power in the middle of a holder of the layout:
///   ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = power});
class widgetFightValue : public Composite {
  struct {
    W _fightBg, _fightImg, _fightValue, _upArrowImg, _addFightValue;
  } ui = bound();

 public:
  explicit widgetFightValue(Widget& holder);
  void updateFight(const FightShow& how);

 private:
  void countUp(i64 from, i64 to);
  i64 shown = 0;
};
i64 getFightByAttrIds(std::span<const i64> attrIds, std::span<const double> shares = {});
