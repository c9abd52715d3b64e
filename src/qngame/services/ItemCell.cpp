/*
 * Draws an item into a cell: picture, glow, count, name and small tags. ItemCell::show stores the
 * item, fills the widgets from its table row and the options, and leaves the tags to showTags,
 * which reads the stored item. Each call sets all these widgets anew, so a cell can be reused for
 * another item. The same table also supplies a coloured short name as the emblem for a picture,
 * and AwardList draws each of its rows as such a cell.
 */
#include "qngame/services/ItemCell.h"

#include "core/config.h"
#include "core/gamedata.h"
#include "platform/brush.h"
#include "qngame/services/Cost.h"
#include "qngame/services/ItemData.h"
#include "qngame/services/TipController.h"

namespace {
/// By the number that an item's row has for it.
constexpr int specialItemEffect[] = {0,     79322, 79321, 79320, 79319, 79318, 79317, 79316, 79315, 79314, 79313,
                                     79312, 79311, 79306, 79305, 79333, 79332, 79331, 79330, 79243, 79107, 78968};

// takeLetter shortens name from the front, so the part it has eaten is the result and no letter is
// cut in half. "战士" with 1 gives "战"; a shorter name comes back whole.
std::string firstLetters(std::string_view name, size_t letters) {
  const std::string_view all = name;
  for (; letters && !name.empty(); --letters) takeLetter(name);
  return std::string(all.substr(0, all.size() - name.size()));
}
/// What stands on an item's icon while its picture is missing.
struct EmblemsOfItems {
  std::map<std::string_view, const ItemTypeData*> byIcon;
  EmblemsOfItems() {
    // Several items may share an icon; try_emplace keeps the first row and ignores later ones.
    for (auto& row : table<ItemTypeData>().all()) byIcon.try_emplace(row.icon, &row);
  }
};
const Service<Emblems> emblems{Life::Game, 30, [](Run& run) {
                                 run.add<Emblems>().find = [](const std::string& picture) -> std::optional<Emblem> {
                                   const auto& known = derived<EmblemsOfItems>().byIcon;
                                   const auto row = known.find(picture);
                                   if (row == known.end()) return {};
                                   return Emblem{firstLetters(row->second->name, 2), Color::COLOR_ITEM[row->second->name_color]};
                                 };
                               }};

// Gear of level 3 gives "3阶". Other items have level 0 and no tag, and neither has a dragon slayer
// piece of level 1.
std::string levelTag(const Item& item) {
  if (judge_is_totem(item.item_type)) return "图鉴";
  const i64 level = judge_is_equip(item) ? getEquipLevelByItemType(item.item_type) : 0;
  const bool first = checkTheEquipIsFitByType(item.item_type, ITEM_SORT_DRAGON_SLAYER) && level == 1;
  return level && !first ? text("%s阶", level) : "";
}
}  // namespace

int getShowEffectID(i64 item_type) {
  const auto row = getItemData(item_type);
  // Index 0 means no glow, so rows from 1 to 21 pick an effect: 1 gives 79322. An unknown item or
  // a number outside the table gives 0.
  return row && row->icon_effect > 0 && row->icon_effect < i64(std::size(specialItemEffect)) ? specialItemEffect[row->icon_effect] : 0;
}

ItemCell::ItemCell(Widget& holder) : Composite(holder, "ui/gloabItem.ui") {
  // The smaller side decides: a holder of 40 by 60 around a root 80 wide gives a scale of 0.5.
  const float fit = std::min(holder.width, holder.height) / root().width;
  root().scale = fit;
  root().setPosition((holder.width - root().width) / 2, (holder.height - root().height) / 2);
}
void ItemCell::show(const Item& shown, const CellOptions& options) {
  // Stored first, because showTags and the click handler read the member and not the argument.
  item = shown;
  const auto row = getItemData(item.item_type);
  ui.icon->setPictureName(row ? std::string(row->icon) : "item_empty.png");
  ui.icon->params["item_type"] = item.item_type;
  ui.icon->loop(options.hidItemEffect ? 0 : getShowEffectID(item.item_type));
  // A single item shows no number.
  ui.count->setText(item.item_num > 1 ? shortNumber(item.item_num) : "");
  ui.name->setText(options.showName && row ? Color::getItemNameTxt(row->name, row->name_color) : "");
  showTags(options);
  if (options.noEnable || !row)
    root().clicked = nullptr;
  else
    root().clicked = options.onClickFunc ? options.onClickFunc : [this] { the<TipController>().showItemCommTips(item); };
}
void ItemCell::showTags(const CellOptions& options) {
  const auto row = getItemData(item.item_type);
  const bool known = bool(row);
  ui.icontag->setText(known && !options.hideLv ? levelTag(item) : "");
  ui.job_icon->setText(known && !options.not_showJob ? firstLetters(JOB_NAME(row->prof_require), 1) : "");
  // An item may carry two kinds of stars; the higher count is shown.
  const i64 stars = std::max(item.exdata[ITEM_FIELD_DATA_GOD_STAR_LEVEL], item.exdata[ITEM_FIELD_DATA_SAMSARA_EQUIP_STAR_LEVEL]);
  std::string line;
  for (i64 i = 0; i < std::min<i64>(stars, 5); ++i) line += "★";
  // Up to five stars are drawn one by one, more as a number: 3 gives "★★★", 7 gives "★7".
  ui.star->setText(stars > 5 ? text("★%s", stars) : line);
  const i64 until = item.exdata[ITEM_FIELD_DATA_EXPIRE_TIME];
  // Without a time limit until is 0, which can count as over here; the text below therefore tests
  // until first.
  const bool over = double(until) <= the<GameData>().getCurServerTime();
  ui.topLabel->setText(!until ? "" : over ? Color::getRedTxt("已过期") : Color::getColorTxt("#1aba00", "限时"));
}

void AwardList::show(std::vector<Item> awards, const CellOptions& options) {
  // The options are copied into the handler, since rows may be drawn after this call has returned.
  onDraw([options](AwardRow& row, const Item& item) { addGloabItemToNode(row.self, item, options); });
  // The qualified name is needed: a plain show would call this method again without end.
  RowList::show(std::move(awards));
}
