/*
 * Shows the worn pieces of the combo set in one window and the combined skill in another. The
 * first window hands the pieces of each ComboSet to a row list, whose static draw function fills a
 * slot, while its buttons lead to tips and other windows. Both windows look the skill up through
 * comboSkill(), so its name, pictures and effect come from the same table row. Activating sends
 * the book to the server and then opens the second window, which works out the extra harm for
 * itself.
 */
#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "qngame/growth/CombineEquip/Combine.h"
#include "qngame/growth/Hero/HeroController.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/InfoPanels.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Scene/SkillShow.h"

namespace {
// Looks up the row of level 1, whatever level the skill has reached. The callers dereference the
// result at once, so they rely on such a row for the hero's current skill id.
Found<MagicTypeData> comboSkill() { return getMagicByLv(the<HeroController>().getMagicSkillId(), 1); }

/// The ten places of the combo set, and the combined skill of the player and the hero.
class CombineEquipView : public FactsView<ComboSet> {
  struct Slot {
    W name, level, select, item, img;
  };
  struct {
    W imgDesc, effectNode, btnTao, btnTip, btnBack, getWay, btnActive, btnDuiHuan, btnUpLevel, btnFenJie;
    RowList<Slot, PieceStep> places;
  } ui = bound();

 public:
  CombineEquipView() {
    ui.places.onDraw([](Slot& slot, const PieceStep& piece) { draw(slot, piece); });
    ui.places.onClick([](const PieceStep& piece) { the<TipController>().showItemCommTips(piece.item); });
    ui.btnTao->clicked = [] { ::open(Open::CombineSuitView{}); };
    onClick<&CombineEquipView::showSuit>(ui.btnTip);
    onClick<&CombineEquipView::showEquipment>(ui.btnBack);
    onClick<&CombineEquipView::showWays>(ui.getWay);
    onClick<&CombineEquipView::activate>(ui.btnActive);
    the<RedDotManager>().bandRedDot(100051541, ui.btnActive);
    letOpen(ui.btnFenJie, "CombineFenJieView", 100051542);
    letOpen(ui.btnDuiHuan, "CombineDuiHuan", 100051543);
    letOpen(ui.btnUpLevel, "CombineUpLevel", 100051544);
    const auto skill = comboSkill();
    ui.imgDesc->setPictureName(text("combine_skill_%s.png", skill->type));
    ui.imgDesc->setText(std::string(skill->name));
    playEffect();
  }

 private:
  void playEffect() {
    const auto skill = comboSkill();
    // A skill without a teffect (0) falls back to its seffect. The effect runs once per call; the
    // timer at the end of the class repeats it.
    addEffect(ui.effectNode, skill->teffect ? skill->teffect : skill->seffect, {.scale = CombineEquipConst::EFFECT_SCALE, .once = true});
  }
  // The click handler keeps only a view of the name, not a copy. Pass string literals or other
  // text that outlives the button.
  static void letOpen(W button, std::string_view view, i64 badge) {
    button->clicked = [view] { the<ViewManager>().open(view); };
    the<RedDotManager>().bandRedDot(badge, button);
  }
  // An empty place is drawn, too: its name and picture turn grey, and the level, selection and
  // image widgets are hidden.
  static void draw(Slot& slot, const PieceStep& piece) {
    const bool isSecondOfPair = piece.place == POSITION_HAND_R || piece.place == POSITION_RING_R;
    // Relies on the numbering of the places: the first of a pair comes directly before the second,
    // so subtracting 1 gives the number of the shared picture.
    const i64 picture = isSecondOfPair ? piece.place - 1 : piece.place;  // both of a pair look alike
    slot.name->setText(std::string(nth(CombineEquipConst::EQUIP_NAME, piece.place)));
    slot.name->setColour(rgb(piece.isWorn() ? 0xf1c16e : 0x979797));
    slot.item->setPictureName(text("combine_equp%s_s.png", picture));
    slot.item->grey = !piece.isWorn();
    slot.level->setPictureName(text("combine_lv%s.png", piece.level));
    slot.level->setText(text("%s阶", piece.level));
    for (W only : {slot.level, slot.select, slot.img}) only->setVisible(piece.isWorn());
  }
  void show(const ComboSet& now) override { ui.places.show(now.pieces); }
  void showSuit() {
    // Only the level is passed on; the suit type keeps the default of the message.
    const WornSuit suit(myself().package(PACKAGE_TYPE_HJZB), CombineEquipConst::places);
    ::open(Open::CombineTipView{.suit_lv = suit.level()});
  }
  /// Reads the book if the player has one and the skill isn't active yet, and shows the skill.
  void activate() {
    const auto books = the<BagController>().getItemDataByTypeId(CombineEquipConst::ITEM_ID);
    constexpr i64 num = 1, param = 0;
    // A book is sent only while the skill is inactive, so pressing the button again after
    // activation doesn't ask the server to use up another one. The window below opens in either
    // case and doesn't wait for the server's answer.
    if (myself().numbers(MODULE_TYPE_LEGEND_ITEM)[LEGEND_ITEM_COMBO] != COMBO_ACTIVATED && !books.empty())
      send<c2s::use_item>(books.front().item_id, num, param);
    the<ViewManager>().open("CombineActiveView");
  }
  void showEquipment() {
    the<HeroController>().setEquipPageSelect(HeroController::NormalPage);
    constexpr i64 figure = 1;  // the page to open: otherwise the window would choose one with a badge, such as the rebirth
    openAt("RoleBaseView", List{figure});
  }
  void showWays() {
    constexpr i64 waysToPieces = 10324;
    the<TipController>().showTipJumpView(
        {.parent = ui.getWay, .id = waysToPieces, .offx = 400, .offy = 35, .callFunc = guard([this] { close(); })});
  }
  // The constructor plays the effect at once, and this timer starts it again after each
  // EFFECT_SPEED.
  Timer effectAgain = every(CombineEquipConst::EFFECT_SPEED, [this] { playEffect(); });
};
const View<CombineEquipView> window{{.style = Style::Modal}};

/// Shows how the player and the hero cast their combined skill on a monster. Its record is the harm that the skill adds.
class CombineActiveView : public FactsView<i64> {
  struct {
    W title, skillItem, desc1, fightContainer;
  } ui = bound();

 public:
  // The scene uses fixed clothes, weapon and monster, so it looks the same whatever the player
  // wears.
  void updateView() {
    refresh(true);
    ui.fightContainer->own<SkillShow>().showTogether(
        {.clothes = 1020690, .weapon = 1010650, .monster = 3004, .scale = 0.6f, .x = 0.25f, .y = 0.4f, .strikesAtOnce = false});
  }

 private:
  // The result is the record that show() receives as extra.
  i64 workOut() const override { return comboHarmToMonsters(myself()); }
  void show(const i64& extra) override {
    const auto skill = comboSkill();
    ui.title->setText(std::string(skill->name));
    ui.skillItem->setPictureName(std::string(skill->icon));
    // The line about extra harm is left out if the value is 0; with 500, the text ends in a new
    // line with "对怪物额外伤害 500".
    ui.desc1->setText(text("%s<br/>%s<br/>%s%s", skill->desc, skill->getSpecial(),
                           LegendSkillConst::LEGNED_HJ_DES(the<MainPlayData>().job, the<MainHeroData>().job).des,
                           extra ? text("<br/>对怪物额外伤害 %s", extra) : ""));
  }
};
const View<CombineActiveView> display{{.style = Style::Prop}};
}  // namespace
