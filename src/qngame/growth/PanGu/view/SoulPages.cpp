/*
 * Two pages about the souls: one shows what is worn in the six places and puts on better souls
 * from the bag, the other makes and raises them. The first reads the player's package again at
 * each FactsChange event and keeps no copy of it. The second gets the step of the chosen place
 * from GrowthPage; a click in its list chooses another place, and its button leads to raise, which
 * sends the step.
 */
#include "core/ui/format.h"
#include "qngame/growth/PanGu/GodSouls.h"
#include "qngame/growth/PanGu/PanGuController.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/Cells.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemAttributes.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// The best soul in the bag for that place, if it is better than the worn one; otherwise an item without an item_type.
Item offeredFor(i64 place) {
  // An item must belong to the place, have a higher type than the best so far and be better than
  // the worn one. The comparison is strict, so among equal types the first found stays. If the bag
  // holds types 101, 103 and 103 for the place, all of them better, the first 103 is returned.
  const auto& bag = the<BagController>();
  Item best{};
  for (auto& item : getItemsByEquipType(ITEM_SORT_PG_SH))
    if (getEquipPosByItemType(item.item_type) == place && item.item_type > best.item_type)  // a higher level has a higher item type
      if (const auto use = bag.getEquipUsedData(item); use.package == PACKAGE_TYPE_PG_SH && use.isBetter) best = item;
  return best;
}

/// The six souls, with the attributes of each and of their suit.
class PanGuShenHunChildView_1 : public BaseView {
  struct Place {
    W self, pingtu, icon, tier, name;
  };
  struct {
    W suitattrLab, fight_bg;
    AttributeRows curAtrrList, lv1;
    RowList<Place, i64> places;
  } ui = bound();

 public:
  PanGuShenHunChildView_1() {
    listen<&PanGuShenHunChildView_1::onFacts>();
    ui.curAtrrList.colours = {"#a7805d", "#e1e1e1"};
    ui.places.onDraw([](Place& row, i64 place) {
      // An empty place still gets a picture: the first soul for it, greyed, with its level in the
      // pale colour.
      const auto soul = wornAt(place);
      const i64 type = soul ? soul->item_type : firstSoulFor(place);
      addGloabItemToNode(row.icon, {.item_type = type}, {.noEnable = true});
      row.icon->grey = row.pingtu->grey = !soul;
      row.pingtu->setPictureName(text("pingtu%s.png", place));
      row.tier->setText(text("<font color='%s'>%s<br/>阶</font>", soul ? "#0bff26" : "#e1e1e1", getEquipLevelByItemType(type)));
      row.name->setText(std::string(nth(godSoulPlaces, place)));
      row.name->lettering = text("pgShenhui_name%s.png", place);
      // The dot asks the same function as the click below, so a dot means that a click puts
      // something on.
      row.self->redDot = offeredFor(place).item_type != 0;
    });
    // A better soul takes precedence over the tips. It is looked up again at the click, because
    // the bag may have changed since the row was drawn.
    ui.places.onClick([](i64 place) {
      if (const Item better = offeredFor(place); better.item_type) return the<BagController>().equipPutOn(better);
      const auto soul = wornAt(place);
      the<TipController>().showItemCommTips(soul ? *soul : Item{.item_type = firstSoulFor(place)});
    });
  }
  void updateView() { refresh(); }

 private:
  // The result is empty if nothing is worn there, so callers test it before they use it.
  static Found<Item> wornAt(i64 place) { return Grower{myself()}.worn(PACKAGE_TYPE_PG_SH, place); }
  static i64 firstSoulFor(i64 place) { return getTheLegendEquipIdByRules(ITEM_SORT_PG_SH, place, 1); }
  void onFacts(const Event::FactsChange&) { refresh(); }
  void refresh() {
    const int job = int(the<MainPlayData>().job);
    // The ids of all worn souls go into one list for the attribute rows, while their fight values
    // are summed one by one.
    List ids;
    i64 power = 0, lowest = 0;  // lowest: the item type of the soul with the lowest level, which decides about the suit
    for (auto& [place, soul] : myself().package(PACKAGE_TYPE_PG_SH)) {
      for (i64 id : getItemAttributes(soul.item_type)) {
        ids.push_back(id);
        power += fightCapacity(id, job);
      }
      // Types are compared by their levels, not directly, since souls of different places have
      // different types. The test for zero takes the first soul. With levels 3, 2 and 2, the
      // second soul is kept, because an equal level doesn't replace it.
      if (!lowest || getEquipLevelByItemType(soul.item_type) < getEquipLevelByItemType(lowest)) lowest = soul.item_type;
    }
    ui.places.show({1, 2, 3, 4, 5, 6});
    ui.curAtrrList.show(ids, job);
    ui.fight_bg->own<widgetFightValue>().updateFight({.showFightValue = power});
    constexpr i64 anyPlace = 1;
    const i64 soulOfSuit = lowest ? lowest : firstSoulFor(anyPlace);  // without souls, the first suit is shown as an aim
    // Both lookups can come back empty; showSuit is then skipped and the suit's widgets keep what
    // they showed.
    const auto soul = getItemData(soulOfSuit);
    if (const auto suit = soul ? getSuitEquipAttr(soul->suit_idx) : nullptr) showSuit(*suit);
  }
  void showSuit(const SuitTypeData& suit) {
    // This counts worn souls, whatever their level. If the suit needs 6 and 4 are worn, the text
    // is (4/6) and the attributes are grey; from 6 on they get their usual colours.
    const i64 have = std::ssize(myself().package(PACKAGE_TYPE_PG_SH));
    const bool complete = have >= suit.equip_num;
    // Places without a name in godSoulPlaces are skipped, because nth needs a valid place.
    std::string places;
    for (const i64 place : suit.suit_pos)
      if (hasPlace(godSoulPlaces, place))
        places += text("<font color=%s>%s</font>  ", wornAt(place) ? "#00ff00" : "#737374", nth(godSoulPlaces, place));
    ui.suitattrLab->setText(text("%s%s<br/>%s", suit.name, setTextColorExp(text("(%s/%s)", have, suit.equip_num), complete), places));
    const AttrShow how{
        .job = int(the<MainPlayData>().job), .colorName = complete ? "#a7805d" : "#737374", .colorValue = complete ? "#e1e1e1" : "#737374"};
    ui.lv1.show(getTheAttrFormatTable(suit.attribute_id, how), how);
  }
};
const View<PanGuShenHunChildView_1> overview;

