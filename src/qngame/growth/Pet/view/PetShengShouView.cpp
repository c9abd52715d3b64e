/*
 * Fills the page of the holy beasts and sends the requests to activate, raise or wear one. Clicks
 * in the strip and jump() both end in choose(), and code that needs the current choice reads it
 * back with getStep(). show() then draws the chosen beast from the record it is given, and leaves
 * the model alone unless the type has changed. raise() and wear() send messages and draw nothing
 * themselves.
 */
#include "qngame/growth/Pet/PetController.h"
#include "qngame/growth/Pet/view/lines.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/TierPicture.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/tipViews.h"

namespace {
/// The page of the holy beasts: a strip of all of them, and what the chosen one gives and costs.
class PetShengShouView : public GrowthPage<HolyBeasts> {
  struct Icon {
    W self, icon, name, flag, select;
  };
  struct {
    W curPetName, curPetQuality, petModelNode, actState, btnHH, attrText_1, attrText_2, plasyBG, fightBG, petDes, req_str, reqItem, btnUp;
    RowList<Icon, PetSkin> petSkinList;
  } ui = bound();
  i64 shownType = 0;  // the type of the beast whose model the page shows

 public:
  PetShengShouView() {
    raisesBy(ui.btnUp);
    onClick<&PetShengShouView::wear>(ui.btnHH);
    ui.petSkinList.onClick([this](const PetSkin& beast) { choose(beast.place); });
    ui.petSkinList.onDraw([this](Icon& row, const PetSkin& beast) {
      row.icon->setPictureName(text("pet_icon_%s.png", beast.type));
      row.name->setText(std::string(getPetType(beast.type)->name));
      row.name->lettering = text("pet_type_name_2_%s.png", beast.type);
      row.icon->grey = !beast.level;
      row.self->redDot = beast.isReady();
      row.flag->setVisible(beast.shown);
      row.select->setVisible(beast.place == getStep().place);
    });
  }
  // Takes the beast's place in the strip as the first number, not its type, just as a click in the
  // strip does.
  void jump(std::span<const i64> path) override {
    if (!path.empty()) choose(path[0]);
  }

 private:
  void show(const HolyBeasts& now, const PetSkin& beast) override {
    if (!beast.type) return;  // an owner's table may have no pets of this sort
    const auto type = getPetType(beast.type);
    ui.petSkinList.show(now.steps);
    ui.curPetName->setPictureName(text("pet_type_name_1_%s.png", beast.type));
    ui.curPetName->setText(std::string(type->name));
    showQuality(ui.curPetQuality, *type);
    showTier(ui.actState, beast.level);
    // A beast that isn't worn gets the offer to send it out. A worn one is named as fighting while
    // the pet is out, and otherwise as mere looks.
    ui.btnHH->setText(!beast.shown ? "出  战" : now.isOut ? "出战中" : "幻化中");
    ui.btnHH->grey = !beast.level;
    ui.petDes->setText(std::string(type->desc));
    ui.attrText_1->setText(ownerText({beast.attrId}));
    ui.attrText_2->setText(petText({beast.petAttrId}, palsyLine(type->palsy_rate)));
    // The rate is in hundredths of a percent, so 500 shows as 5%.
    ui.plasyBG->setText(text("麻痹%s%%", type->palsy_rate / 100));
    ui.fightBG->own<widgetFightValue>().updateFight({.attrIds = {beast.attrId}});
    // Without this test, a further show() of the same beast, such as after a new level, would play
    // its entrance again. The cost below stays outside the test, because it changes while the type
    // remains.
    if (beast.type != shownType) {
      shownType = beast.type;
      showModel(*type);
    }
    showCost(beast);
  }
  /// Shows the beast, after its entrance if it has one.
  void showModel(const PetTypeData& type) {
    const auto stand = [this, look = type.look] { addModelInWidget(ui.petModelNode, look); };
    const i64 entrance = type.show_time;
    if (!entrance) return stand();
    // The previous model has to go first, or it would stand there during the entrance of the new
    // one.
    ui.petModelNode->own<Model>().destroy();
    addEffect(ui.petModelNode, entrance, {.once = true, .callback = guard(stand)});
  }
  void showCost(const PetSkin& beast) {
    const auto& cost = beast.cost();
    ui.btnUp->setVisible(!beast.top);
    ui.btnUp->setText(beast.level ? "升  阶" : "激  活");
    ui.reqItem->setVisible(!beast.top);
    ui.req_str->setVisible(!beast.top);
    addGloabItemToNode(ui.reqItem, {.item_type = cost.itemtype});
    ui.req_str->setText(text("<font align='center'>消耗:<font color=%s>%s:%s/%s</font></font>", cost.met() ? "#00ff00" : "#ff0000",
                             getItemName(cost.itemtype), cost.have, cost.need));
  }
  // Opens the ways to get the missing item if the beast has some, and otherwise leaves the answer
  // to the base class.
  void refused(const PetSkin& beast) override {
    if (!beast.ways) return GrowthPage::refused(beast);
    const i64 item = beast.cost().itemtype;
    open(Open::GetWayView{.title = text("%s不足", getItemName(item)), .item_type = item, .ways = beast.ways});
  }
  void raise(const PetSkin& beast) override { send<c2s::up_pet_skin_level>(beast.type); }
  /// Gives the battle pet the looks of the chosen beast, or its own back.
  void wear() {
    const auto& beast = getStep();
    const PetFacts pets(myself());
    if (const Can can = pets.canLookLike(beast.type); !can) return refuse(can);
    const bool isInAdvance = !beast.shown && !pets.hasActiveAnyPet();  // the player's first battle pet will have these looks
    if (isInAdvance) the<TipController>().showTip("激活战宠后才会出战");
    // Type 0 takes the looks off again: with beast 101 worn, a click sends 0, and without it 101.
    send<c2s::pet_set_skin>(beast.shown ? 0 : beast.type);
  }
};
const GrowthPages<PetShengShouView> pages;
}  // namespace
