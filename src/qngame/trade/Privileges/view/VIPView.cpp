/*
 * Shows the membership levels as a list, with the details of the selected one beside it. Opening
 * the page, following a link or tapping a row all select a level, and the selection calls show(),
 * which works everything out again from the tables and the player's score. No result is stored in
 * the view, so a FactsChange needs only a redraw and another show(). The badge, the dots in the
 * list and the flashing button share offersPack() and therefore agree.
 */
#include "core/data/config.h"
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/GiftPacks/GiftPacks.h"

namespace {
struct VipPrivileges {
  static constexpr std::string_view mayLack[] = {"exp_item_times", "cailiaofb_times"};
  // The deposit is compared with the player's score, so it has the same unit, hundredths of a
  // yuan.
  i64 vip_level, deposit, exp_item_times, exp_fuben_times, cailiaofb_times;
};
Found<GiftPackData> packOfLevel(i64 level) {
  const auto all = table<GiftPackData>().all();
  // Takes the first pack that asks for exactly this level; a second one for the same level would
  // never be shown. Null if the level has none.
  const auto pack = std::ranges::find(all, level, &GiftPackData::req_vip);
  return pack == all.end() ? nullptr : &*pack;
}
/// Whether the player has reached the level, and can buy its pack.
bool offersPack(i64 level) {
  const auto pack = packOfLevel(level);
  // The null test must come first, as packOf() is given the row itself.
  return pack && level <= vipLevelOf(myself().numbers(MODULE_TYPE_VIP_PRIVILEGE)[VIP_SCORE]) && packOf(myself(), *pack).can;
}
const Badges badges{[] {
  // The same number as the red dot of the VIP tab in the recharge window. It is lit while at least
  // one level has a pack to buy.
  the<FactsController>().addBadge(101121000, [] {
    return std::ranges::any_of(table<VipPrivileges>("VipPrivilegeData").all(), [](auto& row) { return offersPack(row.vip_level); });
  });
}};
/// The paid membership: what each level asks and brings, and its pack. "@use,3,12,1,5" shows level 5.
class VIPView : public BaseView {
  struct Level {
    W self, name, state;
  };
  struct Gain {
    i64 times;
    std::string_view what;
    bool isSame(const Gain& o) const { return what == o.what; }
  };
  struct GainRow {
    W times, what;
  };
  struct {
    RowList<Level, i64> levels;
    RowList<GainRow, Gain> gains;
    W paid, progress, title, bosses, price, btnBuy, btnRecharge;
    AwardList items;
  } ui = bound();

 public:
  VIPView() {
    listen<&VIPView::onChange>();
    onClick<&VIPView::buy>(ui.btnBuy);
    onClick<&VIPView::recharge>(ui.btnRecharge);
    ui.levels.onDraw([](Level& row, i64 level) {
      row.name->setText(text("VIP%s", level));
      row.state->setText(level <= reached() ? "已达成" : "");
      row.self->redDot = offersPack(level);
    });
    // The level is ignored because show() reads the selection from the list itself, as pack()
    // does.
    ui.levels.onSelect([this](i64) { show(); });
    ui.gains.onDraw([](GainRow& row, const Gain& gain) {
      row.times->setText(text("%s次", gain.times));
      row.what->setText(std::string(gain.what));
    });
    List levels;
    for (auto& row : rows()) levels.push_back(row.vip_level);
    ui.levels.show(std::move(levels));
  }
  // A player who has reached no level yet starts at level 1.
  void updateView() { choose(std::max<i64>(1, reached())); }
  void jump(std::span<const i64> path) override {
    if (!path.empty()) choose(path[0]);
  }

 private:
  void choose(i64 level) {
    ui.levels.select(level);  // does nothing if a link asks for a level that doesn't exist
    // Read back rather than taken from the argument: after a link to a missing level, the earlier
    // selection still holds, and the list scrolls to that.
    const i64 selected = *ui.levels.selected();
    ui.levels.scrollInto(ui.levels.indexOf(selected));
  }
  static std::span<const VipPrivileges> rows() { return table<VipPrivileges>("VipPrivilegeData").all(); }
  static i64 score() { return myself().numbers(MODULE_TYPE_VIP_PRIVILEGE)[VIP_SCORE]; }
  static i64 reached() { return vipLevelOf(score()); }
  GiftPack pack() const {
    const auto row = packOfLevel(*ui.levels.selected());
    return row ? packOf(myself(), *row) : GiftPack();
  }
  void show() {
    const i64 level = *ui.levels.selected();
    // Always finds a row, as the list was filled from these same rows.
    const auto& row = *std::ranges::find(rows(), level, &VipPrivileges::vip_level);
    constexpr i64 hundredths = 100;                                             // the score counts hundredths of a yuan
    // For example, a deposit of 1000 and a score of 950 give (50 + 99) / 100 = 1 yuan. From a
    // score of 1000 on, the result is zero or negative, which means that the level is reached.
    const i64 missing = (row.deposit - score() + hundredths - 1) / hundredths;  // yuan, rounded up
    ui.progress->setText(missing > 0 ? text("再充值%s元即可成为VIP%s", missing, level) : text("您已享有VIP%s的特权", level));
    // Capped at the deposit, so that the bar of a level long passed is just full.
    ui.paid->setProgress(double(std::min(score(), row.deposit)), double(row.deposit));
    ui.title->setText(text("VIP%s", level));
    std::vector<Gain> gains{
        {row.exp_item_times, "经验灵珠每日次数"}, {row.exp_fuben_times, "经验副本每日加次"}, {row.cailiaofb_times, "材料副本每日加次"}};
    // A level that brings none of a gain gets no row for it, instead of one that says zero times.
    std::erase_if(gains, [](auto& gain) { return !gain.times; });
    ui.gains.show(std::move(gains));
    const auto bosses = ask(Ask::getBossesOfVip{level});
    ui.bosses->setText(bosses.empty() ? "" : "专享BOSS：" + bosses);
    const GiftPack gift = pack();
    ui.items.show(gift.row ? awardsOf(gift.row->item_types, gift.row->item_nums) : std::vector<Item>());
    ui.price->setText(gift.row ? text("%s %s", getFormatNum2(gift.row->price), Money_Name(Money(gift.row->price_type))) : "");
    ui.btnBuy->setVisible(gift.row);
    // Names the level as long as money is missing. A pack with nothing left reads as bought in
    // either case, and the button works only if some are left and the level is reached.
    const std::string buy = missing > 0 ? text("VIP%s可购买", level) : "购  买";
    ui.btnBuy->setText(gift.left ? buy : "已购买");
    ui.btnBuy->setEnabled(gift.left > 0 && missing <= 0);
    ui.btnBuy->flash(offersPack(level));
  }
  void buy() {
    // Fetched again at the tap, so the decision rests on the present facts and not on those of the
    // last show().
    const GiftPack gift = pack();
    if (gift.can)
      request<c2s::buy_gift_pack>(ui.btnBuy, gift.row->id);
    else
      refuse(gift.can);
  }
  void recharge() { TransportUtil::goToRecharge(); }
  void onChange(const Event::FactsChange&) {
    // Brings the states and dots of the rows up to date; the details of the selected level need
    // show() as well.
    ui.levels.redraw();
    show();
  }
};
const View<VIPView> view;
}  // namespace
