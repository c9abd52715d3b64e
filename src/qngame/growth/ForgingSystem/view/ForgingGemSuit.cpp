/*
 * Shows what the total gem level of the player or the hero has earned and what comes next.
 * updateView() works in a fixed order: it sets the callbacks for height and drawing, which hold
 * the total and the job of this opening, then hands over the tiers, and at last fits the area to
 * the filled list.
 */
#include "core/data/config.h"
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/growth/ForgingSystem/Gems.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/tips/view/FittedArea.h"

namespace {
/// The suit of all gems in use: its current tier and the next one.
class ForgingGemSuit : public BaseView {
  struct Tier {
    W self, frame, labName, rlabOutline, rlabAttr;
  };
  struct {
    RowList<Tier, i64> lvGroups;
  } ui = bound();
  FittedArea fitted{root(), *ui.lvGroups};
  static constexpr float aroundAttributes = 86;  // the height of what a tier has above and below its attributes

 public:
  void updateView(const Open::ForgingGemSuit& how) {
    const Gems gems({myself(), how.hero});
    const i64 total = gems.getTheGemAllLv();
    const i64 level = gems.getGemSuitLv();
    const int job = int(characterOf(how.hero).job);
    ui.lvGroups.onHeight([job](i64 shown) {
      constexpr float usual = 230, line = 25;
      constexpr size_t usualLines = 6;
      const size_t lines = getTheAttrFormatStr(table<GemSuitData>().find(shown)->attribute_id, {.job = job}).lines;
      // Up to 6 lines fit into the usual height, and 8 lines give 230 + 25 * 2 = 280. Without
      // max(), fewer than 6 lines would wrap around, as size_t has no negative numbers.
      return usual + line * float(std::max(lines, usualLines) - usualLines);
    });
    ui.lvGroups.onDraw([total, job](Tier& tier, i64 shown) {
      const auto row = table<GemSuitData>().find(shown);
      const bool reached = total >= row->req_total_level;
      const std::string_view colour = reached ? "#39a82a" : "#6C6C6C";
      tier.labName->setText(text("%s阶魂石大师", shown));
      tier.rlabOutline->setText(text("全身装备位魂石总等级+%s(%s/%s)", row->req_total_level,
                                     setTextColorExp(std::to_string(total), reached), row->req_total_level));
      tier.frame->height = tier.self->height;
      // Follows the height that onHeight gave this tier: 280 leaves 194 for the attributes.
      tier.rlabAttr->height = tier.self->height - aroundAttributes;
      tier.rlabAttr->setText(getTheAttrFormatStr(row->attribute_id, {.job = job, .colorName = colour, .colorValue = colour}));
    });
    // At level 0 no tier is reached, so tier 1 stands alone as the goal. Level 3 shows 3 and 4, or
    // just 3 if the table ends there.
    List shown{std::max<i64>(level, 1)};
    if (level && table<GemSuitData>().find(level + 1)) shown.push_back(level + 1);
    ui.lvGroups.show(shown);
    fitted.fit(*ui.lvGroups);
  }
};
const View<ForgingGemSuit> view{{.style = Style::Prop}};
}  // namespace
