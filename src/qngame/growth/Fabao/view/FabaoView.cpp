/*
 * Shows the worn magic weapons of one player, with the skill of their suit, and a second window
 * that explains this skill. updateView() settles whose weapons are shown, then refresh() reads
 * that player's package, builds one entry for each position and derives the suit's level, icon and
 * glow. A change in the magic weapon package runs refresh() again. The level is kept in suitLevel,
 * which the skill button passes on to the second window.
 */
#include "core/ui/view.h"
#include "qngame/growth/Fabao/Fabao.h"
#include "qngame/growth/Fabao/FabaoController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Scene/SkillShow.h"

namespace {
constexpr i64 SUIT_SKILL_ID = 57021;

/// The five magic weapons of a player, one for each element, and the skill that they give together.
class FabaoView : public BaseView {
  struct Place {
    i64 position = 0;
    Item item{};  // the worn weapon; without one, the first that fits this place
    bool isWorn = false;
    bool operator==(const Place&) const = default;
    // Compares the position alone, so a place remains the same one when its weapon changes, while
    // == notices the change.
    bool isSame(const Place& o) const { return position == o.position; }
  };
  struct Slot {
    W self, icon, lab_eqname;
  };
  struct {
    struct {
      W self, icon;
    } btnSkill;
    W effectbg, resonance;
    RowList<Slot, Place> slots;
  } ui = bound();
  // refresh() writes suitLevel, and the skill button reads it at the click, so the window opens
  // with the level of the latest refresh. playerId must be set before worn() is called.
  i64 playerId = 0, suitLevel = 1;

 public:
  FabaoView() {
    listen<&FabaoView::onItems>();
    ui.btnSkill.self->clicked = [this] { open(Open::FabaoSkillView{suitLevel}); };
    ui.slots.onClick([this](const Place& place) { touch(place); });
    ui.slots.onDraw([this](Slot& slot, const Place& place) {
      constexpr std::string_view elements[] = {"金", "木", "水", "火", "土"};
      const auto element = nth(elements, place.position);
      const auto row = getItemData(place.item.item_type);
      auto& cell = addGloabItemToNode(
          slot.icon, place.item, {.noEnable = true, .hideLv = true, .hidItemEffect = true, .icon = refinedIconOf(place), .bgPath = ""});
      // An empty place shows the missing weapon: as a moving statue of stone if there are pictures for its animation, or else as a grey
      // icon.
      const bool isEmpty = !place.isWorn;
      // The check of row comes first because the item may have no data. Such a place falls back to
      // the grey icon.
      const bool isStatue = isEmpty && row && hasPictures(row->animation);
      cell.root().setVisible(!isStatue);
      slot.icon->grey = isEmpty;
      // Clears the animation that an earlier drawing may have left in this slot. It has to come
      // before addEffect(), or it would remove the new statue.
      slot.icon->loop(0);
      if (isStatue) addEffect(slot.icon, row->animation).shade = SHADER_TYPE_STONE;
      // A worn weapon of level 3 for fire reads "3阶·火", an empty place just "火".
      slot.lab_eqname->setText(place.isWorn ? text("%s阶·%s", getEquipLevelByItemType(place.item.item_type), element)
                                            : std::string(element));
    });
  }
  // A playerId of 0 means the player of this client.
  void updateView(const Open::FabaoView& how) {
    playerId = how.playerId ? how.playerId : the<MainPlayData>().playerId;
    refresh();
  }

 private:
  /// The icon of a weapon that its owner has refined; empty: the ordinary icon.
  std::string refinedIconOf(const Place& place) const {
    // An empty place counts as not refined, even if a level is known for its position, so the
    // missing weapon keeps its ordinary icon.
    const i64 refined = place.isWorn ? the<FabaoController>().getJinglanLevel(place.position, playerId) : 0;
    return FabaoController::getIcon(place.item.item_type, refined);
  }
  const Package& worn() const { return the<RoleController>().getTheNeedViewEquipData(playerId, PACKAGE_TYPE_MAGIC_WEAPON); }
  void refresh() {
    const WornSuit suit(worn(), FabaoCraft::places);
    std::vector<Place> places;
    // Positions start at 1, as in the keys of the package. If position 3 is empty, its entry holds
    // the first weapon for that position, with grid 3 and isWorn false, so each position has a
    // row.
    for (i64 position = 1; position <= FabaoCraft::places; ++position) {
      const auto piece = worn().find(position);
      const bool isWorn = piece != worn().end();
      const i64 first = getTheLegendEquipIdByRules(ITEM_SORT_MAGIC_WEAPON, position, 1);
      places.push_back({position, isWorn ? piece->second : Item{.item_type = first, .grid = position}, isWorn});
    }
    ui.slots.show(std::move(places));
    // Must precede the next line, which picks the icon of the skill by this level.
    suitLevel = suit.level();
    ui.btnSkill.icon->setPictureName(std::string(getMagicByLv(SUIT_SKILL_ID, suitLevel)->icon));
    ui.btnSkill.self->grey = !suit.isComplete();
    ui.resonance->setText(suit.isComplete() ? "共鸣已激活" : "集齐五件法宝激活共鸣");
    constexpr int glow = 78835;
    ui.effectbg->loop(suit.isComplete() ? glow : 0);
  }
  // A worn weapon opens its item tip. An empty place opens the view for its bottom_id, and does
  // nothing if the item has no data or no bottom_id.
  void touch(const Place& place) {
    // Handed to both kinds of tip, so that following a jump from there closes this window.
    const auto leave = guard([this] { close(); });
    if (place.isWorn)
      return the<TipController>().showItemCommTips(place.item, {.hideboth = playerId != the<MainPlayData>().playerId,
                                                                .jumpCallFunc = leave,
                                                                .packageData = worn(),
                                                                .icon = refinedIconOf(place)});
    if (const auto row = getItemData(place.item.item_type); row && row->bottom_id)
      the<TipController>().showTipJumpView(
          {.parent = {ui.slots.rowOf(place)}, .id = row->bottom_id, .offx = 342, .offy = 35, .callFunc = leave});
  }
  // Changes in other packages are ignored, since nothing shown here depends on them.
  void onItems(const Event::UpdateItemEnd& e) {
    if (e.package_type == PACKAGE_TYPE_MAGIC_WEAPON) refresh();
  }
};
const View<FabaoView> overview{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// Explains the skill of the five magic weapons.
class FabaoSkillView : public BaseView {
  struct {
    W plane, lab_Des;
  } ui = bound();

 public:
  // The text depends on the level in the message and stays blank if the skill has no data for it.
  // The demonstration below takes only the skill's id, so it is the same at each level.
  void updateView(const Open::FabaoSkillView& how) {
    const auto skill = getSkillData(SUIT_SKILL_ID, how.level);
    ui.lab_Des->setText(skill ? text("<font size=26 color='#a7815e'>%s：</font>%s<font color='#4fb417'>%s</font>", skill->name, skill->desc,
                                     skill->getSpecial())
                              : "");
    ui.plane->own<SkillShow>().show(SUIT_SKILL_ID);
  }
};
const View<FabaoSkillView> skill{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Prop}};
}  // namespace
