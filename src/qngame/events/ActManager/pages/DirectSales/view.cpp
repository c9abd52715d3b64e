/*
 * Lists packs that are bought with money, those still to be had first. A press asks for a recharge
 * and changes nothing here: the server counts the purchase when the payment arrives, and show then
 * gets the smaller number left.
 */
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/DirectSales/DirectSales.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
/// The page 限时直购 or 试炼礼包.
class ActSubType_50 : public ActPage<DirectSales> {
  using Pack = DirectSales::Pack;
  struct Line {
    W icon, lab_req, title, lab_num, btn;
    AwardList items;
  };
  struct {
    RowList<Line, Pack> list;
  } ui = bound();

 public:
  ActSubType_50() {
    ui.list.onDraw([this](Line& line, const Pack& pack) {
      constexpr i64 otherPictures = 2;  // the packs begin with picture 3
      // The pack with id 1 has the picture kflb_s_3.png.
      line.icon->setPictureName(text("kflb_s_%s.png", otherPictures + pack.conf->id));
      line.lab_req->setVisible(!pack.conf->title);
      line.lab_req->setPictureName(text("ops_lbname%s.png", pack.conf->id));
      line.lab_req->setText(getRecharge(rechargeOf(pack))->getTitle());
      line.title->setText(pack.conf->title.value_or(""));
      line.items.show(awardsOf(pack.conf->item_types, pack.conf->item_nums), {.bgPath = ""});
      line.lab_num->setText(text("<font align=center>限购：%s</font>",
                                 setTextColorExp(text("%s/%s", pack.left, pack.conf->count), pack.left > 0, "#00bd16", "#ff0000")));
      line.btn->setText(text("%s元购买", pack.conf->rmb));
      line.btn->grey = !pack.left;
      // The handler holds its own copy of the pack, as the sorted list it is drawn from lives only
      // as long as show runs.
      line.btn->clicked = [this, pack] { buy(pack); };
    });
  }

 private:
  void show(const DirectSales& now) override {
    auto packs = now.packs;
    // Sold out packs go to the end, and within both groups the order of the table stays. The key
    // then tells the packs apart wherever they stand.
    std::ranges::stable_partition(packs, [](auto& pack) { return pack.left > 0; });
    showInPlace(ui.list, std::move(packs), &Pack::key);
  }
  // Must stay the same sum as the one the server compares in deliver, or a paid pack wouldn't be
  // found.
  i64 rechargeOf(const Pack& pack) const { return getAct()["req_charge"].number() + pack.conf->chargeIndex; }
  void buy(const Pack& pack) {
    // A grey button still takes presses, so a sold out pack is refused here with a reason before
    // any money is asked for.
    if (!pack.left) return refuse("购买次数不足");
    ask(Ask::reqReCharge{rechargeOf(pack)});
  }
};
// One class serves two pages, the second under a name of its own.
const ActView<ActSubType_50> daily, staged{{.name = "ActSubType_115"}};
}  // namespace
