#include "core/data/gamedata.h"
#include "core/ui/view.h"
#include "qngame/shared/item/ItemCell.h"

namespace {
/// What a temple box can hold, from a day of the server on: what every box has, and what is rare.
struct BoxStage {
  i64 day;
  std::array<i64, 4> usual, rare;
};
constexpr BoxStage stages[] = {{1, {Diamond, 60020001, 60036003, 60036004}, {60390021, 4010010, 8011010, 60021044}},
                               {30, {Diamond, 60036003, 60036004, 60390021}, {4010070, 8011040, 60032006, 60036801}}};

class bossSDPreview : public BaseView {
  struct {
    AwardList awardList, awardList2;
  } ui = bound();

 public:
  void updateView() {
    const auto& stage = the<GameData>().getServerStartDay() < stages[1].day ? stages[0] : stages[1];
    ui.awardList.show(itemsOf(stage.usual));
    ui.awardList2.show(itemsOf(stage.rare));
  }
};
const View<bossSDPreview> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
