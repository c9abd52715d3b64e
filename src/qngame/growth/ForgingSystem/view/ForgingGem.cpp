/*
 * Puts gems into the slots of worn pieces, replaces, upgrades and removes them. The page itself
 * keeps just the chosen place: each redraw and each press builds Gems anew from the current facts,
 * and the states it reports decide the signs, button texts and requests. A press sends a request
 * without changing what is drawn. The page follows when FactsChange arrives and refresh() runs.
 */
#include "core/data/language.h"
#include "core/ui/audio.h"
#include "core/ui/motion.h"
#include "core/ui/view.h"
#include "qngame/growth/ForgingSystem/Gems.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
constexpr int help = 383;
constexpr i64 sources = 124;
// for each Gems::State
constexpr std::string_view flags[] = {"", "hunshi_upgrae.png", "hunshi_replace.png", "hunshi_set.png"};
// Indexed by state, like the pictures above. A state added in the middle of the enum would shift
// the entries of both tables.
constexpr std::string_view actions[] = {"一键升级", "一键升级", "一键替换", "一键镶嵌"};

/// Soul stones: the worn pieces at the left, the slots of the chosen one at the right. The player and the hero have a page each.
class ForgingGem : public BaseView {
  struct Slot {
    W icon, img_jia, img_th, img_state, upState1, imgAttr, lab_des;
  };
  struct Place {
    W self, itembg, lab_name, flag, select;
    // One picture for each slot. showPlace() fills them up to EQUIP_POS_MAX_GEM_NUM, so that
    // number must not exceed this size.
    std::array<W, 6> mwNode_;
  };
  struct {
    W lab2, btnLeft, btnRight, btnSuit, btnHelp, rlabGetWay, imgFightBg;
    RowList<Slot, i64> slots;
    RowList<Place, i64> equip_list;
  } ui = bound();

 public:
  explicit ForgingGem(bool hero) : hero(hero) {
    using Me = ForgingGem;
    listen<&Me::onChange>();
    onClick<&Me::raiseAll>(ui.btnRight);
    ui.btnLeft->clicked = [] { the<ViewManager>().open("ForgingGemSynth"); };
    // Needs this->hero, because plain hero would name the constructor's parameter, which the
    // lambda doesn't capture.
    ui.btnSuit->clicked = [this] { open(Open::ForgingGemSuit{this->hero}); };
    ui.btnHelp->clicked = [] { the<TipController>().showTextTips(lang(help)); };
    ui.rlabGetWay->clicked = [this] {
      constexpr i64 anyGem = getGemItemTypeByRule(1, 1);
      the<TipController>().showTipJumpView({.parent = ui.rlabGetWay, .id = sources, .offx = 100, .offy = 20, .material = anyGem});
    };
    ui.lab2->setText(hero ? "英雄装备列表" : "主角装备列表");
    ui.slots.onDraw([this](Slot& row, i64 slot) { showSlot(row, slot); });
    ui.slots.onClick([this](i64 slot) { touch(slot); });
    ui.equip_list.onDraw([this](Place& row, i64 at) { showPlace(row, at); });
    ui.equip_list.onClick([this](i64 at) { choose(at); });
  }

 private:
  Gems now() const { return Gems({myself(), hero}); }
  void onShow() override {
    const Gems gems = now();
    // Drops the choice of an earlier visit. If nothing is worn, it stays 0.
    place = 0;
    // The first piece is taken whatever its state, and later ones have to be strictly greater.
    // With the states 1, 3, 3 the second piece is chosen.
    for (auto& [at, piece] : gems.worn)  // finds the first piece with the most urgent state
      if (!place || gems.stateOf(at) > gems.stateOf(place)) place = at;
    refresh();
    // Comes after refresh(), which has filled the list with the places that are worn now.
    ui.equip_list.scrollTo(ui.equip_list.indexOf(place));
  }
  void onChange(const Event::FactsChange&) {
    if (isShow()) refresh();
  }
  void refresh() {
    const Gems gems = now();
    List worn;
    for (auto& [at, piece] : gems.worn) worn.push_back(at);
    ui.equip_list.show(worn);
    ui.slots.show({1, 2, 3, 4, 5, 6});
    const auto state = gems.stateOf(place);
    const auto idle = hero ? Gems::Inlay : Gems::None;  // with nothing to do, the hero's button bears another word than the player's
    ui.btnRight->setText(std::string(actions[state ? state : idle]));
    ui.btnRight->flash(state != Gems::None);
    ui.imgFightBg->own<widgetFightValue>().updateFight({.showFightValue = gems.getGemTotalFight()});
  }
  void choose(i64 at) {
    place = at;
    refresh();
  }

