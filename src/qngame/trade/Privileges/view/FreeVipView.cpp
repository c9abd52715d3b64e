#include "core/data/config.h"
#include "core/ui/format.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/trade/Privileges/FreeVip.h"

namespace {
class freeVIPView : public GrowthPage<FreeVip> {
  struct Level {
    W name, state;
  };
  struct {
    RowList<Level, i64> levels;
    W title, desc, price, btnUp, packPrice, btnPack, reached;
    AwardList prizes, packItems;
  } ui = bound();

 public:
  freeVIPView() {
    raisesBy(ui.btnUp);
    onClick<&freeVIPView::buyPack>(ui.btnPack);
    ui.levels.onDraw([this](Level& row, i64 level) {
      row.name->setText(text("VIP%s", level));
      row.state->setText(level <= reached ? "已激活" : "");
    });
    ui.levels.onSelect([this](i64 level) { showLevel(level); });
    List levels;
    for (auto& row : table<FreeVipData>().all()) levels.push_back(row.level);
    ui.levels.show(std::move(levels));
  }

 private:
  static std::string costOf(const Step& step) { return getFormatNum2(step.price().need) + Money_Name(Money(step.price().itemtype)); }
  static std::string priceOf(const Step& step) {
    const Demand& price = step.price();
    return price.need ? text("%s %s", price.text(), Money_Name(Money(price.itemtype))) : "";
  }
  void show(const FreeVip& now, const Step& step) override {
    const bool hasRisen = std::exchange(reached, now.level) != now.level;
    pack = now.pack;
    ui.reached->setVisible(step.top);
    ui.levels.redraw();
    if (hasRisen)
      ui.levels.select(step.top ? reached : reached + 1);
    else
      showLevel(*ui.levels.selected());  // stays at the level that the player reads, whatever comes in meanwhile
  }
  void showLevel(i64 level) {
    const auto row = table<FreeVipData>().find(level);
    ui.title->setText(text("福利VIP%s特权", level));
    ui.desc->setText(std::string(row->desc));
    ui.prizes.show(awardsOf(row->prize_types, row->prize_nums));
    ui.packItems.show(awardsOf(row->sale_prize_types, row->sale_prize_nums));
    ui.btnUp->setVisible(level == reached + 1);
    ui.price->setText(textOfLevel(level));
    ui.btnPack->setVisible(level == reached && !isPackBought());
    ui.packPrice->setText(textOfPack(level));
  }
  /// Only the next level can be bought now.
  std::string textOfLevel(i64 level) const {
    if (level <= reached) return "";
    if (level > reached + 1) return text("请先激活福利VIP%s", reached + 1);
    return text("激活福利VIP%s：%s", level, priceOf(getStep()));
  }
  std::string textOfPack(i64 level) const {
    if (level != reached) return "仅当前等级可购买";
    return isPackBought() ? "已购买" : "特惠价：" + priceOf(pack);
  }
  bool isPackBought() const { return pack.top; }
  /// Asks first, as the same button offers the next level right after this one.
  void raise(const Step& step) override {
    // The question mentions the pack of the reached level, which is out of sight: the page shows the next level, and that one's pack.
    const bool losesPack = reached && !isPackBought();
    const std::string loss = losesPack ? "<br/>" + Color::getRedTxt(text("福利VIP%s的等级特惠尚未购买，激活后不再出售", reached)) : "";
    the<TipController>().showConfirm(this, {.text = text("是否花费%s激活福利VIP%s？%s", costOf(step), reached + 1, loss),
                                            .onFirst = [this] { request<c2s::free_vip_up>(ui.btnUp); }});
  }
  /// The pack of a level costs several times as much as the level, so the player is asked first.
  void buyPack() {
    if (!pack.isReady()) return refuse(pack.can());
    the<TipController>().showConfirm(this, {.text = text("是否花费%s购买福利VIP%s等级特惠？", costOf(pack), reached),
                                            .onFirst = [this] { request<c2s::free_vip_pack>(ui.btnPack); }});
  }
  i64 reached = -1;  // -1: nothing shown yet
  Step pack;
};
const GrowthPages<freeVIPView> pages;
}  // namespace
