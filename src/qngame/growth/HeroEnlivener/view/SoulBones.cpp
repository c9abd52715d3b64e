/*
 * Draws the two pages of the soul bones: on the first the player wears bones and unlocks stages,
 * on the second worn bones are raised by casting. Both fetch the bones of one stage with
 * getSoulBones(), draw them with drawBone() and rebuild themselves in refresh(), which also runs
 * at each FactsChange. So the pages keep little of their own: the stage shown and, for casting,
 * the chosen part with the state in which it was chosen. Parts and stages count from 1.
 */
#include "core/data/language.h"
#include "core/ui/view.h"
#include "platform/widget/brush.h"
#include "qngame/growth/HeroEnlivener/HeroEnlivenerController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemAttributes.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/tips/TipController.h"

namespace {
using namespace HeroEnlivenerConst;
// Both pages share this cell, but self and selectImg are set only by the casting page; drawBone()
// leaves them alone.
struct BoneCell {
  W self, icon, bone, name, hg_level, selectImg;
};
void drawBone(BoneCell& cell, const SoulBone& bone) {
  addGloabItemToNode(cell.icon, bone.worn, {.noEnable = true, .bgPath = "hys_pic_4.png"});
  cell.bone->setPictureName(text("soul_bone_%s.png", bone.part));
  // The picture of the part marks an empty place and gives way to a worn bone.
  cell.bone->setVisible(!bone.isWorn());
  cell.name->setText(std::string(nth(SOUL_BONE_EQUIP_POS_NAME, bone.part)));
  // Level 0 is left blank instead of showing +0.
  cell.hg_level->setText(bone.isWorn() && bone.step.level ? text("+%s", bone.step.level) : "");
}
constexpr i64 waysToBones = 10567, waysToStones = 10568;  // stones are used up by casting
void showWays(W beside, i64 id) { the<TipController>().showTipJumpView({.parent = beside, .id = id, .offx = 142, .offy = 35}); }

/// The bones of one stage around the soul, and the attributes that the bones of all stages give.
class HeroSoulBoneChildView_1 : public BaseView {
  struct {
    W select_stage_name, leftBtn, rightBtn, unlockBtn, equipNode, lineNode, fightBG, effectNode, getAccess;
    RowList<BoneCell, SoulBone> left, right;
    AttributeRows attrList_1, attrList_2;
  } ui = bound();

 public:
  HeroSoulBoneChildView_1() {
    using Me = HeroSoulBoneChildView_1;
    listen<&Me::onFacts>();
    onClick<&Me::turn>(ui.leftBtn, -1);
    onClick<&Me::turn>(ui.rightBtn, 1);
    onClick<&Me::unlock>(ui.unlockBtn);
    ui.getAccess->clicked = [this] { showWays(ui.getAccess, waysToBones); };
    for (auto* side : {&ui.left, &ui.right}) {
      side->onDraw(drawBone);
      side->onClick([this](const SoulBone& bone) { touch(bone); });
    }
  }
  void updateView() {
    // With 3 stages unlocked the candidate is stage 4; the minimum keeps it at the last stage once
    // all are unlocked.
    const i64 next = std::min(SOUL_BONE_EQUIP_MAX_LEVEL, soul.getSoulBoneHaveUnlockStage() + 1);
    const bool canUnlockNext = getSoulBoneEquipIsCanUnlockByStage(myself(), next);
    // Opens where there is something to do: at a stage ready to be unlocked, else at the lowest
    // one whose suit isn't complete, else at the last.
    stage = canUnlockNext ? next : getUnPutOnSuitLowestStage(myself()).value_or(SOUL_BONE_EQUIP_MAX_LEVEL);
    refresh();
  }

