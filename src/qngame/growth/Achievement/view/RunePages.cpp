/*
 * Sets up the rune tabs, draws the slots of each kind and the page that raises worn runes. One
 * RuneView serves the first four tabs: the tab's index sets its kind, from which the RuneSet is
 * worked out and everything on the page is drawn. RuneUpLevelView keeps a menu of worn runes in
 * step with the chosen step of its GrowthPage. Wearing, taking off and raising only send messages;
 * neither page changes the player's runes itself.
 */
#include "core/ui/menu.h"
#include "core/ui/tabs.h"
#include "platform/draw/pictures.h"
#include "qngame/growth/Achievement/Runes.h"
#include "qngame/growth/Achievement/messages.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// clang-format off
const TabWindow pages{{.name = "RuneBaseView"}, Frame::Tabs, "", {
    {runeKindNames[0], "RuneView", 100303001},
    {runeKindNames[1], "RuneView", 100303002},
    {runeKindNames[2], "RuneView", 100303003},
    {runeKindNames[3], "RuneView", 100303004},
    {"升级", "RuneUpLevelView", 100303005},
    {"兑换", "RuneDhView", 100303006},
    {"回收", "RuneRecyleView", 100303007}}};
// clang-format on

/// The six slots for one kind of rune. The tabs of all four kinds share this page.
class RuneView : public FactsView<RuneSet> {
  struct Slot {
    W icon, label, lock, condition, plus, replace;
  };
  struct {
    W background, beast, getAccess, fightBG, suit;
    std::array<W, runeSlots> runeNode_;
    AttributeRows attributes, suitAttributes;
  } ui = bound();
  // The widgets inside each node. One index, counted from 0, is shared by this array, runeNode_
  // and the slots of the RuneSet.
  std::array<Slot, runeSlots> slots;
  // Counts from 1, in the order of the first four tabs. It chooses the facts, pictures, positions
  // and package, so it may only hold 1 to runeKinds.
  i64 kind = 1;

 public:
  RuneView() {
    for (size_t i = 0; i < slots.size(); ++i) {
      // Looks for the widgets within one node, so all six nodes can use the same names for their
      // parts.
      bindWidgets(&slots[i], reflect::fields<Slot>, *ui.runeNode_[i]);
      onClick<&RuneView::press>(ui.runeNode_[i], i);
    }
    ui.getAccess->clicked = [this] {
      constexpr i64 waysToRunes = 10705;
      the<TipController>().showTipJumpView(
          {.parent = ui.getAccess, .id = waysToRunes, .offx = 200, .offy = 40, .callFunc = guard([this] { getWindow().close(); })});
    };
  }
  // Ignores an index outside the kinds, such as 5 to 7 for the remaining tabs, and the kind
  // already set. kind has to change before updateView, because workOut reads it.
  void changPageIndex(i64 index) override {
    if (index < 1 || index > runeKinds || index == kind) return;
    kind = index;
    updateView();
  }

