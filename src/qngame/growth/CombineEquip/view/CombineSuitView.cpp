/*
 * Turns the worn combo pieces and the suit tables into text for two windows. The large one builds
 * a flat vector of lines, section by section, and hands it to a row list only when it is complete;
 * the kind of a line decides which widget of its row is seen. The small one shows a single level
 * of the suit with its item cells. Both separate the attributes of combined attacks from the plain
 * ones with isCombined, since the two groups are formatted differently.
 */
#include "core/ui/view.h"
#include "qngame/growth/CombineEquip/Combine.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemAttributes.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

namespace {
constexpr std::string_view bright = "#e9cf24", grey = "#6c6c6c";
constexpr i64 places = CombineEquipConst::places;

// The range depends on the order of the Attr enumerators. hj_pvp_dec lies outside it and is tested
// on its own; a new attribute of combined attacks must fall into the range or be added here.
bool isCombined(const AttrEntry& e) { return (e.key >= Attr::hj_pvp_dmg && e.key <= Attr::hj_pve_inc) || e.key == Attr::hj_pvp_dec; }
/// The attributes except those of combined attacks, which have a format of their own.
AttrEntries plainOf(i64 id, int job) {
  auto entries = getTheAttrFormatTable(id, {.job = job});
  std::erase_if(entries, isCombined);
  return entries;
}
i64 pieceOf(i64 place, i64 level) { return getTheLegendEquipIdByRules(ITEM_SORT_HJZB, place, level, {}); }
const Package& wornPieces() { return the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_HJZB); }

/// Lists all attributes of the combo set: those that its pieces give to the player and to the hero, and those that the whole suit gives at
/// its present level and at the next one.
class CombineSuitView : public BaseView {
  // One entry of the list. A single struct serves all kinds, so the fields that a kind doesn't use
  // keep their defaults.
  struct Line {
    /// Pair: two texts side by side; Whole: one text; Rule: a line between sections; Space: nothing.
    enum Kind { Pair, Whole, Title, Picture, Rule, Space } kind = Pair;
    std::string left;   // of a Picture: its name
    std::string right;  // of a Picture: the text that is shown without a picture
    float height = 28;
    bool operator==(const Line&) const = default;
  };
  struct Row {
    W desc1, desc2, desc, textTitle, picTitile, fenge_line;
  };
  struct {
    W fight_num_lab;
    RowList<Row, Line> show_list;
  } ui = bound();
  std::vector<Line> lines;

 public:
  CombineSuitView() {
    ui.show_list.onHeight([](const Line& line) { return line.height; });
    // Each draw sets every widget of the row, hidden ones included, so that nothing remains of a
    // line of another kind that the row showed before.
    ui.show_list.onDraw([](Row& row, const Line& line) {
      const auto showFor = [&](Line::Kind kind, W label, const std::string& text) {
        label->setVisible(line.kind == kind);
        label->setText(text);
      };
      showFor(Line::Pair, row.desc1, line.left);
      showFor(Line::Pair, row.desc2, line.right);
      showFor(Line::Whole, row.desc, line.left);
      showFor(Line::Title, row.textTitle, line.left);
      row.fenge_line->setVisible(line.kind == Line::Rule);
      row.picTitile->setVisible(line.kind == Line::Picture);
      row.picTitile->setPictureName(line.left);
      row.picTitile->setText(line.right);
    });
  }
  // Pieces and jobs that the caller leaves out are taken from this player and hero, so the same
  // window can show a set that is passed in. The lines are built anew on each call, and nothing is
  // appended to those of an earlier one.
  void updateView(const Open::CombineSuitView& how) {
    const Package& worn = how.equipData ? *how.equipData : wornPieces();
    const int playerJob = int(how.playerJob ? how.playerJob : the<MainPlayData>().job);
    const int heroJob = int(how.heroJob ? how.heroJob : the<MainHeroData>().job);
    const WornSuit suit(worn, places);
    lines = {{Line::Rule}, {Line::Title, "装备总属性"}};
    addAttributesOf(worn, playerJob, "tips_title19.png", "主角属性");
    lines.push_back({.kind = Line::Space, .height = 2});
    addAttributesOf(worn, heroJob, "tips_title18.png", "英雄属性");
    lines.insert(lines.end(), {{.kind = Line::Space, .height = 12}, {Line::Rule}, {Line::Title, "套装总属性"}});
    addSuit(suit, suit.level(), playerJob);
    // Below the top level the next one follows as a preview: a suit of level 3 lists levels 3 and
    // 4, one of the top level just its own.
    if (suit.level() < CombineEquipConst::topLevel) addSuit(suit, suit.level() + 1, playerJob);
    ui.show_list.show(lines);

    // The number counts the attributes of all pieces and those of the active suit, both for the
    // player's job. The hero's share is listed above but isn't part of it.
    i64 powerOfPlayer = 0;
    for (auto& [place, piece] : worn)
      for (i64 id : getItemAttributes(piece.item_type)) powerOfPlayer += fightCapacity(id, playerJob);
    if (const auto row = suit.suit(playerJob)) powerOfPlayer += fightCapacity(row->attribute_id, playerJob);
    ui.fight_num_lab->setText(std::to_string(powerOfPlayer));
  }

