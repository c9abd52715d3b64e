#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/growth/LegendEquip/HotBloodSuit.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/InfoPanels.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/view/FittedArea.h"
#include "qngame/world/Scene/SkillShow.h"

namespace {
constexpr i64 qualityOfSuits = 6;
const std::string_view colourOfSuits = Color::COLOR_ITEM_STR[qualityOfSuits];

/// A list of suits, each with its pieces and what it gives.
class ReXueEquipSuit : public BaseView {
  struct Block {
    W suitName, pieces, attributes, suitSkill, skill_icon, skill_des;
  };
  /// A suit of the list: that of a military rank, or a kind of hot-blood suits.
  struct Entry {
    i64 placeInRanks = 0;  // in how.ranks, from 1; 0: it is no such suit
    i64 kind = 0;
    bool operator==(const Entry&) const = default;
  };
  struct {
    W area;
    RowList<Block, Entry> lvPanel;
  } ui = bound();
  FittedArea fitted{root(), *ui.area};
  Open::ReXueEquipSuit how;

 public:
  ReXueEquipSuit() {
    ui.lvPanel.onDraw([this](Block& block, const Entry& suit) {
      if (suit.placeInRanks)
        draw(block, nth(how.ranks, suit.placeInRanks));
      else
        draw(block, HotBloodSuit(how.of, suit.kind));
    });
  }
  /// Lists the suits of military ranks in `wanted` or, if it has none, the hot-blood suits.
  void updateView(const Open::ReXueEquipSuit& wanted) {
    how = wanted;
    std::vector<Entry> shown;
    for (i64 place = 1; place <= std::ssize(how.ranks); ++place) shown.push_back({.placeInRanks = place});
    if (how.ranks.empty())
      for (i64 kind : kindsOf(how.suit_type))
        if (!HotBloodSuit(how.of, kind).places.empty()) shown.push_back({.kind = kind});
    ui.lvPanel.show(shown);
    fitted.fit(*ui.lvPanel);
  }

 private:
  /// The kinds of suits that a suit number stands for; some numbers stand for several. At present only kind 1, the god suit, has pieces:
  /// updateView() leaves out the others.
  static List kindsOf(i64 suit_type) {
    switch (suit_type) {
      case 0: return {2, 3};
      case 101:
      case 102:
      case 103: return {1, 2, 3};
      case 104: return {4, 5};
      default: return {suit_type};
    }
  }
  static void draw(Block& block, const Open::ReXueEquipSuit::RankSuit& rank) {
    const auto row = getSuitEquipAttr(rank.suit);
    block.suitName->setText(row ? Color::getColorTxt(colourOfSuits, row->name) : "");
    block.pieces->setText("");
    block.attributes->setText(text("套装属性<br/>%s", rank.attributes));
    block.suitSkill->setVisible(false);
  }
  /// Shows a suit at the level that the player's own suit has reached, even if the pieces are somebody else's. While pieces are missing,
  /// the attributes are grey.
  void draw(Block& block, const HotBloodSuit& suit) const {
    const HotBloodPieces ofPlayer{};  // without `pieces`, they are the player's own
    const i64 level = std::max<i64>(1, HotBloodSuit(ofPlayer).level);
    const auto row = suit.rowOf(level);
    if (!row) return;
    const auto [names, have] = suit.namesFor(level);
    const bool complete = have == std::ssize(suit.places);
    const auto inColours = [&](std::string_view name, std::string_view value) {
      constexpr std::string_view grey = "#6C6C6C";
      return AttrShow{.job = int(suit.wearer.job), .colorName = complete ? name : grey, .colorValue = complete ? value : grey};
    };
    const AttrShow normal = inColours("#46b038", "#d4b75e");
    const AttrShow special = inColours("#dd68ff", "#8ac624");
    block.suitName->setText(Color::getColorTxt(colourOfSuits, row->name));
    block.pieces->setText(
        text("套装名称<font color=%s>(%s/%s)</font><br/>%s", complete ? "#00ff00" : "#ff0000", have, suit.places.size(), names));
    block.attributes->setText(
        text("套装属性<br/>%s<br/>%s", getAttributeDest(row->attribute_id, normal), getSpeciallAttributeDest(row->attribute_id, special)));
    const auto skill = row->magic_type ? getSkillData(row->magic_type, row->magic_level) : nullptr;
    block.suitSkill->setVisible(bool(skill));
    if (!skill) return;
    block.skill_icon->setPictureName(getSquareSkillIcon(skill->icon));
    block.skill_des->setText(text("<font color='#dd68ff'>[%s]<br/>%s</font>", skill->name, skill->desc));
  }
};
const View<ReXueEquipSuit> suitTip{{.style = Style::Prop}};

/// The skill of the suit at its current and its next level, with a figure that casts it.
class LZLegendSkillView : public BaseView {
  struct {
    W skillname, effectNode1, current, next, leftBG, roleBg, LZEffectNode;
  } ui = bound();
  Timer casting, striking;

