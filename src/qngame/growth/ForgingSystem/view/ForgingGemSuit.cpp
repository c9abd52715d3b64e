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
    W labName, rlabOutline, rlabAttr;
  };
  struct {
    RowList<Tier, i64> lvGroups;
  } ui = bound();
  FittedArea fitted{root(), *ui.lvGroups};

 public:
  void updateView(const Open::ForgingGemSuit& how) {
    const Gems gems({myself(), how.hero});
    const i64 total = gems.getTheGemAllLv();
    const i64 level = gems.getGemSuitLv();
    ui.lvGroups.onDraw([total, job = int(characterOf(how.hero).job)](Tier& tier, i64 shown) {
      const auto row = table<GemSuitData>().find(shown);
      const bool reached = total >= row->req_total_level;
      const std::string_view colour = reached ? "#39a82a" : "#6C6C6C";
      tier.labName->setText(text("%s阶魂石大师", shown));
      tier.rlabOutline->setText(text("全身装备位魂石总等级+%s(%s/%s)", row->req_total_level,
                                     setTextColorExp(std::to_string(total), reached), row->req_total_level));
      tier.rlabAttr->setText(getTheAttrFormatStr(row->attribute_id, {.job = job, .colorName = colour, .colorValue = colour}));
    });
    List shown{std::max<i64>(level, 1)};
    if (level && table<GemSuitData>().find(level + 1)) shown.push_back(level + 1);
    ui.lvGroups.show(shown);
    fitted.fit(*ui.lvGroups);
  }
};
const View<ForgingGemSuit> view{{.style = Style::Prop}};
}  // namespace
