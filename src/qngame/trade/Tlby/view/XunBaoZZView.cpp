#include "core/data/language.h"
#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/trade/Record/RecordController.h"
#include "qngame/trade/Tlby/TlbyController.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

/// What the number of draws brings: a prize a tier, and wishes.
namespace {
using namespace TlbyConst;
Hunt hunt() { return Hunt(myself()); }
std::string timeLeft() {
  return hunt().stage() ? text("<font align='center'>活动时间：<font color='#4fb417'>剩余%s</font></font>",
                               Time::getRemainTime5(hunt().getTlmbOverTime()))
                        : "<font align='center'>寻宝活动尚未开启</font>";
}
Item wishOf(i64 prize) {
  const auto row = hunt().row();
  return row ? awardsOf(row->wish_types, row->wish_nums)[size_t(prize - 1)] : Item();  // none while a lost line comes back
}

/// The next tier's prize beside the player, who wears the first divine pieces where there are none yet.
class XunBaoZZView : public BaseView {
  struct {
    W spAward, lab_name, fight, probar, lab_pro, lab_pro2, btn, lab_finish, lastTime, roleNode, btnPreview;
  } ui = bound();
  Timer clock = every(1, [this] { ui.lastTime->setText(timeLeft()); });

 public:
  XunBaoZZView() {
    listen<&XunBaoZZView::onFacts>();
    onClick<&XunBaoZZView::take>(ui.btn);
    onClick<&XunBaoZZView::preview>(ui.btnPreview);
  }
  void updateView() {
    const auto tiers = hunt().tiers();
    const i64 next = hunt().getNotHaveGetTLMBStage();
    ui.lastTime->setText(timeLeft());
    showFigure();
    ui.btn->setVisible(next);
    ui.probar->setVisible(next);
    ui.lab_finish->setVisible(!next && !tiers.empty());
    ui.lab_pro2->setText("");
    if (tiers.empty()) return;
    const auto& tier = tiers[next ? size_t(next - 1) : tiers.size() - 1];
    const Item prize = awardsOf(tier.prize_types, tier.prize_nums)[0];
    addGloabItemToNode(ui.spAward, prize);
    ui.lab_name->setText(getItemNameTxt(prize.item_type));
    const auto data = getItemData(prize.item_type);
    ui.fight->setVisible(data && !data->attribute_id.empty());
    if (ui.fight->visible)
      ui.fight->own<widgetFightValue>().updateFight({.attrIds = List(data->attribute_id.begin(), data->attribute_id.end())});
    const i64 draws = hunt()[HUNT_DRAWS], left = std::max<i64>(tier.req_times - draws, 0);
    ui.probar->setProgress(double(std::min(draws, tier.req_times)), double(tier.req_times));
    ui.probar->setText(text("%s/%s", draws, tier.req_times));
    if (next) ui.lab_pro2->setText(text("<font align='center' color = %s>再寻宝%s次可领取</font>", left ? "#ff0000" : "#00ff00", left));
    ui.btn->flash(!left);
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  void showFigure() {
    const auto lookOf = [](i64 pos) {
      const auto piece = getItemData(divinePieceAt(pos));
      return piece ? piece->animation : 0;
    };
    const auto& me = the<MainPlayData>();
    const auto look = the<RoleController>().dealTheNeedViewData(me.playerId);
    RoleShow figure{.bodyId = lookOf(POSITION_ARMOR), .weaponId = lookOf(POSITION_WEAPON), .dl = look ? look->douliId : 0, .sex = me.sex};
    figure.scale = 0.9f;
    figure.dp = lookOf(11), figure.mj = lookOf(12);
    if (myself().openDay() >= SHOW_OPEN_DAY) figure.rexueMJ = lookOf(14), figure.rexueZQ = lookOf(15);
    addRoleShowOnView(ui.roleNode, figure);
  }
  void take() {
    const i64 next = hunt().getNotHaveGetTLMBStage();
    if (hunt().stateOf(next) != Claim::Ready) return the<TipController>().showTip("寻宝次数未达要求");
    send<c2s::take_xb_times_prize>(next);
  }
  void preview() { the<ViewManager>().open("TlbyZZAwardTip"); }
};
const View<XunBaoZZView> supreme;

/// Wishes around a wheel, and a box for each tier of draws.
class xunBaoBZView : public BaseView {
  struct Box {
    W self, icon, desc, pro;
  };
  struct Wish {
    W self, icon, isget;
  };
  struct {
    RowList<Box, i64> boxes;  // tiers
    RowList<Wish, i64> wishes;
    FindList msg;
    W lastTime, lab_count, lab_every, btn_xy, btnHelp;
  } ui = bound();
  Timer clock = every(1, [this] { ui.lastTime->setText(timeLeft()); });

