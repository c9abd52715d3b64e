#include "core/ui/sample.h"
#include "qngame/screen/Bubbles/VipActiveController.h"
#include "qngame/screen/Bubbles/VipStage.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Privileges/tequanController.h"
#include "qngame/world/Scene/FightStage.h"

namespace {
struct Pair {
  FightStage& scene;
  i64 warrior, beast;
  W place;  // where they fight
};
/// A short fight that shows what a gift is good for, in steps of equal length.
struct Demonstration {
  double beat;  // seconds that each step takes
  void (*play)(const Pair& pair, i64 beat);
};
void resist(const Pair& pair, i64 beat) {
  constexpr i64 shieldEffect = 54;
  const i64 step = beat % 5;  // the shield goes down in step 3, and up again in step 4
  if (step == 4) pair.scene.dealBuffEffect(pair.warrior, shieldEffect, true);
  if (step == 3) pair.scene.dealBuffEffect(pair.warrior, shieldEffect, false);
  pair.scene.doAttack(pair.beast);
}
void strike(const Pair& pair, i64) {
  pair.scene.say(pair.beast, "-65000", Color::RED);
  pair.scene.doAttack(pair.warrior);
  constexpr int blow = 10000106;
  pair.place->effect(blow);
}
/// The warrior doesn't strike back. At first, both only stand there.
void letBeastAttack(const Pair& pair, i64 step) {
  constexpr i64 lastQuietStep = 3;
  if (step > lastQuietStep) pair.scene.doAttack(pair.beast);
}
/// The fight of a stage. Those on the first page show an item instead.
const Demonstration* fightOf(const VipStage& stage) {
  static constexpr Demonstration fights[] = {{1, resist}, {0.3, strike}, {1, letBeastAttack}};
  const i64 fight = stage.id.value_or(0);
  return stage.page != 1 && hasPlace(fights, fight) ? &nth(fights, fight) : nullptr;
}

/// The bubble that advertises a stage of the gifts for VIPs, by an item or a fight.
class guide_vipzc_view : public BaseView {
  struct {
    W tipNode1, itemNode, effectNode, fightContainer, topPic, imgText, imgText2, itemName, fight;
  } ui = bound();
  i64 stage = 0, warrior = 0, beast = 0, beat = 0;
  Timer next;

 public:
  guide_vipzc_view() {
    listen<&guide_vipzc_view::onFacts>();
    onClick<&guide_vipzc_view::go>(ui.tipNode1);
  }
  void updateView(const Open::guide_vipzc_view& how) {
    stage = how.stage ? how.stage : the<VipActiveController>().getVipActiveStage();
    const VipStage* gift = findVipStage(stage);
    const auto awards = getVipAwards(stage);
    if (!gift || awards.empty()) return close();
    showWords(*gift);
    const Demonstration* fight = fightOf(*gift);
    showItem(*gift, awards.front().front(), !fight);
    play(fight);
  }

 private:
  void showWords(const VipStage& gift) {
    ui.topPic->setText(text("VIP%s专享礼包", gift.vipLevel));
    ui.topPic->lettering = gift.id ? text("vipzs_tipsTop_%s.png", *gift.id) : "";
    ui.imgText->setPictureName(gift.id ? text("vipzs_tipsBottom_%s.png", *gift.id) : "");
    ui.imgText2->setPictureName(text("ui/jpg/guide/guide_whdl_tip_desc%s.png", gift.vipLevel));
    i64 power = 0;
    for (i64 item : gift.tipFight.value_or(List())) power += getFightFromItemType(getMainPlayerEquip(item));
    ui.fight->setVisible(gift.tipFight.has_value());
    ui.fight->setText(text("战力+%s", power));
  }
  /// Shows the figure of the stage or, if it has none, the best of its awards.
  void showItem(const VipStage& gift, const Item& best, bool isAlone) {
    showFigure(ui.effectNode, figureOf(gift.tipProp));
    const bool isBestShown = isAlone && !gift.tipProp;
    for (W part : {ui.itemNode, ui.itemName}) part->setVisible(isBestShown);
    addGloabItemToNode(ui.itemNode, best, {.noEnable = true});
    ui.itemName->setText(getItemNameTxt(best.item_type));
  }
  void play(const Demonstration* fight) {
    ui.fightContainer->setVisible(fight);
    next.stop();
    if (!fight) return;
    const auto goOn = [this, play = fight->play] {
      ++beat;
      play(getFighters(), beat);
    };
    goOn();
    next = every(fight->beat, goOn);
  }
  /// Puts the two fighters on the stage if they aren't there yet.
  Pair getFighters() {
    constexpr i64 clothes = 1021691, weapon = 1011650, boar = 3112;
    constexpr float floor = -38, size = 0.55f;  // floor: low enough that the figures stand below the title; size: their scale
    auto& scene = ui.fightContainer->own<FightStage>();
    if (scene.has(warrior)) return {scene, warrior, beast, ui.fightContainer};
    const i64 sex = std::max<i64>(1, the<MainPlayData>().look % 10);
    warrior = scene.add({.body = lookOfClothes(getItemData(clothes)->animation, sex),
                         .weapon = getItemData(weapon)->animation,
                         .x = 70,
                         .y = floor,
                         .direction = DIRECTION_RIGHT,
                         .scale = size});
    beast = scene.add({.body = boar, .x = 190, .y = floor, .direction = DIRECTION_LEFT, .scale = size});
    return {scene, warrior, beast, ui.fightContainer};
  }
  /// Once the player has bought the gift, the bubble shows the next one.
  void onFacts(const Event::FactsChange&) {
    if (const VipStage* gift = findVipStage(stage); !gift || !isGiftLeft(*gift)) updateView({});
  }
  void go() {
    const VipStage* gift = findVipStage(stage);
    if (!gift || !gift->Link) return open(Open::VipActive{stage});
    TransportUtil::split_event_by_str(*gift->Link);
  }
};
const View<guide_vipzc_view> view{{.order = UI_ORDER_MAIN + 1,
                                   .style = Style::None,
                                   .comes = Comes::Beside,
                                   .stays = offerStays,
                                   .allwayAlive = true,
                                   .isSilent = silent}};
const Sample sample{Open::guide_vipzc_view{.stage = 2}};
const Promotion gift{BUTTON_VIPZC, "guide_vipzc_view", 4, [] { return the<VipActiveController>().getVipActiveStage() > 0; }};
}  // namespace