 public:
  void updateView(const Open::LZLegendSkillView& how) {
    constexpr i64 highest = 10;
    const HotBloodSuit suit(how.of);
    const i64 level = std::max<i64>(1, suit.level);
    const auto skill = skillAt(suit, level);
    ui.skillname->setText(skill ? std::string(skill->name) : "");
    if (skill) addEffect(ui.effectNode1, 79597);
    ui.current->setText(
        suit.level ? text("当前效果<br/>%s", descriptionOf(suit, level))
                   : text("当前效果:<font color ='#ff0000' >未开启</font><br/>%s<br/>%s", suit.namesFor(1).lines, descriptionOf(suit, 1)));
    const bool rises = suit.level && suit.level < highest;
    ui.next->setVisible(rises);
    ui.next->setText(rises ? text("下级效果<br/>%s<br/>%s", suit.namesFor(level + 1).lines, descriptionOf(suit, level + 1)) : "");
    if (!skill) return;
    ui.leftBG->own<SkillShow>().show(skill->type, {.player = how.of.playerId, .places = SkillShow::Places{{120, 120}, {320, 210}}});
    playEffects();
    casting = every(SkillShow::beat, [this] { playEffects(); });
  }

 private:
  /// Plays what the suit adds to each cast, if the owner has brought the pictures: the dragon, and then fire in eight places around it.
  void playEffects() {
    constexpr i64 dragon = 100402, fire = 500015;
    constexpr std::array<std::pair<int, int>, 8> around{{{-2, -1}, {-2, 1}, {-1, 0}, {0, -1}, {0, 1}, {1, 0}, {2, -1}, {2, 1}}};
    constexpr float apart = 95;  // pixels: all eight are on the stage
    if (hasPictures(dragon)) addEffect(ui.LZEffectNode, dragon, {.once = true});
    if (!hasPictures(fire)) return;
    striking = after(0.5, [this, around] {
      for (auto [x, y] : around) addEffect(ui.roleBg, fire, {.x = float(x) * apart, .y = float(y) * apart, .scale = 0.6f, .once = true});
    });
  }
  static Found<MagicTypeData> skillAt(const HotBloodSuit& suit, i64 level) {
    const auto row = suit.rowOf(level);
    return row && row->magic_type ? getSkillData(row->magic_type, row->magic_level) : nullptr;
  }
  static std::string descriptionOf(const HotBloodSuit& suit, i64 level) {
    const auto skill = skillAt(suit, level);
    return skill ? text("<font color='#dd68ff'>%s</font>", skill->desc) : "";
  }
};
const View<LZLegendSkillView> skillTip{{.style = Style::Modal}};

/// Shows one effect above everything else, and closes when it ends.
class LZSkillEffectView : public BaseView {
  struct {
    W effectNode;
  } ui = bound();
  Timer closing;

 public:
  void updateView(const Open::LZSkillEffectView& how) {
    constexpr double longest = 10;
    addEffect(ui.effectNode, how.effect, {.x = float(how.x), .y = float(how.y), .once = true, .callback = how.onEnd});
    closing = after(longest, [this] { close(); });
  }
};
const View<LZSkillEffectView> skillEffect{{.order = UI_ORDER_TIP, .style = Style::None}};

/// Shows the player or the hero in a newly gained piece.
class ShowLZSZRoleView : public BaseView {
  struct {
    W roleNode, tiplab;
  } ui = bound();

 public:
  void updateView(const Open::ShowLZSZRoleView& how) {
    RoleShow figure = dressedInGodPieces(how.hero, GodPieces::OrdinaryIfMissing);
    constexpr i64 mask = 12;  // the position of a hot-blood piece
    if (const auto worn = the<BagController>().getHasWearEquipByPos(mask, how.hero ? PACKAGE_TYPE_HERO_SZ : PACKAGE_TYPE_RXSZ))
      putOn(figure, worn->item_type);
    addRoleShowOnView(ui.roleNode, figure);
    ui.tiplab->setText(text("获得：%s", getItemNameTxt(how.item_type)));
  }
};
const View<ShowLZSZRoleView> gainShow{{.style = Style::Prop}};
const Sample sample{Open::ShowLZSZRoleView{.item_type = 11011010}};
}  // namespace