 public:
  xunBaoBZView() {
    using Me = xunBaoBZView;
    listen<&Me::onFacts, &Me::onRecord>();
    on<Event::ModuleInfoChange, MODULE_TYPE_XBXT_DATA, &Me::showNextBox>();
    onClick<&Me::wish>(ui.btn_xy);
    onClick<&Me::help>(ui.btnHelp);
    ui.boxes.onDraw([](Box& box, i64 tier) { draw(box, tier); });
    ui.boxes.onClick([](i64 tier) {
      if (hunt().stateOf(tier) == Claim::Ready) return send<c2s::take_xb_times_prize>(tier);
      open(Open::xunBaoAwardTip{tier});
    });
    ui.wishes.onDraw([](Wish& cell, i64 prize) {
      addGloabItemToNode(cell.icon, wishOf(prize), {.bgPath = "common_item_high_bg_8.png"});
      cell.isget->setVisible(hunt().isWished(prize));
    });
    the<RecordController>().clearRecordByType(RECORD_TYPE_XUNBAO_XY);
    the<RecordController>().queryRecordInfo(RECORD_TYPE_XUNBAO_XY);
  }
  void updateView() {
    showNow();
    showNextBox();
  }

 private:
  /// The first that can be taken, else the next to be reached.
  void showNextBox() {
    const auto tiers = ui.boxes.data();
    if (tiers.empty()) return;
    for (const Claim wanted : {Claim::Ready, Claim::Locked})
      if (const auto box = std::ranges::find(tiers, wanted, [](i64 tier) { return hunt().stateOf(tier); }); box != tiers.end())
        return ui.boxes.scrollTo(size_t(box - tiers.begin()));
    ui.boxes.scrollToEnd();
  }
  void onFacts(const Event::FactsChange&) { showNow(); }
  void showNow() {
    std::vector<i64> tiers(hunt().tiers().size()), prizes(hunt().row() ? hunt().row()->wish_types.size() : 0);
    for (size_t i = 0; i < tiers.size(); ++i) tiers[i] = i64(i) + 1;
    for (size_t i = 0; i < prizes.size(); ++i) prizes[i] = i64(i) + 1;
    ui.boxes.show(std::move(tiers));
    ui.wishes.show(std::move(prizes));
    ui.lab_count->setText(text("已寻宝%s次", hunt()[HUNT_DRAWS]));
    ui.lab_every->setText(text("每寻宝%s次可许愿一次", XBXY_COUNT));
    ui.btn_xy->flash(hunt().wishesLeft() > 0);
    ui.lastTime->setText(timeLeft());
  }
  static void draw(Box& box, i64 tier) {
    const auto tiers = hunt().tiers();
    if (size_t(tier) > tiers.size()) return;
    const i64 from = tier > 1 ? tiers[size_t(tier - 2)].req_times : 0, to = tiers[size_t(tier - 1)].req_times;
    const Claim claim = hunt().stateOf(tier);
    box.icon->setPictureName(claim == Claim::Taken ? "yctg_box_open.png" : "yctg_box_close.png");
    box.desc->setText(claim == Claim::Taken   ? "<font align=center color='#aeaa8a'>已领取</font>"
                      : claim == Claim::Ready ? "<font align=center color='#43e428'>可领取</font>"
                                              : text("<font align=center>%s</font>", to));
    box.pro->setProgress(double(std::clamp<i64>(hunt()[HUNT_DRAWS] - from, 0, to - from)), double(to - from));
    box.self->flash(claim == Claim::Ready);
  }
  void onRecord(const Event::Record_Data_Change& e) {
    constexpr size_t shown = 20;
    if (e.type != RECORD_TYPE_XUNBAO_XY) return;
    auto finds = findingsOf(the<RecordController>().getRecordInfo(RECORD_TYPE_XUNBAO_XY), "许到");
    finds.resize(std::min(finds.size(), shown));
    ui.msg.show(std::move(finds));
  }
  void wish() {
    if (!hunt().wishesLeft()) return the<TipController>().showTip("寻宝次数不足");
    send<c2s::take_xycj_prize>();
  }
  void help() { the<TipController>().showTextTips(lang(586)); }
};
const View<xunBaoBZView> wishing;

class xunBaoAwardTip : public BaseView {
  struct {
    AwardList awards;
  } ui = bound();

