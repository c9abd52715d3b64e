/*
 * Shows the usual and the rare items of a temple box in separate lists, chosen by the server's
 * day.
 */
#include "core/data/gamedata.h"
#include "core/ui/view.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"

namespace {
/// Shows the items that a temple box can hold.
class bossSDPreview : public BaseView {
  struct {
    AwardList awardList, awardList2;
  } ui = bound();

 public:
  void updateView() {
    // The day is read at each update, and both lists come from the same box.
    const auto& box = BossSystemConst::templeBox(the<GameData>().getServerStartDay());
    ui.awardList.show(awardsOf(box.usual));
    ui.awardList2.show(awardsOf(box.rare));
  }
};
const View<bossSDPreview> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
