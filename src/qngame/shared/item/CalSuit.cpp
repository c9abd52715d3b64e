/*
 * Writes the text that tells which pieces of an item's suit are worn and what the suit gives when
 * it is complete. suitTextOf() picks a function by the item's sort. Each of these has partsOf()
 * find the suit, the job and the worn package, counts the worn pieces that are high enough, and
 * lets textOf() join the pieces with the suit's attributes. An item without a suit gets an empty
 * SuitText.
 */
#include "qngame/shared/item/CalSuit.h"

#include "core/ui/format.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"

static constexpr std::string_view grey = "#6C6C6C", green = "#46b038";

// A worn piece counts from suitLv upwards and then appears under its own name. With suitLv 80, a
// piece of suit level 90 is green, while one of 70 or an empty place shows in grey the name of the
// piece that the rules give for 80.
PartNames getPartNamesDefault(std::span<const i64> positions, const Package& worn, i64 suitLv, ItemSort sort, Wearer wearer) {
  PartNames names;
  for (const i64 position : positions) {
    const auto piece = worn.find(position);
    const bool counts = piece != worn.end() && levelInSuit(piece->second, sort) >= suitLv;
    const i64 named = counts ? piece->second.item_type : getTheLegendEquipIdByRules(sort, position, suitLv, wearer);
    if (!names.lines.empty()) names.lines += "<br/>";
    names.lines += Color::getColorTxt(counts ? green : grey, getItemName(named));
    names.count += counts;
  }
  return names;
}

namespace {
/// What a suit consists of, for an item that belongs to it.
struct Parts {
  Found<SuitTypeData> suit;
  i64 job = 0;
  // Not owned: points into the caller's package or into that of BagController, so Parts must not
  // outlive either.
  const Package* worn = nullptr;
};
/// Nothing if the item is of another sort, or its position doesn't belong to its suit.
std::optional<Parts> partsOf(i64 item_type, const Package* worn, i64 job, ItemSort sort) {
  const auto item = getItemData(item_type);
  if (!item || !item->suit_idx || getNewItemType(item_type) != sort) return {};
  // The item's own job wins; the caller's is used only for an item that has none.
  if (const i64 own = getJobByItemType(item_type)) job = own;
  const auto suit = getSuitEquipAttr(item->suit_idx, job);
  if (!suit || std::ranges::count(suit->suit_pos, getEquipPosByItemType(item_type)) == 0) return {};
  // Without a package from the caller, what is worn now counts. Keeping the address works because
  // getItemDatasByPackageType() returns a reference.
  return Parts{suit, job, worn ? worn : &the<BagController>().getItemDatasByPackageType(packageOf(sort).value())};
}
// While the suit is incomplete, `missing` colours both the names and the values of the attributes.
SuitText textOf(const Parts& parts, const std::string& pieces, bool isComplete, std::string_view missing = grey) {
  const AttrShow look{.job = int(parts.job),
                      .colorName = isComplete ? "#a78157" : missing,
                      .colorValue = isComplete ? std::string_view("#b7b78e") : missing};
  return {text("%s<br/>%s", pieces, getTheAttrFormatStr(parts.suit->attribute_id, look).text), isComplete};
}
std::string countOf(const Parts& parts, i64 have) {
  const i64 all = std::ssize(parts.suit->suit_pos);
  return text("穿戴全套%s%s", parts.suit->name, setTextColorExp(text("(%s/%s)", have, all), have >= all));
}
SuitText withNames(i64 item_type, const Package* worn, i64 job, ItemSort sort) {
  const auto parts = partsOf(item_type, worn, job, sort);
  if (!parts) return {};
  const auto& positions = parts->suit->suit_pos;
  // The level of this very item is the bar, so the same worn pieces may complete the suit for a
  // lower item and not for a higher one.
  const auto names = getPartNamesDefault(positions, *parts->worn, getEquipLevelByItemType(item_type), sort);
  return textOf(*parts, parts->suit->listsPieces() ? names.lines : countOf(*parts, names.count), names.count >= std::ssize(positions));
}
}  // namespace

