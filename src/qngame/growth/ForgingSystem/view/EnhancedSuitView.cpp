/*
 * Shows the bonus of a whole set of enhanced equipment at its present and next level, and lets the
 * player raise it. GrowthPage hands the state and the current step to show(), which fills both
 * columns, the condition and the button. The kind supplies the texts, the character and the call
 * that raises the suit, so one class serves several pages.
 */
#include "qngame/growth/ForgingSystem/ForgingSuit.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"

namespace {
/// The suit of all ten places: what it gives at this level and the next.
class EnhancedSuitView : public GrowthPage<ForgingSuit> {
  struct {
    W btnUpLevel, level1, level2, condition;
    AttributeRows lv1, lv2;
  } ui = bound();

 public:
  EnhancedSuitView() {
    raisesBy(ui.btnUpLevel);
    root().setText(std::string(kind.craft.title));
  }

 private:
  void show(const ForgingSuit& now, const Step& step) override {
    const AttrShow look{.job = int(characterOf(kind.hero).job), .colorName = "#a7805d", .colorValue = "#e1e1e1"};
    // A separate copy, so that the "0" for level 0 affects the left column and not the next
    // level's values.
    AttrShow current = look;
    if (!step.level) current.noValue = "0";  // level 0 lists the attributes of level 1, each with the value 0
    ui.level1->setText(textOf(kind.craft.level, step.level));
    ui.level2->setText(step.top ? "已满级" : textOf(kind.craft.level, step.level + 1));
    ui.lv1.show(getTheAttrFormatTable(step.attrId, current), current);
    // A nextAttrId of 0 means that there are no further attributes, and the right column is
    // emptied.
    ui.lv2.show(step.nextAttrId ? getTheAttrFormatTable(step.nextAttrId, look) : AttrEntries(), look);
    ui.condition->setText(step.top ? std::string(kind.craft.atTop) : conditionText(now));
    ui.btnUpLevel->setText(step.top ? "已满级" : "升  级");
    ui.btnUpLevel->grey = !now.isWhole();
    ui.btnUpLevel->flash(now.isWhole());
  }
  std::string conditionText(const ForgingSuit& now) const {
    if (kind.craft.isLevelColoured) {
      constexpr std::string_view met = "#00ff00", lacking = "#ff0000";
      // The level is always green; only the count turns red while pieces are lacking, for example
      // (7/10).
      const std::string level = Color::getColorTxt(met, std::to_string(now.req_level));
      const std::string count = text("(%s/%s)", now.counted, ForgingSuit::size);
      return textOf(kind.craft.condition, level) + Color::getColorTxt(now.isWhole() ? met : lacking, count);
    }
    const std::string_view colour = now.isWhole() ? Color::NEW_ITEM_COLOR::GREEN : Color::NEW_ITEM_COLOR::RED;
    return textOf(kind.craft.condition, now.req_level) + text("<font color = %s>（%s/%s）</font>", colour, now.counted, ForgingSuit::size);
  }
  void raise(const Step&) override { kind.craft.raiseSuit(kind.hero); }
};
const GrowthPages<EnhancedSuitView> pages{{.style = Style::Modal}};
}  // namespace
