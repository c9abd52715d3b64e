/*
 * Builds coloured rich text for a suit: its members' names with the quality, and its attributes
 * broken into lines. Neither function keeps state.
 */
#include "qngame/growth/MingWen/suitText.h"

#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/item/ItemData.h"

std::string getMWSuitName(const InscriptionSuit& suit, const std::vector<Item>& there, SuitColours colours, bool withQuality) {
  std::string name;
  size_t found = 0;
  for (auto& [order, type] : suit.members) {
    const bool has = std::ranges::find(there, type, &Item::item_type) != there.end();
    if (has) ++found;
    name += text("<font color=%s>%s</font>", has ? colours.there : colours.missing, getItemName(type));
  }
  if (!withQuality) return name;
  const auto rows = getMingWenSuitConf(suit.type);
  // The loop above goes over the members, so an inscription that is in `there` twice counts once.
  // The last row's req_num decides the colour of the quality.
  const bool complete = !rows.empty() && i64(found) >= rows.back().req_num;
  const auto quality = MingWenConst::ColorName(suit.quality);
  return name + text("<font color=%s> [%s]</font>", complete ? colours.there : colours.missing, quality.empty() ? "经典" : quality);
}
std::string getSuitAttr(i64 attr_id, int job, std::string_view colour, size_t perLine, size_t indent) {
  const std::string nextLine = "<br/>" + std::string(indent, ' ');
  std::string words;
  size_t count = 0;
  for (auto& attribute :
       formatTheAttrTabToStrTab(getTheAttrFormatTable(attr_id, {.job = job}), {.colorName = colour, .colorValue = colour})) {
    // With perLine 2, breaks come before the third and the fifth attribute, and none before the
    // first.
    if (count && count % perLine == 0) words += nextLine;
    words += " " + attribute;
    ++count;
  }
  return words;
}