SuitText getTJSuit(i64 item_type, const Package* packageData, i64 job) {
  return withNames(item_type, packageData, job, ITEM_SORT_SPECIAL_RING);
}
SuitText getRXSuit(i64 item_type, const Package* packageData, i64 job) {
  const bool isGodPiece = getEquipPosByItemType(item_type) <= POSITION_ARMOR;  // the others of that sort have another suit
  return isGodPiece ? withNames(item_type, packageData, job, ITEM_SORT_RXSZ) : SuitText();
}
SuitText getBaseSuit(i64 item_type, const Package* packageData, i64 job) {
  const auto parts = partsOf(item_type, packageData, job, ITEM_SORT_NORMAL_EQUIPMENT);
  if (!parts) return {};
  const auto& positions = parts->suit->suit_pos;
  // Weapons and armour are a level above the other pieces of their suit, so the level of this piece would leave those out.
  const i64 level = levelOfSuit(parts->suit->id);
  const auto names = getPartNamesDefault(positions, *parts->worn, level, ITEM_SORT_NORMAL_EQUIPMENT);
  // The count is shown in either case here, whereas withNames() shows either the names or the
  // count.
  const std::string pieces = parts->suit->listsPieces() ? "<br/>" + names.lines : "";
  return textOf(*parts, countOf(*parts, names.count) + pieces, names.count >= std::ssize(positions));
}
SuitText getZhuanZhiEquipSuitStr(i64 item_type, const Package* packageData, i64 job) {
  const auto parts = partsOf(item_type, packageData, job, ITEM_SORT_ZZZB);
  if (!parts) return {};
  constexpr std::string_view worn = "#00e15a", missing = "#6c6363";
  constexpr i64 inOneLine = 5;
  const i64 level = getEquipLevelByItemType(item_type), all = std::ssize(parts->suit->suit_pos);
  std::string names;
  i64 have = 0, named = 0;
  for (const i64 position : parts->suit->suit_pos) {
    const auto piece = parts->worn->find(position);
    const bool counts = piece != parts->worn->end() && levelInSuit(piece->second, ITEM_SORT_ZZZB) >= level;
    // Unlike in getPartNamesDefault(), the name always comes from the rules for this level, even
    // where a higher piece is worn.
    const std::string name = getItemName(getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, position, level));
    // Nothing precedes the first name, spaces precede the next four, and the sixth (named is 5)
    // begins a new line.
    if (named) names += named % inOneLine ? "  " : "<br/>";
    // If a name has no dot, find() returns npos and substr() keeps the whole name.
    names += Color::getColorTxt(counts ? worn : missing, name.substr(0, name.find("·")));  // without the level behind the dot
    have += counts;
    // Counts missing pieces too, since the line breaks depend on the names written and not on
    // those worn.
    ++named;
  }
  const bool isComplete = have >= all;
  const auto count = Color::getColorTxt(isComplete ? "#00ff00" : "#ff0000", text("(%s/%s)", have, all));
  const auto title = text("<font color='#ff9b00' size=27>%s%s</font>", parts->suit->name, count);
  return textOf(*parts, parts->suit->listsPieces() ? title + "<br/>" + names : title, isComplete, missing);
}
// packageData may be null.
SuitText suitTextOf(i64 item_type, const Package* packageData, i64 job) {
  switch (getNewItemType(item_type)) {
    case ITEM_SORT_SPECIAL_RING: return getTJSuit(item_type, packageData, job);
    case ITEM_SORT_RXSZ: return getRXSuit(item_type, packageData, job);
    case ITEM_SORT_NORMAL_EQUIPMENT: return getBaseSuit(item_type, packageData, job);
    case ITEM_SORT_ZZZB: return getZhuanZhiEquipSuitStr(item_type, packageData, job);
    default: return {};
  }
}
