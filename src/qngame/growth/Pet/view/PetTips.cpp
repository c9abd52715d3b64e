#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/growth/Pet/PetController.h"
#include "qngame/growth/Pet/view/lines.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/orders.h"

namespace {
/// Lists the attributes from the battle pet's level, and those from the holy beasts, below the sum of both.
class PetAttrDetail : public BaseView {
  struct Section {
    W attr_text_role, attr_text_pet;
  };
  struct {
    Section attrItem_1, attrItem_2, attrItem_3;
  } ui = bound();

 public:
  void updateView() {
    const auto& pets = the<PetController>();
    const auto all = pets.getThePetAttrIncludePetAndShengShou();
    const auto ofLevel = pets.getPetAllAttr();
    const auto beasts = pets.getShengShouAllAttr();
    fill(ui.attrItem_1, all, pets.getPetAllPlasyRate());
    fill(ui.attrItem_2, ofLevel, pets.getPetPlasyRate());
    if (!beasts.owner.empty()) return fill(ui.attrItem_3, beasts, pets.getShengShouAllPlasyRate());
    ui.attrItem_3.attr_text_role->setVisible(false);
    ui.attrItem_3.attr_text_pet->setText("<font color='#9a8d74'>暂未激活任何圣兽</font>");
  }

 private:
  static void fill(Section& section, const PetFacts::Gains& gains, i64 palsy) {
    section.attr_text_role->setText(ownerText(gains.owner));
    section.attr_text_role->setVisible(!gains.owner.empty());
    section.attr_text_pet->setText(petText(gains.pet, palsyLine(palsy)));
  }
};
const View<PetAttrDetail> detail{{.style = Style::Prop}};

/// Id of the attributes that a holy beast gives the player, now or once the player has it.
i64 attrIdOf(i64 type) {
  const auto beasts = HolyBeasts({myself()}).steps;
  const auto beast = std::ranges::find(beasts, type, &PetSkin::type);
  return beast == beasts.end() ? 0 : beast->attrId;
}

/// Announces that the player has found the item for a holy beast. Its button leads to the beast's page, and so does the end of a countdown,
/// unless the player is fighting.
class PetFirstActTip : public BaseView {
  struct {
    W name, icon, attrLabel, fightBG, labTime, btnUse;
  } ui = bound();
  i64 item = 0;
  i64 left = 0;  // seconds until the countdown ends
  Timer countdown;

 public:
  PetFirstActTip() {
    listen<&PetFirstActTip::onFacts>();
    onClick<&PetFirstActTip::use>(ui.btnUse);
  }
  void updateView(const Open::PetFirstActTip& how) {
    item = how.item_type;
    const auto row = getItemData(item);
    const auto type = row ? getPetType(row->value) : nullptr;
    if (!type) return;
    if (isActivated()) return close();
    const i64 gain = attrIdOf(row->value);
    ui.name->setText(std::string(type->name));
    ui.icon->setPictureName(text("pet_icon_%s.png", row->value));
    ui.attrLabel->setText(ownerText({gain}) + text("<br/><font color='#be18d8'>麻痹概率：%s%%</font>", type->palsy_rate / 100));
    ui.fightBG->own<widgetFightValue>().updateFight({.attrIds = {gain}, .showArrow = true, .fightBg = "pet_fight_bg.png"});
    left = 5;
    countdown = everySecondShown([this] { tick(); });
  }
  void onShow() override {
    constexpr i64 readable = 4;
    left = std::max(left, readable);  // gives players time to read, even if a larger popup has covered this one
    showTime();
  }

 private:
  /// Whether the player has already activated the beast, before this popup appeared or while it is open.
  bool isActivated() const { return the<PetController>().getPetIsActByType(getItemData(item)->value); }
  void onFacts(const Event::FactsChange&) {
    if (item && isActivated()) close();
  }
  void showTime() { ui.labTime->setText(text("%s秒", left)); }
  void tick() {
    --left;
    showTime();
    if (left) return;
    const bool fights = ask(Ask::getAIState{}) != AI_STATA_NONE || the<TargetController>().getNearestMonster();
    if (!fights) use();     // a page must not cover a fight
    if (isShow()) close();  // the popup is still open in a fight, or if its page can't open yet
  }
  void use() { TransportUtil::leave(*this, getItemData(item)->use_jump); }
};
const View<PetFirstActTip> firstTip{{.order = UI_ORDER_TIP, .comes = Comes::InTurn}};
const Sample gained{Open::PetFirstActTip{60061102}};

/// Celebrates a new tier of the battle pet, or a new holy beast.
class PetUpTipView : public BaseView {
  struct Panel {
    W self, s_model, s_name, quality, btnSure;
  };
  struct {
    Panel viewBase_1, viewBase_2;
    W plasyBG, fightBG;
  } ui = bound();

 public:
  PetUpTipView() {
    for (auto& panel : {ui.viewBase_1, ui.viewBase_2}) onClick<&PetUpTipView::close>(panel.btnSure);
  }
  void updateView(const Open::PetUpTipView& how) {
    const bool beast = how.utype == Open::PetUpTipView::Beast;
    ui.viewBase_1.self->setVisible(!beast);
    ui.viewBase_2.self->setVisible(beast);
    const auto type = getPetType(how.actSkinType);
    if (!type) return;
    const auto& panel = beast ? ui.viewBase_2 : ui.viewBase_1;
    addModelInWidget(panel.s_model, type->look);
    panel.s_name->setPictureName(text("pet_type_name_3_%s.png", how.actSkinType));
    panel.s_name->setText(std::string(type->name));
    showQuality(panel.quality, *type);
    panel.btnSure->setText(how.btnName);
    if (!beast) return;
    ui.plasyBG->setVisible(type->palsy_rate > 0);
    ui.plasyBG->setText(text("麻痹%s%%", type->palsy_rate / 100));
    ui.fightBG->own<widgetFightValue>().updateFight({.attrIds = {attrIdOf(how.actSkinType)}, .hideBg = true});
  }
};
const View<PetUpTipView> upTip{{.order = UI_ORDER_TIP}};
const Sample risen{Open::PetUpTipView{Open::PetUpTipView::Beast, 101}};
}  // namespace
