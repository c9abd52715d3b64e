/*
 * Lists the pieces that can be got by exchange, and shows the chosen one with its attributes,
 * skills, fight value and price. A click on a row or a jump from elsewhere goes through choose(),
 * after which show() redraws both sides. The rows compare themselves with getStep(), so the list
 * has to be drawn again for the mark to move. What is sent to the server goes through raise(), for
 * the player or the hero as kind.hero says.
 */
#include "core/ui/format.h"
#include "qngame/growth/LegendEquip/SuitExchange.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/SkillRows.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"

namespace {
/// A list of pieces at the left, and the chosen one with its price at the right.
class shenzhuanDH : public GrowthPage<SuitExchange> {
  struct Cell {
    W self, itemBg, select, name, reqLab;
  };
  struct {
    W btnHelp, hechengBtn, s_itemName, s_itembg, fightBG, reqConst1, reqConst2;
    RowList<Cell, SuitExchange::Offer> gemList;
    AttributeRows attrList;
    SkillRows skillList;
  } ui = bound();

 public:
  shenzhuanDH() {
    raisesBy(ui.hechengBtn);
    celebratesBy(Success::BurstAndBlow);
    setTextOutLine(ui.s_itemName);
    ui.attrList.colours = {"#aeaa8a", "#c8c6ba"};
    ui.btnHelp->setIntParam("help", kind.help);
    ui.gemList.onClick([this](const SuitExchange::Offer& offer) { choose(offer.place); });
    ui.gemList.onDraw([this](Cell& cell, const SuitExchange::Offer& offer) {
      auto& icon = addGloabItemToNode(cell.itemBg, {.item_type = offer.made}, {.noEnable = true});
      // The mark needs both: an offer that can be paid for but not worn gets none.
      if (offer.isReady() && offer.canWear) icon.showState(kind.hero ? "common_up_hero.png" : "common_up.png");
      cell.self->redDot = offer.invites();
      cell.name->setText(getItemName(offer.made));
      const bool isCreators = getNewItemType(offer.made) == ITEM_SORT_PG_SZ;
      // The name is drawn with a picture picked by place, 3 giving pangu_duihuan_t3.png, so the
      // places must keep matching the picture files.
      if (isCreators) cell.name->lettering = text("pangu_duihuan_t%s.png", offer.place);
      cell.reqLab->setVisible(isCreators && getEquipItemArrow({myself(), kind.hero}, offer.made));
      cell.select->setVisible(offer.place == getStep().place);
    });
  }
  // Only the first number of the path counts, as a place. An empty path or a place that isn't in
  // the list leaves the choice as it was.
  void jump(std::span<const i64> path) override {
    if (!path.empty() && hasPlace(shown().steps, path.front())) choose(path.front());
  }

 private:
  void show(const SuitExchange& now, const SuitExchange::Offer& offer) override {
    ui.gemList.show(now.steps);
    bringIntoSight(ui.gemList);
    ui.s_itemName->setText(getItemName(offer.made));
    addGloabItemToNode(ui.s_itembg, {.item_type = offer.made});
    ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = getFightFromItemType(offer.made, kind.hero), .hideBg = true});
    ui.attrList.show(offer.nextAttrId, int(characterOf(kind.hero).job));
    // A sort of piece may have no package of its own; the skills are then shown against the normal
    // equipment package.
    const auto package = packageOf(getNewItemType(offer.made), kind.hero);
    ui.skillList.show(offer.made, myself().package(package.value_or(PACKAGE_TYPE_EQUIP_NORMAL)));
    const Demand& material = offer.cost();
    const Demand& price = offer.price();
    // Without a need for material the line is emptied, which also clears the text of the offer
    // shown before.
    ui.reqConst1->setText(material.need ? text("%s：%s", getItemName(material.itemtype), material.text()) : "");
    ui.reqConst2->setText(priceText(price, {.number = getFormatNum, .words = "#cca349"}));
  }
  void raise(const SuitExchange::Offer& offer) override { sendPieceStep(offer, kind.hero); }
};
const GrowthPages<shenzhuanDH> pages;
}  // namespace
