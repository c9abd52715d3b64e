/*
 * Lists the exchanges with their price, what the player owns and how often each can still be made.
 * The model puts used rows first, but showInPlace() matches rows by operation, so that a row keeps
 * its place under the player's finger while the page is open.
 */
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/ItemExchange/ItemExchange.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/LinkButton.h"

namespace {
/// The page 伏魔兑换.
class ActSubType_111 : public ActPage<ItemExchange> {
  using Row = ItemExchange::Row;
  struct Line {
    W topnamebg, costIcon, lab_count, lab_left, btn;
    AwardList awardList;
  };
  struct {
    RowList<Line, Row> itemList;
  } ui = bound();

 public:
  ActSubType_111() {
    ui.itemList.onDraw([this](Line& line, const Row& row) {
      line.topnamebg->setPictureName(row.conf->item_name);
      line.topnamebg->setText(getItemName(nth(row.goods, 1).itemtype));
      line.awardList.show(itemsOf(row.goods));
      addGloabItemToNode(line.costIcon, {.item_type = row.conf->cost_itemtype});
      line.lab_count->setText(setTextColorExp(text("%s/%s", row.owned, row.conf->cost_num), row.isAffordable()));
      // With a limit of 5 and 2 exchanges done, 3 are left; a count above the limit shows 0.
      line.lab_left->setText(text("可兑换%s次", std::max<i64>(0, row.conf->cost_count - row.done)));
      showDeal(line.btn, row, {"兑换", "前往获取", "已兑完"}, [this] { leadTo(TransportUtil::wayTo(SYS_JIZHANBOSS)); });
      showWay(line.btn, TransportUtil::wayTo(SYS_JIZHANBOSS));
      // Comes after showWay(), so that the way to the items can't leave a row grey unless it is
      // Locked.
      if (row.claim != Claim::Locked) line.btn->grey = false;
    });
  }

 private:
  void show(const ItemExchange& now) override { showInPlace(ui.itemList, now.rows, &Row::operation); }
};
const ActView<ActSubType_111> page;
}  // namespace
