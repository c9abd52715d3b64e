#include "core/data/language.h"
#include "core/ui/motion.h"
#include "platform/draw/pictures.h"
#include "qngame/growth/LegendEquip/DivineSuit.h"
#include "qngame/growth/LegendEquip/view/NextPiece.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The pieces of a set at the left, and the chosen one with its next level and the price at the right.
class shenzhuanBase : public GrowthPage<DivineSuit> {
  struct Cell {
    W self, icon, select;
  };
  struct {
    W tips, btnFusion, getAccess, rlab_name, img_fight_right, typeEffect, imgeff, imgeff2, nextPiece;
    RowList<Cell, DivineSuit::Piece> equipList;
  } ui = bound();

 public:
  shenzhuanBase() {
    raisesBy(ui.btnFusion);
    celebratesBy(Success::BurstAndBlow);
    setTextOutLine(ui.rlab_name);
    ui.tips->setIntParam("help", kind.help);
    onClick<&shenzhuanBase::showPieceSources>(ui.getAccess);
    if (kind.areGuardians) runArrowAction(ui.imgeff, {.x = 0, .y = 10});
    constexpr int light = 78973;
    if (isCreators()) ui.typeEffect->loop(ifPictured(light));
    ui.equipList.onClick([this](const DivineSuit::Piece& piece) { choose(piece.place); });
    ui.equipList.onDraw([this](Cell& cell, const DivineSuit::Piece& piece) {
      addGloabItemToNode(cell.icon, piece.item, {.noEnable = true});
      cell.icon->grey = !piece.item.item_id;
      cell.self->redDot = piece.isReady();
      const bool isChosen = piece.place == getStep().place;
      cell.select->setVisible(isChosen);
      cell.icon->scale = isChosen ? 1.2f : 1;
    });
  }

 private:
  void show(const DivineSuit& now, const DivineSuit::Piece& piece) override {
    const bool isOwned = piece.item.item_id;
    constexpr size_t fitBelowEachOther = 4;
    ui.equipList->columns = now.steps.size() <= fitBelowEachOther ? 1 : 2;
    ui.equipList.show(now.steps);
    bringIntoSight(ui.equipList);
    ui.rlab_name->setText(getItemName(piece.item.item_type));
    showLook(piece.item);
    ui.nextPiece->own<NextPiece>().show(piece.raised, piece, isOwned && !piece.top);
    ui.img_fight_right->own<widgetFightValue>().updateFight(
        {.showFightValue = getFightFromItemType(piece.item.item_type, kind.hero), .hideBg = true});
    ui.btnFusion->setVisible(!piece.top);
    ui.btnFusion->setText(isOwned ? "合 成" : "前往兑换");
  }
  /// Whether the page is that of the creator's equipment.
  bool isCreators() const { return kind.sort == ITEM_SORT_PG_SZ; }
  /// Shows the piece by its effect, or by its icon if it has none. Of guardians, the owner may bring paintings.
  void showLook(const Item& piece) {
    const auto painting = text("ui/jpg/shsz/%s.png", piece.item_type / 10000);
    const bool hasPainting = kind.areGuardians && the<Pictures>().has(painting);
    ui.imgeff2->setPictureName(hasPainting ? painting : "");
    const auto row = getItemData(piece.item_type);
    const i64 look = row ? row->animation : 0;
    if (isCreators()) return showCreatorsPiece(piece, look);
    if (kind.areGuardians)
      addGloabItemToNode(ui.imgeff, piece, {.noEnable = true}).root().setVisible(!hasPainting);
    else
      showByEffect(ui.imgeff, piece, look, {});
  }
  /// The effects of weapons and clothes show a whole person, who stands at another place in each of the two. Without pictures, the client
  /// would draw a wrong sword for an effect, so the icon is shown instead.
  void showCreatorsPiece(const Item& piece, i64 look) {
    const i64 place = getEquipPosByItemType(piece.item_type);
    const bool isWeapon = place == POSITION_WEAPON;
    const bool areClothes = place == POSITION_ARMOR;
    const i64 effect = isWeapon || areClothes ? effectOfWorn(piece.item_type, characterOf(kind.hero).sex) : look;
    showByEffect(ui.imgeff, piece, effect, {.pictureX = isWeapon ? 180.f : 0, .pictureY = areClothes ? -130.f : 0});
  }
  void raise(const DivineSuit::Piece& piece) override {
    send<c2s::item_upgrade>(kind.package, piece.item.item_id, materialsOf(piece), kind.hero);
    the<TipController>().addBagAddItemCach(piece.raised);  // shows the piece large once it has come
  }
  void refused(const DivineSuit::Piece& piece) override {
    const bool isOwned = piece.item.item_id;
    if (isOwned) return refuse(piece);
    // The button says 前往兑换 for a missing piece, and leads to where the player can exchange something for it.
    const i64 type = piece.item.item_type;
    const i64 day = SuitExchange::dayOf(kind.exchange, type);
    if (!day) return the<TipController>().showTextTips(lang(kind.exchange.help));  // explains where else the piece can be found
    if (myself().openDay() < day) return the<TipController>().showTip(text("开服第%s天可兑换", day));
    TransportUtil::split_event_by_str(text("%s,%s", kind.exchange.command, SuitExchange::placeOf(kind.exchange, type)));
  }
  void showPieceSources() {
    constexpr i64 usualWays = 10233;
    showSourcesOf(ui.getAccess, getStep().item.item_type, usualWays);
  }
};
const GrowthPages<shenzhuanBase> pages;
}  // namespace