 public:
  void updateView(const Open::xunBaoAwardTip& how) {
    const auto tiers = hunt().tiers();
    if (how.tier < 1 || how.tier > i64(tiers.size())) return;
    const auto& tier = tiers[size_t(how.tier - 1)];
    ui.awards.show(awardsOf(tier.prize_types, tier.prize_nums));
  }
};
const View<xunBaoAwardTip> tierTip{{.order = UI_ORDER_TIP, .style = Style::Prop}};

class TlbyZZAwardTip : public BaseView {
  struct {
    W lab_des1, lab_des2;
    AwardList awardlist;
  } ui = bound();

 public:
  void updateView() {
    const auto row = hunt().row();
    if (!row) return;
    ui.lab_des1->setText(text("<font align='center'>%s限时概率提升</font>", getItemNameTxt(row->up_item_type)));
    ui.lab_des2->setText(text("<font align='center'>还剩%s</font>", Time::getRemainTime5(hunt().getTlmbOverTime())));
    ui.awardlist.show(itemsOf(row->preview_types, row->preview_nums));
    for (size_t i = 0; i < row->preview_types.size(); ++i)
      if (row->preview_types[i] == row->up_item_type) ui.awardlist.cells()[i]->own<ItemCell>().showState("common_up.png");
  }
};
const View<TlbyZZAwardTip> preview{{.order = UI_ORDER_TIP, .style = Style::Prop}};

/// Eight prizes around an arrow, which stops at the one that the server has picked.
class TlbyBoxView : public BaseView {
  struct Prize {
    W icon, flag;
  };
  struct {
    RowList<Prize, i64> prizes;
    W arrow, count, condition, btnEnter;
  } ui = bound();
  i64 box = 1;

 public:
  TlbyBoxView() {
    listen<&TlbyBoxView::onPicked>();
    onClick<&TlbyBoxView::enter>(ui.btnEnter);
    ui.prizes.onDraw([](Prize& cell, i64 prize) {
      const Item item = wishOf(prize);
      addGloabItemToNode(cell.icon, item).showState(the<BagController>().getIconPathByItemTypeId(item.item_type));
      cell.flag->setVisible(hunt().isWished(prize));
    });
  }
  void updateView(const Open::TlbyBoxView& how) {
    box = how.box;
    const auto row = hunt().row();
    ui.count->setText("<font align=center>开启8次奖励全部拿走</font>");
    ui.condition->setText("<font align=center color='#969696'>次数通过寻龙秘宝获得</font>");
    const bool reached = row && box >= 1 && box <= i64(row->box_counts.size()) && hunt()[HUNT_DRAWS] >= row->box_counts[size_t(box - 1)];
    ui.btnEnter->setEnabled(reached && hunt().stateOf(box) != Claim::Taken);
    ui.prizes.show(row ? std::vector<i64>{1, 2, 3, 4, 5, 6, 7, 8} : std::vector<i64>());
  }

 private:
  void enter() { send<c2s::take_xb_times_prize>(box); }
  void onPicked(const Event::WishedFor& e) {
    constexpr double turns = 3, share = 45, middle = 23;
    ui.btnEnter->setEnabled(false);
    ui.arrow->rotation = 0;
    ui.arrow->runAction(Action::sequence({Action::rotateBy(2.5, 360 * turns + share * double(e.prize - 1) - middle).smooth(),
                                          Action::call(guard([this] { ui.prizes.redraw(); }))}));
  }
};
const View<TlbyBoxView> boxDraw{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Prop}};
}  // namespace