/// Makes and raises the souls of all six places.
class PanGuShenHunChildView_2 : public GrowthPage<GodSouls> {
  struct Box {
    W self, icon, labname;
  };
  struct {
    W btnFusion, getAccess, lab_noEquip, labnum, lab_req1, lab_req2;
    Box equipBox, equipBox2;
    RowList<PieceCell, PieceStep> list1;
  } ui = bound();

 public:
  PanGuShenHunChildView_2() {
    raisesBy(ui.btnFusion);
    celebratesBy(Success::BurstAndBlow);
    constexpr i64 usualWays = 10558;
    // The step is read at the click, so the sources belong to the item that the currently chosen
    // place needs.
    ui.getAccess->clicked = [this] { showSourcesOf(ui.getAccess, getStep().cost().itemtype, usualWays); };
    ui.list1.onClick([this](const PieceStep& step) { choose(step.place); });
    ui.list1.onDraw([this](PieceCell& cell, const PieceStep& step) { cell.show(step, step.place == getStep().place); });
  }

 private:
  // Demands are told apart by the words of their refusal. This text must equal the one given where
  // the demand is made, or show leaves lab_req2 empty.
  static bool isGodPower(const Demand& demand) { return demand.refusal.why == "盘古神力等级不足"; }
  static void fill(Box& box, i64 item_type) {
    addGloabItemToNode(box.icon, {.item_type = item_type});
    box.labname->setText(getItemNameTxt(item_type));
  }
  // Works in stages, from what is valid for each step to what only some have: without a soul it
  // stops after hiding the boxes, and at the top level before it reads a cost.
  void show(const GodSouls& now, const PieceStep& step) override {
    const bool hasSoul = step.made;
    ui.lab_noEquip->setVisible(!hasSoul);
    ui.btnFusion->setVisible(hasSoul);
    ui.equipBox.self->setVisible(hasSoul);
    ui.equipBox2.self->setVisible(hasSoul && !step.top);
    ui.list1.show(hasSoul ? now.steps : std::vector<PieceStep>());
    // Cleared before the early returns below, so that no text of a formerly chosen place remains.
    for (W line : {ui.labnum, ui.lab_req1, ui.lab_req2}) line->setText("");
    if (!hasSoul) return;
    fill(ui.equipBox, step.made);
    ui.btnFusion->setText(step.top ? "已满级" : step.isWorn() ? "升 阶" : "合 成");
    if (step.top) return ui.btnFusion->setEnabled(false);
    // The second box shows the item that the step uses up, with its amount in labnum.
    fill(ui.equipBox2, step.cost().itemtype);
    ui.labnum->setText(step.cost().text());
    ui.lab_req1->setText(priceText(step.price()));
    // Not each step has to demand god power; without such a demand, the line stays empty.
    const auto power = std::ranges::find_if(step.demands, isGodPower);
    if (power == step.demands.end()) return;
    const auto& levels = the<PanGuController>();
    ui.lab_req2->setText(text("盘古神力：%s", setTextColorExp(text("%s阶/%s阶", levels.getThePanGuJieAndStar(power->have).tier,
                                                                   levels.getThePanGuJieAndStar(power->need).tier),
                                                              power->met())));
  }
  void raise(const PieceStep& step) override { sendPieceStep(step, OfPlayer); }
};
const GrowthPages<PanGuShenHunChildView_2> pages;
}  // namespace