 private:
  void onFacts(const Event::FactsChange&) { refresh(); }
  /// For an empty place, puts on a bone from the bag, or shows where to get one.
  void touch(const SoulBone& bone) {
    if (bone.isWorn()) return the<TipController>().showItemCommTips(bone.worn);
    // The first bone in the bag that has this stage and this part and passes isBetterNow() is put
    // on, and the search ends there.
    for (auto& item : getItemsByEquipType(ITEM_SORT_BONE))
      if (getEquipLevelByItemType(item.item_type) == stage && getEquipPosByItemType(item.item_type) == bone.part && isBetterNow(item))
        return the<BagController>().equipPutOn(item);
    showWays(ui.getAccess, waysToBones);
  }
  /// Turns to the stage before or after this one. If a later stage can be unlocked, a turn forwards leads right to it.
  void turn(int by) {
    stage = within(stage + by, 1, SOUL_BONE_EQUIP_MAX_LEVEL);
    // From stage 3 a turn forwards gives 4; if getUnlockable(4) answers 6, the page shows 6.
    // Turning back moves by a single stage.
    if (by > 0) stage = soul.getUnlockable(stage).value_or(stage);
    refresh();
  }
  void unlock() {
    // The button stays visible on each locked stage, so the condition is checked at the press. The
    // hint names the stage before: for stage 4 it asks for the whole suit of stage 3.
    if (!getSoulBoneEquipIsCanUnlockByStage(myself(), stage))
      return the<TipController>().showTip(text("需要穿戴整套%s阶魂骨装备才可解锁", stage - 1));
    soul.unlock(stage);
    refresh();
  }
  void refresh() {
    const bool open = soul.getSoulBoneEquipIsUnlockByStage(stage);
    // An open stage is excluded first, so its button can't flash.
    const bool canUnlock = !open && getSoulBoneEquipIsCanUnlockByStage(myself(), stage);
    constexpr int pointingFinger = 79389;
    ui.select_stage_name->lettering = text("hys_stage_%s.png", stage);
    ui.select_stage_name->setText(text("%s阶魂骨", stage));
    ui.leftBtn->setVisible(stage > 1);
    ui.rightBtn->setVisible(stage < SOUL_BONE_EQUIP_MAX_LEVEL);
    ui.rightBtn->redDot = soul.getUnlockable(stage + 1).has_value();
    ui.unlockBtn->setVisible(!open);
    ui.unlockBtn->flash(canUnlock);
    ui.unlockBtn->loop(canUnlock ? pointingFinger : 0);
    ui.equipNode->setVisible(open);
    const auto bones = getSoulBones(myself(), stage);
    // The first four bones stand at the left, the others at the right. drawLines() relies on the
    // same split and order, so change both together.
    ui.left.show({bones.begin(), bones.begin() + 4});
    ui.right.show({bones.begin() + 4, bones.end()});
    drawLines(bones);
    showSoul(ui.effectNode, stage);
    ui.effectNode->grey = !open;
    showGains();
  }
  /// Draws a line from the soul to each worn bone, in the colour of the stage. Four bones stand at each side.
  void drawLines(const std::vector<SoulBone>& bones) {
    // One colour for each stage, taken by its number from 1; a further stage needs a further
    // colour.
    constexpr Colour ofStages[] = {rgb(0xc8b890), rgb(0x7fc070), rgb(0x58a8f0), rgb(0xb078f0), rgb(0xf0a040),
                                   rgb(0xf05850), rgb(0xf078c0), rgb(0x50d8d0), rgb(0xf0d860), rgb(0xffffff)};
    std::vector<size_t> worn;
    for (size_t i = 0; i < bones.size(); ++i)
      if (bones[i].isWorn()) worn.push_back(i);
    // Everything is captured by value, since the painting happens later, when the bones of
    // refresh() are gone. The size is therefore the one at the last refresh.
    ui.lineNode->paint = [worn, colour = nth(ofStages, stage), width = float(ui.lineNode->width),
                          height = float(ui.lineNode->height)](Brush& brush) {
      constexpr float thick = 3, soul = 60;  // the lines end at this distance from the middle of the soul
      for (const size_t bone : worn) {
        const bool isAtTheLeft = bone < 4;
        // The middle of the bone's quarter: at a height of 400 the four bones of a side lie at 50,
        // 150, 250 and 350.
        const float y = height * (float(bone % 4) + 0.5f) / 4;
        // The inner ends draw together to a third of their distance from the middle. With a size
        // of 600 by 400, the first line at the left runs from (0, 50) to (240, 150).
        brush.line({isAtTheLeft ? 0 : width, y}, {width / 2 + (isAtTheLeft ? -soul : soul), height / 2 + (y - height / 2) / 3}, thick,
                   colour);
      }
    };
    somethingChanged();
  }
  void showGains() {
    List ids;
    // Walks through all stages, not just the shown one, so turning the page leaves the totals
    // unchanged. An id that several bones share is added once for each.
    for (i64 wornStage = 1; wornStage <= SOUL_BONE_EQUIP_MAX_LEVEL; ++wornStage)
      for (auto& [part, bone] : myself().package(getSoulBoneEquipPackageByEquipStage(wornStage)))
        std::ranges::copy(getItemAttributes(bone.item_type), std::back_inserter(ids));
    // The same ids are shown twice, once for the job of the player and once for that of the hero.
    ui.attrList_1.show(ids, int(the<MainPlayData>().job));
    ui.attrList_2.show(ids, int(the<MainHeroData>().job));
    ui.fightBG->own<widgetFightValue>().updateFight({.attrIds = ids});
  }
  HeroEnlivenerController& soul = the<HeroEnlivenerController>();
  i64 stage = 1;
};
const View<HeroSoulBoneChildView_1> worn;

/// The bones, their casting levels and the stones in the bag. Money isn't included, since it changes all the time.
List stateOf(const std::vector<SoulBone>& bones) {
  List state;
  // Three numbers for each bone in a fixed order, so two states are equal only if all bones agree
  // in all three.
  for (auto& bone : bones) state.insert(state.end(), {bone.worn.item_type, bone.step.level, bone.step.cost().have});
  return state;
}

/// Casting: one press raises all affordable bones of a stage.
class HeroSoulBoneChildView_2 : public BaseView {
  struct Stage {
    W self, icon, level;
  };
  struct {
    W middleEquip, level, reqConst, btnDo, imgArrow, getAccess, curPanel, nextPanel;
    RowList<Stage, i64> stage_list;
    RowList<BoneCell, SoulBone> bones;
    AttributeRows curAttr, nextAttr;
  } ui = bound();