 private:
  RuneSet workOut() const override { return {myself(), kind}; }
  void show(const RuneSet& now) override {
    ui.background->setPictureName(text("ui/jpg/runeBg_%s.jpg", kind));
    ui.beast->setPictureName(text("rune_beast_%s.png", kind));
    // Reads the picture set two lines above, so the background must be given its name first.
    ui.beast->setVisible(!the<Pictures>().has(ui.background->picture));  // the owner's picture has a beast of its own
    for (size_t i = 0; i < slots.size(); ++i) showSlot(i, now.slots[i]);
    showAttributes(now);
    showSuit();
  }
  void showSlot(size_t i, const RuneSlot& now) {
    constexpr std::array<std::string_view, runeSlots> names{"永生", "破军", "固守", "杀戮", "坚韧", "强体"};
    // Positions by kind, then by slot, as each kind has its own arrangement. kind counts from 1
    // and goes through nth, while i counts from 0: kind 2 with i = 0 gives {40, 180}.
    constexpr std::array<std::array<std::pair<int, int>, runeSlots>, runeKinds> places{{
        {{{60, 60}, {250, 20}, {440, 60}, {60, 300}, {250, 340}, {440, 300}}},
        {{{40, 180}, {150, 30}, {350, 30}, {460, 180}, {350, 330}, {150, 330}}},
        {{{250, 10}, {420, 110}, {420, 270}, {250, 360}, {80, 270}, {80, 110}}},
        {{{90, 40}, {410, 40}, {30, 190}, {470, 190}, {90, 340}, {410, 340}}},
    }};
    const auto [x, y] = nth(places, kind)[i];
    ui.runeNode_[i]->setPosition(float(x), float(y));
    Slot& slot = slots[i];
    // Without a worn rune there is no row; the label then shows the slot's own name in a fixed
    // colour instead of the level in the colour of the rune's quality.
    const auto row = getItemData(now.worn.item_type);
    addGloabItemToNode(slot.icon, now.worn, {.noEnable = true, .bgPath = ""});
    slot.label->setText(row ? text("Lv.%s", runeLevel(now.worn)) : std::string(names[i]));
    slot.label->setColour(row ? Color::COLOR_ITEM[row->name_color] : rgb(0xd6a100));
    slot.condition->setText(text("勇闯天关%s关解锁", now.req_layer));
    // The lock and its condition belong together. All marks are set on every call, because the
    // same widgets are used again for another kind.
    for (W only : {slot.lock, slot.condition}) only->setVisible(now.state == RuneSlotState::Locked);
    slot.plus->setVisible(now.state == RuneSlotState::CanWear);
    slot.replace->setVisible(now.state == RuneSlotState::CanReplace);
  }
  void showAttributes(const RuneSet& now) {
    const int job = int(the<MainPlayData>().job);
    List ids;
    i64 fight = 0;
    // An empty slot has no attributes: its id is 0 and it adds neither to the list nor to the
    // fight value.
    for (auto& slot : now.slots)
      if (const i64 id = attributeIdOfRune(slot.worn.item_type)) {
        ids.push_back(id);
        // The fight value of a rune grows with its level through runeTimes, so each is worked out
        // on its own and then added; one multiplier for the sum would be wrong with runes of
        // different levels.
        fight += fightCapacity(id, job, runeTimes(RuneType::of(slot.worn.item_type), runeLevel(slot.worn)));
      }
    AttrShow how{.colorName = "#a7815e", .colorValue = "#e1e1e1"};
    if (ids.empty()) {  // none is worn: the attributes that runes of this kind give, each with the value 0
      how.noValue = "0";
      for (i64 slot = 1; slot <= runeSlots; ++slot) {
        // Builds the type of the lowest quality for each slot, which is enough to learn which
        // attributes the slot can give. fight stays 0 in this case.
        const RuneType simplest{.kind = kind, .slot = slot, .quality = 1};
        ids.push_back(attributeIdOfRune(simplest.type()));
      }
    }
    ui.attributes.show(getTheAttrFormatTableByKeys(ids, how), how);
    ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = fight});
  }
  // Shows the suit of the level reached, or the first one as a goal. One piece of the suit's
  // quality is enough to find its text and its bonus.
  void showSuit() {
    // Relies on the sorts of the four kinds following one another in the order of kind: kind 1
    // gives ITEM_SORT_RUNE_QL itself and kind 3 the value 2 above it.
    const auto sort = ItemSort(ITEM_SORT_RUNE_QL + kind - 1);
    // A level of 0 would name a quality without runes, so a player without a suit is shown the one
    // of level 1.
    const i64 suitLevel = std::max<i64>(1, the<BagController>().getSuitLvByType(sort));
    const i64 piece = RuneType{.kind = kind, .slot = 1, .quality = suitLevel}.type();  // runes of that quality make a suit of that level
    const SuitShow suit = getTheSuitShowInfo({.item_type = piece,
                                              .equipData = &myself().package(runePackage(kind)),
                                              .posNum = {1, 2, 3, 4, 5, 6},
                                              .col = 2,
                                              .wornColour = "#4fb417"});
    ui.suit->setText(suit.text);
    const auto row = getItemData(piece);
    // A missing row or a suit_idx of 0 gives an empty result, which leads to an empty attribute
    // list below and so clears what another kind left there.
    const auto bonus = row && row->suit_idx ? getSuitEquipAttr(row->suit_idx) : Found<SuitTypeData>();
    AttrShow how;
    // Grey marks a bonus that is not in effect yet.
    if (!suit.complete()) how.colorName = how.colorValue = "#6C6C6C";
    ui.suitAttributes.show(bonus && bonus->attribute_id ? getTheAttrFormatTable(bonus->attribute_id, how) : AttrEntries(), how);
  }

  // The state worked out for the slot decides what a press does: go and unlock it, put on the
  // proposed rune, or show the worn one.
  void press(size_t i) {
    const RuneSlot& slot = shown().slots[i];
    auto& tips = the<TipController>();
    switch (slot.state) {
      case RuneSlotState::Locked:
        return tips.showConfirm(
            this, {.text = text("<font align=center><font color=#ff0000>勇闯天关%s关</font>才解锁,是否前往勇闯天关</font>", slot.req_layer),
                   .onFirst = [] { TransportUtil::go(SYS_CHALLENGE, 1); }});
      case RuneSlotState::CanWear:
      // Wearing and replacing send the same message; the package tells the kind, and proposal is
      // the rune chosen when the facts were worked out.
      case RuneSlotState::CanReplace: return request<c2s::fuwen_wear>(ui.runeNode_[i], i64(runePackage(kind)), slot.slot, slot.proposal);
      case RuneSlotState::Open:
        // An open slot with neither a worn rune nor a proposal has nothing to show.
        if (!slot.worn.item_type) return;
        // The button's callback copies kind and slot, since it runs later: by then another tab may
        // have changed kind, and the facts that slot refers to may have been replaced.
        return tips.showItemCommTips(slot.worn,
                                     {.showOneBtn = true, .rightBtnTxt = "卸下", .rightCallBack = [kind = kind, place = slot.slot] {
                                        send<c2s::fuwen_unwear>(i64(runePackage(kind)), place);
                                      }});
    }
  }
};
const View<RuneView> slotPage;