 private:
  // Puts two cells on a line. An odd number leaves the last right side empty: five cells make
  // three lines.
  void addPairs(const std::vector<std::string>& cells) {
    for (size_t i = 0; i < cells.size(); i += 2) lines.push_back({Line::Pair, cells[i], i + 1 < cells.size() ? cells[i + 1] : ""});
  }
  /// The attributes that all worn pieces give together. Those that the player would only get from pieces for the empty places are listed,
  /// too, with the value 0.
  static AttrEntries attributesOf(const Package& worn, int job) {
    constexpr i64 firstLevel = 1;
    List wornIds, allIds;
    for (i64 place = 1; place <= places; ++place) {
      const auto piece = worn.find(place);
      const bool isEmpty = piece == worn.end();
      // An empty place borrows the ids of its piece of level 1. They go into allIds alone, so they
      // add names to the list but no values.
      for (i64 id : getItemAttributes(isEmpty ? pieceOf(place, firstLevel) : piece->second.item_type)) {
        allIds.push_back(id);
        if (!isEmpty) wornIds.push_back(id);
      }
    }
    const auto given = getTheAttrFormatTableByKeys(wornIds, {.job = job});
    auto all = getTheAttrFormatTableByKeys(allIds, {.job = job});
    // The values in all include pieces that aren't worn, so each is replaced by the one from
    // given. If worn pieces give an attack of 10 to 20 and an empty place would add attack and
    // defence, attack shows 10 to 20 and defence 0.
    for (auto& e : all) {
      const auto own = std::ranges::find(given, e.key, &AttrEntry::key);
      e.low = own == given.end() ? 0 : own->low;
      e.high = own == given.end() ? 0 : own->high;
    }
    return all;
  }
  void addAttributesOf(const Package& worn, int job, std::string picture, std::string title) {
    auto entries = attributesOf(worn, job);
    // Returning before the picture is added avoids a heading with nothing below it.
    if (entries.empty()) return;
    // Both groups keep their order, and the returned range starts at the first combined attribute.
    // The two lists of cells are joined before they are paired: three plain and two combined cells
    // make three lines, the second of which holds one of each.
    const auto combinedAttacks = std::ranges::stable_partition(entries, std::not_fn(isCombined));  // these attributes come last
    auto cells = formatTheAttrTabToStrTab({entries.begin(), combinedAttacks.begin()});
    const auto combined =
        formatTheAttrTabToStrTab({combinedAttacks.begin(), combinedAttacks.end()}, {.colorName = "#ea3eff", .colorValue = "#dad9ca"});
    cells.insert(cells.end(), combined.begin(), combined.end());
    lines.push_back({Line::Picture, std::move(picture), std::move(title)});
    addPairs(cells);
  }
  // Adds the title with the count of pieces, the names of all pieces of that level, and what the
  // suit gives. The attributes stay grey until the count reaches the number of places.
  void addSuit(const WornSuit& suit, i64 level, int job) {
    const i64 count = suit.count(level);
    lines.push_back(
        {Line::Title, text("%s阶套装%s", level, Color::getColorTxt(count ? bright : "#ff0000", text("（%s/%s）", count, places)))});
    std::vector<std::string> pieces;
    for (i64 place = 1; place <= places; ++place)
      pieces.push_back(Color::getColorTxt(suit.levelAt(place) >= level ? bright : grey, getItemName(pieceOf(place, level))));
    addPairs(pieces);
    // The piece for the first place stands for the whole level: its suit_idx leads to the row of
    // the suit. Without that item or row, the title and the names remain and no attributes follow.
    const auto piece = getItemData(pieceOf(1, level));
    const auto row = piece ? getSuitEquipAttr(piece->suit_idx, job) : nullptr;
    if (!row) return;
    const bool complete = count >= places;
    const std::string_view colour = complete ? bright : grey;
    addPairs(formatTheAttrTabToStrTab(plainOf(row->attribute_id, job), {.colorName = colour, .colorValue = colour}));
    constexpr bool isSuit = true;
    const std::string combined = getHjAttrFormatTableByKeys(row->attribute_id, job, !complete, isSuit);
    // Empty parts are skipped, so a break at the end of the text doesn't add a blank line.
    for (auto line : split2(combined, "<br/>"))
      if (!line.empty()) lines.push_back({Line::Whole, text("  %s", line)});
  }
};
const View<CombineSuitView> suitView{{.style = Style::Prop}};

/// One level of the suit: which pieces of it are worn, and what it gives.
class CombineTipView : public BaseView {
  struct Cell {
    W self;
  };
  struct {
    W desc, attr;
    RowList<Cell, Item> items;
  } ui = bound();

 public:
  void updateView(const Open::CombineTipView& how) {
    const int job = int(the<MainPlayData>().job);
    // Type 3 at level 2 gives 30002. The levels must stay below 10000, or they would run into the
    // number of the next type.
    const i64 suitId = how.suit_type * 10000 + how.suit_lv;  // as SuitTypeData numbers suits
    const auto row = getSuitEquipAttr(suitId, job);
    if (!row || row->suit_pos.empty()) return;
    std::vector<Item> pieces;
    // The cells follow the order of suit_pos. An empty place gets an empty Item so that the later
    // ones keep their position, and a worn piece appears whatever its level is.
    for (i64 place : row->suit_pos) {
      const auto piece = wornPieces().find(place);
      pieces.push_back(piece == wornPieces().end() ? Item{} : piece->second);
    }
    ui.items.onDraw([](Cell& cell, const Item& item) { addGloabItemToNode(cell.self, item, {.noEnable = true, .bgPath = ""}); });
    ui.items.show(std::move(pieces));
    ui.desc->setText(std::string(row->name));
    const AttrShow look{.job = job, .colorName = "#eab871", .colorValue = "#eab871"};
    const std::string plain = formatTheStrTabToStr(formatTheAttrTabToStrTab(plainOf(row->attribute_id, job), look), look);
    const std::string combined = getHjAttrFormatTableByKeys(row->attribute_id, job);
    ui.attr->setText(plain + "<br/>" + combined);
  }
};
const View<CombineTipView> tipView{{.style = Style::Prop}};
}  // namespace
