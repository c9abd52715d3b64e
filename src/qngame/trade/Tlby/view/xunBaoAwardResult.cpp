#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/trade/Tlby/messages.h"

namespace {
/// What many features show when something has been won.
class xunBaoAwardResult : public BaseView {
  struct {
    W img2, text, s_leftNum, btn_continue, btnClose, closeLab;
    AwardList viewAward;
  } ui = bound();
  std::vector<Item> listed;
  bool inserted = false;
  static constexpr i64 btItemType = 60037001;  // the ordinary treasure map

 public:
  xunBaoAwardResult() {
    onClick<&xunBaoAwardResult::close>(ui.btnClose);
    onClick<&xunBaoAwardResult::goOn>(ui.btn_continue);
  }
  void updateView(const Open::xunBaoAwardResult& how) {
    constexpr int insertedPerLine = 4;
    if (how.inserts) {
      inserted = true;
      for (auto& item : how.awards) insert(item);
      return showAwards(insertedPerLine);
    }
    listed = asWorn(how.awards);
    ui.img2->setPictureName(how.title);
    ui.img2->setText(how.title == "yctg_txt3.png" ? "恭喜获得大奖" : "恭喜获得");
    ui.text->setText(how.value1);
    showAwards(how.new_line_num);
    showTreasure(how.treasure);
  }

 private:
  void insert(Item item) {
    item.item_type = getMainPlayerEquip(item.item_type);
    const auto same = std::ranges::find(listed, item.item_type, &Item::item_type);
    if (same == listed.end())
      listed.push_back(std::move(item));
    else
      same->item_num += item.item_num;
  }
  void showAwards(int perLine) {
    constexpr int fit = 12;  // side by side on the screen
    ui.viewAward->columns = perLine > 0 ? perLine : fit;
    ui.viewAward.show(listed);
    for (size_t i = 0; i < listed.size(); ++i) {
      const bool better = inserted && judge_is_equip(listed[i]) && the<BagController>().isBetter(listed[i]);
      ui.viewAward.cells()[i]->own<ItemCell>().showState(better ? "common_up.png" : "");
    }
  }
  void showTreasure(bool on) {
    const i64 left = the<BagController>().getItemCount(btItemType);
    ui.btn_continue->setVisible(on && left > 0);
    ui.closeLab->setVisible(!ui.btn_continue->visible);
    ui.btnClose->setVisible(on);
    ui.s_leftNum->setVisible(on);
    ui.s_leftNum->setText(::text("剩余普通藏宝图：<font color=%s>%s</font>", left ? "#00ff00" : "#ff0000", left));
  }
  void goOn() {
    if (the<BagController>().getItemCount(btItemType) > 0) send<c2s::open_treasure_map>(btItemType, true);
    close();
  }
  void onClose() override {
    if (!inserted) return;
    auto& bag = the<BagController>();
    for (auto& item : listed) {
      the<TipController>().showGain({item.item_type, item.item_num});
      if (!judge_is_equip(item)) continue;
      if (const auto owned = bag.getItemDataByTypeId(item.item_type); !owned.empty())
        the<changeTipController>().dealOneTypeEquipData(owned.front());
    }
  }
};
const View<xunBaoAwardResult> view{{.order = UI_ORDER_TIP + 3, .style = Style::Prop}};
const Sample sample{Open::xunBaoAwardResult{.awards = itemsOf(List{60012004, 60035101, 60021060})}};
}  // namespace