 public:
  HeroSoulBoneChildView_2() {
    using Me = HeroSoulBoneChildView_2;
    // FactsChange rebuilds the page, while BonesCast merely plays the effect on the raised bones.
    listen<&Me::onFacts, &Me::onCast>();
    onClick<&Me::raiseBones>(ui.btnDo);
    ui.getAccess->clicked = [this] { showWays(ui.getAccess, waysToStones); };
    // Needed for a bone of level 0, whose attributes showChosen() lists with the value 0.
    ui.curAttr.showsZeroRanges = true;
    ui.stage_list.onDraw([](Stage& row, i64 rowStage) {
      row.level->setText(text("%s阶", rowStage));
      row.level->lettering = text("hys_bone_stage_%s.png", rowStage);
      row.icon->setPictureName(text("hys_soul_bone_icon_%s.png", rowStage));
      row.self->redDot = hasCastable(myself(), rowStage);
    });
    ui.stage_list.onSelect([this](i64 chosen) {
      stage = chosen;
      refresh();
    });
    ui.bones.onDraw([this](BoneCell& cell, const SoulBone& bone) {
      drawBone(cell, bone);
      cell.self->redDot = bone.isCastable();
      cell.selectImg->setVisible(bone.part == part);
      cell.icon->scale = bone.part == part ? 1.1f : 1.0f;
    });
    ui.bones.onClick([this](const SoulBone& bone) {
      // An empty place can't be chosen; the hint appears and the former choice stays.
      if (!bone.isWorn()) return the<TipController>().showTip("穿戴魂骨装备后才可铸魂");
      part = bone.part;
      ui.bones.redraw();
      showChosen();
    });
  }
  void updateView() {
    ui.stage_list.show({1, 2, 3, 4, 5, 6, 7, 8, 9, 10});
    ui.stage_list.select(getHighestCastable(myself()).value_or(1));
    // Comes after the selection, whose handler sets the stage that is scrolled to.
    ui.stage_list.scrollInto(ui.stage_list.indexOf(stage));
  }

