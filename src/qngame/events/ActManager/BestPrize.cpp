/*
 * Fills a small popup with the icon, number and name of a single item, taken from the message that
 * opens it.
 */
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

namespace {
/// Shows a prize that the player has just won in a draw.
class ActSubType_20_bestTip : public BaseView {
  struct {
    W item, name;
  } ui = bound();

 public:
  void updateView(const Open::ActSubType_20_bestTip& how) {
    addGloabItemToNode(ui.item, {.item_type = how.item_type, .item_num = how.item_num});
    // Type 0 gives an empty name without a lookup.
    ui.name->setText(how.item_type ? getItemNameTxt(how.item_type) : "");
  }
};
const View<ActSubType_20_bestTip> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::ActSubType_20_bestTip{.item_type = 60021031}};
}  // namespace
