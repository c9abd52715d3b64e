/*
 * Defines the god power window with its nested tabs, and the pages that show the creator's
 * equipment and its suits. Tabs refer to views by name, and some of these views are tab windows
 * themselves. Both pages get their pieces from pieceAt, which gives a substitute for an empty
 * place, so that a name, a look and a suit can be shown before anything is worn. Changed facts
 * redraw the slots, while the figure is set when the page is updated.
 */
#include "core/ui/tabs.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/SuitTip.h"
#include "qngame/shared/tips/view/FittedArea.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// clang-format off
const TabWindow windows[] = {
    {{.name = "PanGuBaseView", .sys_id = {SYS_PANGU}}, Frame::Window, "盘古神力", {
        {"盘古", "PanGuEquipPageView", 100610000},
        {"神魂", "PanGuShenHunPageView", 100620000},
        {"神力", "PanGuShenLiView", 100630000}}},
    {{.name = "PanGuEquipPageView"}, Frame::Menu, "", {
        {"盘古", "PanGuEquipChildView_1"},
        {"升级", "PanGuEquipChildView_3", 100611000},
        {"兑换", "PanGuEquipChildView_2", 100612000}}},
    {{.name = "PanGuShenHunPageView"}, Frame::Menu, "", {
        {"神魂", "PanGuShenHunChildView_1"},
        {"升阶", "PanGuShenHunChildView_2", 100622000}}},
};
// clang-format on

Item pieceAt(i64 place) {  // the worn piece; if none is worn, the first one for this place, without an item_id
  const auto worn = Grower{myself()}.worn(PACKAGE_TYPE_PG_SZ, place);
  return worn ? *worn : Item{.item_type = getTheLegendEquipIdByRules(ITEM_SORT_PG_SZ, place, 1)};
}

/// The player's figure in the creator's equipment, with the worn pieces around it.
class PanGuEquipChildView_1 : public BaseView {
  struct Slot {
    W icon, item_bg;
  };
  struct {
    W btnSuit, typeEffect, effectNode;
    RowList<Slot, i64> left, right;
  } ui = bound();

 public:
  PanGuEquipChildView_1() {
    listen<&PanGuEquipChildView_1::onFacts>();
    ui.btnSuit->clicked = [] { the<ViewManager>().open("PanGuEquipSuit"); };
    for (auto* side : {&ui.left, &ui.right})
      side->onDraw([](Slot& slot, i64 place) {
        const Item piece = pieceAt(place);
        // Only the item_id tells a worn piece from the substitute, which has an item_type as well.
        // For a substitute the icon stays empty, and just its name is used.
        const bool worn = piece.item_id;
        addGloabItemToNode(slot.icon, worn ? piece : Item{}, {.noEnable = !worn, .hidItemEffect = true, .bgPath = ""});
        std::string name = getItemName(piece.item_type);
        const bool isMain = place == POSITION_WEAPON || place == POSITION_ARMOR;
        // Keeps the part of the name before the dot. Without a dot, find returns npos and substr
        // keeps the whole name.
        slot.item_bg->setText(worn ? "" : name.substr(0, name.find("·")));
        slot.item_bg->lettering = worn ? "" : text("%s_equip_%s.png", isMain ? "normal" : "pg", place);
      });
  }
  void updateView() {
    constexpr int light = 78973;
    ui.typeEffect->loop(ifPictured(light));
    // An empty place for weapon or armour gives the look of its first piece, so the figure appears
    // in the creator's equipment even if none is worn.
    const auto lookOf = [](i64 place) { return wornLook(pieceAt(place).item_type, the<MainPlayData>().job); };
    addRoleShowOnView(ui.effectNode,
                      {.bodyId = lookOf(POSITION_ARMOR), .weaponId = lookOf(POSITION_WEAPON), .sex = the<MainPlayData>().sex});
    showPieces();
  }

 private:
  void onFacts(const Event::FactsChange&) { showPieces(); }
  void showPieces() {
    ui.left.show({1, 3, 5, 7, 9});  // places of equipment
    ui.right.show({2, 4, 6, 8, 10});
  }
};
const View<PanGuEquipChildView_1> overview;

class PanGuEquipSuit : public BaseView {
  struct {
    W area, show_list;
  } ui = bound();
  // Must be declared after ui, because members are initialized in order of declaration and this
  // one uses ui.area.
  FittedArea fitted{root(), *ui.area};

 public:
  void updateView() {
    constexpr i64 piecesOfOtherSuits[] = {POSITION_HELMET, POSITION_NECKLACE};  // one of each suit to which the weapon doesn't belong
    List others;                                                                // the ids of these suits
    for (const i64 place : piecesOfOtherSuits)
      if (const auto piece = getItemData(pieceAt(place).item_type)) others.push_back(piece->suit_idx);
    ui.show_list->own<widgetSuitTip>().updateSuitInfo(
        {.item_type = pieceAt(POSITION_WEAPON).item_type, .suitIds = others, .isDress = true, .isOutline = true});
    fitted.fit(*ui.show_list);
  }
};
const View<PanGuEquipSuit> suits{{.style = Style::Prop}};
}  // namespace