/// Lists the worn runes by kind, with the price and the gains of the chosen rune's next level.
class RuneUpLevelView : public GrowthPage<RuneLevels> {
  struct Group {
    W name;
  };
  struct Entry {
    W name;
  };
  struct {
    W none, details, icon, title, attr_now, attr_next, fightBG, cost, btn_upLevel, chatBg, rb_access, btnFirst;
    widgetMenu<Group, i64, Entry, i64> list;
  } ui = bound();
  // The runes the menu was last filled with. Its rows are drawn from here by place, so this must
  // be up to date before the menu is shown or redrawn.
  std::vector<RuneLevels::Rune> runes;

 public:
  RuneUpLevelView() {
    raisesBy(ui.btn_upLevel);
    tellsToHold(ui.btn_upLevel, ui.chatBg);
    ui.list.onDrawFirst([this](Group& row, i64 kind) {
      row.name->setText(std::string(nth(runeKindNames, kind)));
      // A kind gets a badge if at least one of its runes can be raised, so it can be seen while
      // the group is closed.
      row.name->redDot = std::ranges::any_of(runes, [&](auto& rune) { return kindOf(rune) == kind && rune.isReady(); });
    });
    ui.list.onDrawSecond([this](Entry& row, i64 place) {
      const auto rune = std::ranges::find(runes, place, &Step::place);
      if (rune == runes.end()) return;
      row.name->setText(titleOf(*rune));
      row.name->redDot = rune->isReady();
    });
    // Opening the kind of the chosen rune leaves the choice alone. Opening another selects a rune
    // there, and the handler below then makes it the chosen step.
    ui.list.onOpen([this](i64 kind) {
      if (kind != kindOf(getStep())) ui.list.select(firstToRaise(kind));
    });
    ui.list.onSelect([this](i64 place) {
      // showMenu selects the rune that is already the step. Without this check, that would choose
      // it again and start another round of drawing.
      if (place != getStep().place) choose(place);
    });
    constexpr i64 sources = 10706;
    for (W way : {ui.rb_access, ui.btnFirst}) way->clicked = [this, way] { showSources(way, sources); };
  }