  void showSlot(Slot& row, i64 slot) {
    const Gems gems = now();
    const auto gem = gems.inlaid(place, slot);
    addGloabItemToNode(row.icon, gem ? *gem : Item(), {.noEnable = true, .bgPath = "common_item_bg_1.png"});
    row.img_jia->setVisible(!gem);
    const std::string gains = gem ? attributesOf(*gem) : "";
    row.imgAttr->setVisible(!gains.empty());
    row.lab_des->setText(text("<font align=center>%s</font>", gains));
    showSign(row, gems.stateOf(place, slot));
  }
  // Gives an empty text if the item type has no data, and showSlot() then hides imgAttr. The job
  // of the player or the hero goes into the text, so the same gem can read differently on the two
  // pages.
  std::string attributesOf(const Item& gem) const {
    const auto type = getItemData(gem.item_type);
    const AttrShow look{.job = int(characterOf(hero).job), .colorName = "#b9946b", .colorValue = "#f2d477"};
    return type ? getTheAttrFormatStr(type->attribute_id, look).text : "";
  }
  /// Each state has a sign that moves.
  static void showSign(Slot& row, Gems::State now) {
    struct Sign {
      W picture;
      Gems::State state;
    };
    // At most one of the three signs matches. With the state None none does, so all are hidden and
    // stopped.
    for (auto& [picture, state] : {Sign{row.img_state, Gems::Inlay}, {row.img_th, Gems::Replace}, {row.upState1, Gems::Upgrade}}) {
      picture->setVisible(state == now);
      if (state != now) {
        shakeStop(picture);  // otherwise its next movement would start from its current position
        continue;
      }
      // Each change of facts draws the slots again. A sign that already moves is left alone,
      // otherwise its movement would start over each time.
      if (picture->isActing()) continue;
      if (state == Gems::Upgrade)
        runArrowAction(picture, {.x = 0, .y = 10});
      else
        pulseShow(picture);
    }
  }
  void showPlace(Place& row, i64 at) {
    const Gems gems = now();
    const auto worn = gems.worn.find(at);
    if (worn == gems.worn.end()) return;  // the piece has just been taken off, and the list will be updated soon
    const Item& piece = worn->second;
    const auto state = gems.stateOf(at);
    addGloabItemToNode(row.itembg, piece, {.noEnable = true});
    row.self->redDot = state != Gems::None;
    row.lab_name->setText(getItemName(piece.item_type));
    row.flag->setPictureName(std::string(flags[state]));
    row.select->setVisible(at == place);
    for (i64 slot = 1; slot <= EQUIP_POS_MAX_GEM_NUM; ++slot) {
      const auto gem = gems.inlaid(at, slot);
      nth(row.mwNode_, slot)->setPictureName(gem ? getItemIcon(gem->item_type) : "");
    }
  }

