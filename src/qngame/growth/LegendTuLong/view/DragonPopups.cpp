#include "qngame/growth/LegendTuLong/view/DragonPanel.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/changeTipController.h"

namespace {
/// Shows what the first piece for a place is made of, and makes it.
class LegendTuLongCL : public BaseView {
  struct Material {
    W img_clone, txt_count;
  };
  struct {
    W item_4, btn_dz;
    RowList<Material, Demand> materials;
  } ui = bound();
  Open::LegendTuLongCL how;
  Step step;

 public:
  LegendTuLongCL() {
    listen<&LegendTuLongCL::onFacts>();
    onClick<&LegendTuLongCL::make>(ui.btn_dz);
    ui.materials.onDraw([](Material& row, const Demand& demand) {
      addGloabItemToNode(row.img_clone, {.item_type = demand.itemtype});
      row.txt_count->setText(demand.text());
    });
  }
  void updateView(const Open::LegendTuLongCL& wanted) {
    how = wanted;
    show();
  }

 private:
  void onFacts(const Event::FactsChange&) { show(); }
  void show() {
    const Grower who{myself(), how.hero};
    step = stepOfFormula(who, how.item_type);
    const auto worn = who.worn(dragonPackage(how.hero), getEquipPosByItemType(how.item_type));
    std::vector<Demand> materials;
    for (auto& demand : step.demands) {
      if (!demand.itemtype || isMoney(demand.itemtype)) continue;
      if (worn && worn->item_type == demand.itemtype) ++demand.have;  // the worn piece counts, too
      materials.push_back(demand);
    }
    ui.materials.show(std::move(materials));
    addGloabItemToNode(ui.item_4, {.item_type = how.item_type});
  }
  void make() {
    List ids;
    for (auto& demand : ui.materials.data()) {
      if (!demand.met()) return refuse(lackOf(demand.itemtype, "材料不足~"));
      for (i64 id : the<BagController>().getItemsById(demand.itemtype)) ids.push_back(id);
    }
    if (ids.empty()) return;
    constexpr i64 times = 1;
    send<c2s::item_formula>(how.item_type, ids, times, how.hero);
    close();
  }
};
const View<LegendTuLongCL> materials{{.style = Style::Prop}};

/// A dragon-slayer piece can carry an ordinary piece inside it, and then also gives the attributes of that piece. This popup offers to put
/// a better ordinary piece into a worn dragon-slayer piece.
class LegendTuLongQuickCC : public BaseView {
  struct {
    W item_base_1, item_base_2, getDes, fightBG, btnCC;
  } ui = bound();
  Item fresh;       // the ordinary piece
  i64 carrier = 0;  // item_id of the dragon-slayer piece

 public:
  LegendTuLongQuickCC() { onClick<&LegendTuLongQuickCC::inherit>(ui.btnCC); }
  void updateView(const Open::LegendTuLongQuickCC& how) {
    fresh = how.fresh;
    const auto& bag = the<BagController>();
    const bool isGone = fresh.item_id && !bag.getItemDataByItemId(fresh.item_id);
    const auto worn = carrierNow(fresh);
    carrier = worn ? worn->item_id : 0;
    if (!worn || isGone) return close();
    Item result = *worn;
    result.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, fresh.item_type);
    const i64 worth = bag.getEquipAllFightValue(result);
    const i64 gain = powerGainAt(result, {worn->package_type, worn->grid});
    auto& offers = the<changeTipController>();
    if (!offers.admit(offers.toCarry, fresh.item_id, worth)) return close();  // the last such offer was only a short time ago
    addGloabItemToNode(ui.item_base_1, *worn);
    addGloabItemToNode(ui.item_base_2, result);
    const auto name = bag.getEquipNameByItemData({.item_type = fresh.item_type, .exdata = result.exdata});
    const std::string_view whose = isHeroPackage(worn->package_type) ? "英雄" : "";
    ui.getDes->setText(text("%s获得：%s<br/>%s", whose, Color::getRedTxt(name), Color::getGreenTxt(text("战力 +%s", gain))));
    ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = worth, .hideBg = true});
  }
  void onStepAside() override { the<changeTipController>().noteTimeout(changeTipController::toCarry); }

 private:
  void inherit() {
    the<changeTipController>().forgetOffer(changeTipController::toCarry);  // so that the next such offer need not wait
    const auto use = the<BagController>().getEquipUsedData(fresh);
    if (use.package && isHeroPackage(*use.package))
      send<c2s::hero_item_inherit>(carrier, fresh.item_id);
    else
      send<c2s::item_inherit>(carrier, fresh.item_id);
    close();
  }
};
const View<LegendTuLongQuickCC> quick{{.order = UI_ORDER_USE, .comes = Comes::InTurn, .stays = 15, .allwayAlive = true}};

/// Shows a dragon-slayer piece that was just put on, or that now carries another ordinary one.
class LegendTuLongSuc : public BaseView {
  struct {
    W cdFlag, ccFlag, effectNode, name, roleBgD, roleBgT;
  } ui = bound();

 public:
  void updateView(const Open::LegendTuLongSuc& how) {
    const i64 carried = how.item.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP];  // the ordinary piece that this dragon-slayer piece carries
    const bool isSmallPiece = getEquipPosByItemType(how.item.item_type) > POSITION_ARMOR;  // neither weapon nor armour
    constexpr int lightAbove = 79264, lightBelow = 79263;
    ui.cdFlag->setVisible(!how.inherited);
    ui.ccFlag->setVisible(how.inherited);
    dealTheEffectShow(ui.effectNode, how.item.item_type);
    const bool isCarriedPieceNew = how.inherited && carried;  // the dragon-slayer piece itself was worn before
    const i64 gained = isCarriedPieceNew ? carried : how.item.item_type;
    const auto name = isCarriedPieceNew ? the<BagController>().getEquipNameByItemData({.item_type = gained, .exdata = how.item.exdata})
                                        : getItemName(gained);
    ui.name->setText(text("获得：%s", Color::getRedTxt(name)));
    ui.roleBgD->loop(isSmallPiece ? lightBelow : 0);
    ui.roleBgT->loop(isSmallPiece ? lightAbove : 0);
  }
};
const View<LegendTuLongSuc> success{{.order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