 private:
  // A place stands for both kind and slot; kindAt and slotAt take it apart again.
  static i64 kindOf(const RuneLevels::Rune& rune) { return RuneLevels::kindAt(rune.place); }
  /// The place of the rune to choose when the player opens a kind: the first one that can be raised, or the very first one.
  i64 firstToRaise(i64 kind) const {
    const auto isOfKind = [=](auto& rune) { return kindOf(rune) == kind; };
    const auto ready = std::ranges::find_if(runes, [&](auto& rune) { return isOfKind(rune) && rune.isReady(); });
    if (ready != runes.end()) return ready->place;
    // Used unchecked, so the kind must have a worn rune. The menu ensures this, as it makes a
    // group only for a rune it has found.
    return std::ranges::find_if(runes, isOfKind)->place;
  }
  static std::string titleOf(const RuneLevels::Rune& rune) {
    const auto row = getItemData(rune.item.item_type);
    // Falls back to colour 1 for an item without a row.
    return Color::getColorTxt(Color::COLOR_ITEM_STR[row ? row->name_color : 1],
                              text("%s Lv.%s", getItemName(rune.item.item_type), rune.level));
  }
  void show(const RuneLevels& now, const RuneLevels::Rune& rune) override {
    // Place 0 belongs to the step that stands for having no rune on.
    const bool isWorn = rune.place != 0;
    ui.none->setVisible(!isWorn);
    ui.details->setVisible(isWorn);
    // Comes before the return, so that the menu is also emptied when the last rune has been taken
    // off.
    showMenu(now, rune.place);
    if (!isWorn) return;
    addGloabItemToNode(ui.icon, rune.item);
    ui.title->setText(titleOf(rune));
    const RuneType type = RuneType::of(rune.item.item_type);
    const double times = runeTimes(type, rune.level);
    const int job = int(the<MainPlayData>().job);
    ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(rune.attrId, job, times), .hideBg = true});
    ui.attr_now->setText(attributesOf(rune.attrId, times));
    // The next level can have an attribute id of its own as well as a higher multiplier, so both
    // are changed. At the top the text is cleared.
    ui.attr_next->setText(rune.top ? "" : attributesOf(rune.nextAttrId, runeTimes(type, rune.level + 1)));
    const Demand& cost = rune.price();
    ui.cost->setText(
        rune.top ? ""
                 : text("消耗: %s", Color::getColorTxt(cost.met() ? "#00ff00" : "#ff0000", text("符文精华%s/%s", cost.need, cost.have))));
    ui.btn_upLevel->setText(rune.top ? "已满级" : "升级");
    if (rune.top) ui.btn_upLevel->setEnabled(false);
  }
  void showMenu(const RuneLevels& now, i64 chosen) {
    using Menu = decltype(ui.list);
    const auto places = [](auto& all) {
      List found;
      for (auto& rune : all) found.push_back(rune.place);
      return found;
    };
    // Compared before runes is replaced below. If the places are the same, as after a rise in
    // level, redrawing is enough and the menu keeps its groups and selection; a rune put on or
    // taken off changes the places and rebuilds it.
    const bool isSame = places(runes) == places(now.steps);
    runes = now.steps;
    if (isSame) return ui.list.redraw();
    std::vector<Menu::Group> groups;
    for (auto& rune : runes) {
      if (!rune.place) continue;  // stands for "no rune is worn"
      // Starts a group whenever the kind changes, so runes of one kind must stand side by side:
      // kinds 1, 1, 3 give two groups, but 1, 3, 1 would give three.
      if (groups.empty() || groups.back().first != kindOf(rune)) groups.push_back({kindOf(rune), {}});
      groups.back().entries.push_back(rune.place);
    }
    ui.list.show(std::move(groups));
    // Has to follow show, since the rune must be in the menu before it can be selected.
    ui.list.select(chosen);
  }
  // Lists normal attributes above special ones, each multiplied by times; the caller passes the
  // multiplier that fits the level.
  static std::string attributesOf(i64 id, double times) {
    return getTheAttrFormatStr(id, {.group = AttrGroup::Normal, .multi = times, .colorName = "#a7815e", .colorValue = "#a9a9a9"}).text +
           "<br/>" +
           getTheAttrFormatStr(id, {.group = AttrGroup::Special, .multi = times, .colorName = "#cf44e8", .colorValue = "#1ccd39"}).text;
  }
  // The message names the rune by package and slot, so the place is split into these two.
  void raise(const RuneLevels::Rune& rune) override {
    send<c2s::fuwen_up_level>(i64(runePackage(kindOf(rune))), RuneLevels::slotAt(rune.place));
  }
};
const GrowthPages<RuneUpLevelView> levels;
}  // namespace
