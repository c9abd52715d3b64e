/*
 * Sorts the kinds of goods from watchKinds() into two lists, equipment apart from the rest, and
 * gives each row a switch. A touch only sets the value through auction(); the switches are redrawn
 * when WatchChange arrives. The popup shows the notice that auction() has cached and clears it on
 * closing.
 */
#include "core/ui/view.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/PaiMai/view/Goods.h"

/// The page where players choose the goods that they watch for, and the popup that announces such goods.
namespace {
class PaiMaiPageChildView_3 : public BaseView {
  struct Row {
    W name, imgSwitch;
  };
  struct {
    // The rows point at the entries of watchKinds(), so these must stay in place while the lists
    // are shown.
    RowList<Row, const WatchKind*> setList, setList2;
  } ui = bound();

 public:
  PaiMaiPageChildView_3() {
    listen<&PaiMaiPageChildView_3::onWatch, &PaiMaiPageChildView_3::onDay>();
    for (auto* list : {&ui.setList, &ui.setList2})
      list->onDraw([](Row& row, const WatchKind* kind) {
        row.name->setText(std::string(kind->name));
        row.imgSwitch->checked = auction().getPaiMaiNoticeValue(kind->key) == 1;
        // Reads the value at the time of the touch, not of the drawing. Only 1 counts as on, so
        // any other value is switched on.
        row.imgSwitch->clicked = [key = kind->key] { auction().setNoticeValue(key, auction().getPaiMaiNoticeValue(key) != 1); };
      });
  }
  void updateView() {
    std::vector<const WatchKind*> items, equipment;
    for (auto& kind : watchKinds()) {
      // A kind with req_days 3 is left out on days 1 and 2 and appears on day 3.
      if (kind.req_days > the<GameData>().getServerStartDay()) continue;
      auto& list = kind.isEquipment() ? equipment : items;
      list.push_back(&kind);
    }
    ui.setList.show(std::move(items));
    ui.setList2.show(std::move(equipment));
  }

 private:
  void onWatch(const Event::WatchChange&) {
    ui.setList.redraw();
    ui.setList2.redraw();
  }
  // A new day can bring further kinds, so the lists are built anew instead of just redrawn.
  void onDay(const Event::IsOtherDayChange&) { updateView(); }
};
const View<PaiMaiPageChildView_3> watching;

/// Something that the player watches has come on sale.
class PaiMaiPageChildView_3_ChildTip_1 : public BaseView {
  struct {
    W name, itemBase, btnGo;
  } ui = bound();

 public:
  PaiMaiPageChildView_3_ChildTip_1() { onClick<&PaiMaiPageChildView_3_ChildTip_1::go>(ui.btnGo); }
  void updateView() {
    const auto& notice = auction().getCacheNoticeItemData();
    if (!notice) return;
    ui.name->setText(getItemNameTxt(notice->item.item_type));
    showGoods(ui.itemBase, notice->item);
  }

 private:
  // The notice is dropped on closing rather than after it is drawn, so updateView() can read it
  // again while the popup is open.
  void onClose() override { auction().clearCacheNoticeItemData(); }
  void go() { TransportUtil::leave(*this, TransportUtil::wayTo(SYS_MALL, 9, 1)); }  // to the goods on sale
};
const View<PaiMaiPageChildView_3_ChildTip_1> noticed{{.order = UI_ORDER_TIP, .style = Style::Modal}};
}  // namespace
