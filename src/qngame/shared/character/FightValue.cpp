/*
 * Turns sets of attributes into combat power and shows it in the middle of a holder. updateFight()
 * settles the present and the next value, then writes the present one at once or lets countUp()
 * climb to it. The last value is remembered between calls, so a climb starts there, or at 0 the
 * first time.
 */
#include "qngame/shared/character/FightValue.h"

#include "qngame/shared/character/Attributes.h"

/// shares: how much of each set of attributes counts, in ten-thousandths. A set without a share counts as a whole.
i64 getFightByAttrIds(std::span<const i64> ids, std::span<const double> shares) {
  constexpr double whole = 10000;
  Attributes sum;
  // Shares go by position, so an id without data adds nothing and doesn't shift the shares of the
  // others.
  for (size_t i = 0; i < ids.size(); ++i)
    if (const auto set = getAttributeData(ids[i])) sum = sum + *set * (valueAt(shares, i, whole) / whole);
  return fightCapacity(sum);
}

widgetFightValue::widgetFightValue(Widget& holder) : Composite(holder, "widgetFightValue") {
  root().setPosition((holder.width - root().width) / 2, (holder.height - root().height) / 2);
  // The plate reaches no farther than the holder, so that it covers nothing beside it.
  ui._fightBg->setSize(std::min(root().width, holder.width), std::min(root().height, holder.height));
  ui._fightBg->setPosition((root().width - ui._fightBg->width) / 2, (root().height - ui._fightBg->height) / 2);
}
void widgetFightValue::updateFight(const FightShow& how) {
  const i64 before = shown;
  shown = how.showFightValue ? *how.showFightValue : getFightByAttrIds(how.attrIds, how.grow_nums);
  // Without a next value the rise stays 0, which hides the added number.
  i64 next = shown;
  if (how.nextFightValue)
    next = *how.nextFightValue;
  else if (!how.newAttrIds.empty())
    next = getFightByAttrIds(how.newAttrIds, how.grow_nums);
  const i64 rise = next - shown;
  ui._fightBg->setVisible(!how.hideBg);
  if (!how.fightBg.empty()) {
    ui._fightBg->setPictureName(how.fightBg);
    ui._fightBg->elsePicture = "";
  }
  ui._fightImg->setVisible(!how.notshowImg);
  ui._upArrowImg->setVisible(how.showArrow || rise > 0);
  ui._addFightValue->setVisible(rise > 0);
  ui._addFightValue->setText(std::to_string(rise));
  // A count still running from an earlier call would write its old numbers over the new text.
  ui._fightValue->stopAllActions();
  if (how.isDoAction && shown > before)
    countUp(before, shown);
  else
    ui._fightValue->setText(std::to_string(shown));
}
void widgetFightValue::countUp(i64 from, i64 to) {
  constexpr i64 much = 1000;
  constexpr double pause = 0.03;
  const i64 stages = to - from > much ? 30 : 10;
  const i64 gap = (to - from) / stages;
  // A rise below 10 gives a gap of 0, with which the loop below would never end.
  if (!gap) return ui._fightValue->setText(std::to_string(to));
  std::vector<Action> steps;
  const auto addNumber = [&](i64 n) {
    steps.push_back(Action::delay(pause));
    steps.push_back(Action::call([label = ui._fightValue, n] { label->setText(std::to_string(n)); }));
  };
  // From 100 to 125 the gap is 2: this adds 100, 102 and so on to 124, and the line after it adds
  // the exact 125.
  for (i64 n = from; n < to; n += gap) addNumber(n);
  addNumber(to);
  ui._fightValue->runAction(Action::sequence(std::move(steps)));
}
