#include "qngame/shared/item/SuitTip.h"

#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/InfoPanels.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/CalSuit.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"

namespace {
constexpr std::string_view grey = "#6C6C6C", green = "#46b038", purple = "#dd68ff", title = "#d08e4d";

/// The package with the worn pieces of this sort.
const Package& wornIn(const SuitTipOptions& options, ItemSort sort) {
  if (options.packageData) return *options.packageData;
  auto package = options.package;
  if (!package) package = packageOf(sort) ? packageOf(sort) : packageOf(sort, OfHero);  // some sorts only heroes wear
  return the<BagController>().getItemDatasByPackageType(package.value_or(PACKAGE_TYPE_EQUIP_NORMAL));
}
/// The level of what is worn at each place of the suit; 0 where nothing is.
List wornLevels(const SuitTypeData& suit, const SuitTipOptions& options) {
  const auto sort = sortOfSuit(suit.id);
  const auto& worn = wornIn(options, sort);
  List found;
  for (const i64 position : suit.suit_pos) {
    const auto at = worn.find(position);
    found.push_back(at == worn.end() ? 0 : levelInSuit(at->second, sort));
  }
  return found;
}
/// How far a suit is complete, and at which level it is shown.
struct Standing {
  i64 suit, have = 0, need = 0;
  List worn{};
  bool isActive() const { return have >= need; }
};
Standing standingOf(const SuitTypeData& row, const SuitTipOptions& options) {
  Standing s{.suit = row.id, .need = row.equip_num};
  if (options.isDress) s.worn = wornLevels(row, options);
  if (options.checkFunc) {  // the page counts the pieces itself
    const auto count = options.checkFunc(row.id);
    if (count.need) s.need = count.need;
    s.have = std::min(count.have, s.need);
    return s;
  }
  if (options.atOwnLevel) {  // only pieces count that reach the suit's own level
    s.have = std::ranges::count_if(s.worn, [&](i64 level) { return level >= levelOfSuit(row.id); });
    return s;
  }
  if (s.worn.empty()) return s;
  // Everywhere else, the suit rises with its pieces. Once it is complete, it has the level of the lowest one; until then, the first level.
  const i64 lowest = *std::ranges::min_element(s.worn);
  const bool isComplete = lowest > 0;
  if (isComplete) {
    s.have = s.need;
    s.suit = suitAtLevel(row.id, lowest);
  } else {
    s.have = std::ranges::count_if(s.worn, [](i64 level) { return level > 0; });
    s.suit = suitAtLevel(row.id, 1);
    while (s.suit < row.id && !getSuitEquipAttr(s.suit)) ++s.suit;  // the supreme suit begins at level 5
  }
  return s;
}
bool isOrdinary(const SuitTypeData& suit) { return sortOfSuit(suit.id) == ITEM_SORT_NORMAL_EQUIPMENT; }
/// The names of a suit's pieces, green if they are worn. For ordinary equipment, the tip usually says only that all of it must be worn.
std::string piecesOf(const SuitTypeData& suit, const Standing& standing, std::string_view indent, size_t perLine) {
  std::string lines;
  if (!suit.listsPieces()) return lines;
  for (size_t i = 0; i < suit.suit_pos.size(); ++i) {
    const bool worn = i < standing.worn.size() && standing.worn[i] >= levelOfSuit(suit.id);
    const std::string name = getItemName(pieceOfSuit(suit.id, suit.suit_pos[i]));
    lines += text("%s<font color='%s'>%s%s</font>", i % perLine ? "" : "<br/>", worn ? green : grey, indent, name);
  }
  return lines;
}
}  // namespace

widgetSuitTip::widgetSuitTip(Widget& parent) : Composite(parent, "widgetSuitTip") {
  ui.blocks.onDraw([this](Block& block, i64 suit) { draw(block, suit); });
}
void widgetSuitTip::updateSuitInfo(const SuitTipOptions& how) {
  options = how;
  List suits;
  const auto add = [&](i64 suit) {
    if (getSuitEquipAttr(suit) && !std::ranges::count(suits, suit)) suits.push_back(suit);
  };
  if (const auto item = getItemData(how.item_type)) {
    add(item->suit_idx);
    std::ranges::for_each(item->suit_types, add);
  }
  std::ranges::for_each(how.suitIds, add);
  ui.blocks.show(suits);
}
static void showSkill(const auto& block, const SuitTypeData& suit, bool isActive, bool isOutline) {
  const auto skill = suit.magic_type ? getMagicByLv(suit.magic_type, suit.magic_level) : nullptr;
  block.suitSkillNode->setVisible(bool(skill));
  if (!skill) return;
  block.skill_icon->setPictureName(getSquareSkillIcon(skill->icon));
  block.skill_icon->grey = !isActive;
  const auto title = isOutline ? text("[%s]", skill->name) : text("%s·Lv%s", skill->name, skill->level);
  block.skill_des->setText(Color::getColorTxt(isActive ? purple : grey, text("%s<br/>%s", title, skill->desc)));
}
void widgetSuitTip::draw(Block& block, i64 id) const {
  const auto given = getSuitEquipAttr(id);
  const auto item = getItemData(options.item_type);
  const bool ofHero = options.package && isHeroPackage(*options.package);
  const i64 job = characterOf(ofHero).job;
  const auto described = item && item->suit_idx == id ? suitTextOf(item->id, &wornIn(options, sortOfSuit(id)), job) : SuitText();
  if (!described.text.empty()) {
    block.suitDesc->setText(described.text);
    return showSkill(block, *given, described.isComplete, options.isOutline);
  }
  const Standing standing = standingOf(*given, options);
  const auto reached = getSuitEquipAttr(standing.suit);
  const auto& suit = reached ? *reached : *given;  // some levels have no row of their own
  const bool active = standing.isActive();

  const std::string_view bullet = options.isOutline ? "◆" : "";
  std::string lines = Color::getColorTxt(title, text("%s%s%s", bullet, isOrdinary(suit) ? "穿戴全套" : "", suit.name));
  if (options.isDress) lines += Color::getColorTxt(active ? "#00ff00" : "#ff0000", text(" (%s/%s)", standing.have, standing.need));
  const i64 jobOfItem = getJobByItemType(options.item_type);
  AttrShow look{.job = int(jobOfItem ? jobOfItem : job), .colorValue = active ? green : grey};
  if (!active) look.colorName = grey;
  if (options.isOutline) look.pretxt = "   ";
  block.suitDesc->setText(lines + piecesOf(suit, standing, options.isOutline ? "   " : " ", options.perLine) + "<br/>" +
                          getTheAttrFormatStr(suit.attribute_id, look).text);

  showSkill(block, suit, active, options.isOutline);
}