  void playInlaySound() { the<Audio>().playUIEffect(203); }
  void touch(i64 slot) {
    const Gems gems = now();
    const auto gem = gems.inlaid(place, slot);
    auto& tips = the<TipController>();
    // The piece is checked first, since the checks of the slot make sense for a worn piece only.
    // An empty slot then gets a gem at once, while a filled one opens a tip whose buttons depend
    // on the state.
    if (const Can can = gems.hasPiece(place); !can) return refuse(can);
    if (!gem) {
      if (const Can can = gems.canInlay(place, slot); !can) return refuse(can);
      return inlay(slot);
    }
    // Copies the place, so the request still names the piece whose gem the tip shows if another
    // one is chosen before the button is pressed.
    const auto takeOut = guard([this, slot, at = place] { sendFor<c2s::dismount_gem, c2s::dismount_hero_gem>(hero, at, slot); });
    const auto replace = guard([this, slot] { inlay(slot); });
    const auto upgrade = guard([this, slot, at = place] { sendFor<c2s::upgrade_gem, c2s::upgrade_hero_gem>(hero, at, slot); });
    switch (gems.stateOf(place, slot)) {
      case Gems::Replace:
        return tips.showItemCommTips(*gem,
                                     {.leftBtnTxt = "卸下", .rightBtnTxt = "替换", .leftCallBack = takeOut, .rightCallBack = replace});
      case Gems::Upgrade:
        return tips.showItemCommTips(*gem,
                                     {.leftBtnTxt = "卸下", .rightBtnTxt = "升级", .leftCallBack = takeOut, .rightCallBack = upgrade});
      // Neither a replacement nor an upgrade is on offer here, so the gem can just be taken out.
      default: return tips.showItemCommTips(*gem, {.showOneBtn = true, .rightBtnTxt = "卸下", .rightCallBack = takeOut});
    }
  }
  void inlay(i64 slot) {  // puts in the best gem that is stored now
    // The number of the slot serves as the gem type, so each slot takes gems of one type. The
    // store is read again because it may have changed while a tip was open. If it has no such gem
    // left, nothing is sent and no sound is played.
    const auto stored = now().getTheGemItemsByGemType(slot);
    if (stored.empty()) return;
    playInlaySound();
    sendFor<c2s::inlaid_gem, c2s::inlaid_hero_gem>(hero, place, slot, stored.front().item_id);
  }
  /// Item type of the level 1 gem for the first slot that has no gem of the highest level. There must be such a slot.
  static i64 wantedAt(const Gems& gems, i64 place) {
    const auto isAtTop = [&](i64 slot) {
      const auto gem = gems.inlaid(place, slot);
      return gem && getGemLvByItemType(gem->item_type) == GEM_MAX_LEVEL;
    };
    // The loop has no bound of its own and relies on a slot that fails the test. An empty slot
    // does, too. If slots 1 and 2 hold gems of the highest level and slot 3 a lower one, the
    // result is the level 1 gem for slot 3.
    i64 slot = 1;
    while (isAtTop(slot)) ++slot;
    return getGemItemTypeByRule(slot, 1);
  }
  void raiseAll() {
    const Gems gems = now();
    const auto state = gems.stateOf(place);
    auto& tips = the<TipController>();
    if (const Can can = gems.hasPiece(place); !can) return refuse(can);
    // Has to come before wantedAt(), which needs a slot without a top gem.
    if (gems.hasOnlyTopGems(place)) return tips.showTip("所有魂石已满级");
    if (!state) return refuse(lackOf(wantedAt(gems, place), "升级材料不足"));
    if (state == Gems::Inlay) playInlaySound();
    // Replace and Inlay share one request, which covers the whole piece. Upgrade has its own.
    if (state == Gems::Upgrade)
      sendFor<c2s::onekey_upgrade_gem, c2s::onekey_upgrade_hero_gem>(hero, place);
    else
      sendFor<c2s::onekey_inlaid_gem, c2s::onekey_inlaid_hero_gem>(hero, place);
    // Reached only if a request was sent. The refusals above return earlier and leave the button
    // usable.
    restUntilAnswer({ui.btnRight});
  }
  const bool hero;
  // The key of the chosen piece in Gems::worn. refresh() keeps it even if that piece has been
  // taken off, which is why touch() and raiseAll() ask hasPiece() first.
  i64 place = 0;
};
const View<ForgingGem, OfPlayer> role;
// Uses the player's layout under a name of its own, so that the two pages can be told apart.
const View<ForgingGem, OfHero> hero{{.name = "ForgingHeroGem", .layout = "ForgingGem"}};
}  // namespace