 private:
  void onFacts(const Event::FactsChange&) {
    // The red dots of the stages depend on the player's facts as well, and refresh() doesn't
    // redraw that list.
    ui.stage_list.redraw();
    refresh();
  }
  void onCast(const Event::BonesCast& e) {
    constexpr int burst = 79488;
    for (auto& bone : ui.bones.data())
      if (Widget* cell = ui.bones.rowOf(bone); cell && std::ranges::count(e.parts, bone.part)) cell->effect(burst);
  }
  void refresh() {
    const auto bones = getSoulBones(myself(), stage);
    // Casting changes levels and stones, so the page chooses anew; if only the money has changed,
    // the choice stays.
    const bool hasChanged = stateOf(bones) != stateAtChoice;
    if (hasChanged) chooseAmong(bones);  // otherwise the bone that the player has touched stays chosen
    // The order matters: drawing the cells needs the chosen part, and showChosen() reads its bone
    // from the list filled here.
    ui.bones.show(bones);
    showChosen();
  }
  void chooseAmong(const std::vector<SoulBone>& bones) {
    stateAtChoice = stateOf(bones);
    part = 1;  // if no bone can be raised, the first is shown, otherwise the lowest of those that can
    // A bone must be below the stage's highest level to be chosen. If parts 1, 2 and 3 are
    // castable at levels 5, 3 and 3, part 2 wins, because an equal level doesn't replace an
    // earlier one.
    i64 least = X_STAGE_2_MAX_LEVEL(stage);
    for (auto& bone : bones)
      if (bone.isCastable() && bone.step.level < least) {
        least = bone.step.level;
        part = bone.part;
      }
  }
  // Uses the part as a position from 1, so the list must be filled and ordered by part.
  const SoulBone& getChosen() const { return nth(ui.bones.data(), part); }
  void showChosen() {
    const auto& bone = getChosen();
    const Step& step = bone.step;
    const int job = int(the<MainPlayData>().job);
    const bool isWorn = bone.isWorn();
    addGloabItemToNode(ui.middleEquip, bone.worn);
    ui.level->setText(isWorn ? text("+%s", step.level) : "");
    ui.btnDo->setVisible(isWorn);
    ui.btnDo->setText(step.top ? "已满级" : "一键铸魂");
    ui.btnDo->setEnabled(!step.top);
    ui.btnDo->flash(step.isReady());
    ui.imgArrow->setVisible(isWorn && !step.top);
    ui.nextPanel->setVisible(!step.top);
    // Both positions are parameters of the widget itself: at the top the next panel is hidden, and
    // the current column stands alone.
    for (W column : {ui.curPanel, W{&*ui.curAttr}}) column->x = column->getIntParam(step.top ? "alone" : "beside");
    const i64 current = step.level ? step.attrId : step.nextAttrId;  // level 0 lists the attributes of level 1, each with the value 0
    ui.curAttr.show(isWorn ? current : 0, job, step.level ? 1 : 0);
    ui.nextAttr.show(isWorn ? step.nextAttrId : 0, job);
    constexpr std::string_view wordColour = "#a7805d";
    std::string asks;
    // Stones and money are each named only if the step needs them.
    if (step.cost().need) asks = Color::getColorTxt(wordColour, getItemName(step.cost().itemtype) + "：") + step.cost().text();
    if (step.price().need) asks += "            " + priceText(step.price(), {.number = getFormatNum, .words = wordColour});
    ui.reqConst->setText(isWorn ? asks : "");
  }
  // The chosen bone decides what request() gets as its condition, but the message carries just the
  // stage, since one press isn't limited to that bone.
  void raiseBones() { request<c2s::up_bone_equip>(ui.btnDo, getChosen().step.can(), stage); }
  i64 stage = 1, part = 1;
  List stateAtChoice;  // the result of stateOf() when the page last chose a part by itself
};
const View<HeroSoulBoneChildView_2> casting;
}  // namespace
