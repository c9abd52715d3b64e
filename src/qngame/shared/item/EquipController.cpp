/*
 * Judges whether a character meets requirements of level, job, sex, items and money, and words the
 * results for display. Level checks end in check_req_level(), which compares one number of one
 * kind; check_level() first splits a requirement that mixes kinds. The checks of items, money and
 * wearing return an empty Can on success, else one with the reason for refusal. The rest brings
 * listed items into the form that a character gets, and counts the worn pieces of a suit while
 * building its coloured text.
 */
#include "qngame/shared/item/EquipController.h"

#include "core/ui/format.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"

std::string getReqLevelStr(i64 req_level) {
  const auto need = ReqLevel::of(req_level);
  if (need.stage) return text("%s阶", need.stage);
  if (!need.turns) return text("%s级", need.level);
  return text("%s转", need.turns) + (need.level ? text("%s级", need.level) : "");
}
// Compares one kind only: with a stage in req_level, its turns and level are ignored, so a mixed
// requirement has to come through check_level().
LevelCheck check_req_level(i64 req_level, i64 own_level) {
  const i64 stage = ReqLevel::of(req_level).stage;
  const i64 least = stage ? stage : req_level;  // if a stage is asked for, own_level is a stage, too
  return {.met = own_level >= least, .held = own_level, .need = (stage ? "转职" : "") + getReqLevelStr(req_level), .asked = req_level};
}
std::string LevelCheck::heldAndNeed() const {
  // The number in held doesn't show its own kind, so asked decides whether it is worded as a stage
  // or as turns and level.
  return text("%s/%s", ReqLevel::of(asked).stage ? text("%s阶", held) : getReqLevelStr(held), getReqLevelStr(asked));
}
/// A ReqLevel may ask for a stage of class change, and for turns and level as well. If the stage is reached, the result is about the rest.
LevelCheck check_level(i64 req_level, const CharacterData& who) {
  if (!ReqLevel::of(req_level).stage) return check_req_level(req_level, who.getAllLevel());
  const i64 turnsAndLevel = req_level % 1000000;  // the millions are the stage
  // For example, 3000080 splits into 3000000, which is compared with zhuanZhiLevel as stage 3, and
  // 80, which is compared with getAllLevel().
  const auto stage = check_req_level(req_level - turnsAndLevel, who.zhuanZhiLevel);
  return stage.met && turnsAndLevel ? check_req_level(turnsAndLevel, who.getAllLevel()) : stage;
}
LevelCheck check_level(i64 req_level) { return check_level(req_level, the<MainPlayData>()); }

std::string levelCondition(i64 req_level, const CharacterData& who) {
  if (!req_level) return "";
  const auto check = check_level(req_level, who);
  if (const i64 stage = ReqLevel::of(req_level).stage)
    return setTextColorExp(text("转职等级：%s级/%s级", who.zhuanZhiLevel, stage), check.met);
  return setTextColorExp(text("等级需求：%s/%s", getReqLevelStr(check.held), check.need), check.met);
}
Can check_req_id(i64 item_type, i64 count) { return the<BagController>().getItemCount(item_type) >= count ? Can() : Can(item_type); }
Can check_req_id(std::span<const i64> items, std::span<const i64> counts) {
  // Stops at the first item that falls short, so the refusal is about that one even if others are
  // missing, too. Empty lists pass.
  for (size_t i = 0; i < std::min(items.size(), counts.size()); ++i)
    if (const auto can = check_req_id(items[i], counts[i]); !can) return can;
  return {};
}
Can check_req_money(Money money, i64 amount) { return the<MainPlayData>().has(money, amount) ? Can() : Can(money); }

bool checkEquipBelong(const Item& item, const CharacterData& who) {
  const i64 job = getJobByItemType(item.item_type);
  const i64 sex = getSexByItemType(item.item_type);
  // A job or sex of 0 in the item's type fits everybody.
  return judge_is_equip(item) && (!job || job == who.job) && (!sex || sex == who.sex);
}
Can CheckCanEquipOn(const Item& item, const CharacterData& who) {
  // This comes before the level, so a piece for another job is refused for that reason and not
  // with a level to reach.
  if (!checkEquipBelong(item, who)) return "职业或性别不符";
  const auto row = getItemData(item.item_type);
  const auto level = check_level(row ? row->level_require : 0, who);
  return level ? Can() : Can(level.refusal());
}
std::vector<Item> asWorn(std::vector<Item> items) {
  // Only the type changes here; the number and the extra data of each item stay.
  for (auto& item : items) item.item_type = itemOf({item.item_type, item.item_num}).item_type;
  return items;
}
std::vector<Item> awardsOf(std::vector<Item> listed) {
  // Unlike in asWorn(), the whole award is replaced, so its number can change as well.
  for (auto& award : listed) award = itemOf({award.item_type, award.item_num});
  return listed;
}
std::vector<Item> awardsOf(std::span<const i64> types, std::span<const i64> nums) { return awardsOf(asListed(types, nums)); }
std::vector<Item> getItemsByEquipType(ItemSort sort) {
  std::vector<Item> found;
  for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType())
    if (getNewItemType(item.item_type) == sort) found.push_back(item);
  return found;
}

/// The positions of the pieces that belong to the suit.
static std::vector<i64> positionsOf(const SuitRequest& request) {
  // Positions from the caller win, and their order is the order of the names in the text.
  std::vector<i64> positions = request.posNum;
  if (!positions.empty()) return positions;
  for (i64 position = 1; position <= suitSize(getNewItemType(request.item_type)); ++position) positions.push_back(position);
  return positions;
}
static std::string titleOfSuit(const SuitRequest& request, i64 level) {
  const auto row = getItemData(request.item_type);
  const auto suit = row && row->suit_idx ? getSuitEquipAttr(row->suit_idx, request.job) : nullptr;
  // Without a row for the suit, the title is made from the level, such as "5阶套装".
  return suit ? std::string(suit->name) : text("%s阶套装", level);
}
SuitShow getTheSuitShowInfo(const SuitRequest& request) {
  const auto sort = getNewItemType(request.item_type);
  const i64 level = request.suitlv ? request.suitlv : getEquipLevelByItemType(request.item_type);
  // The package matters only if the request brings no equipData. A sort without a package is
  // looked up among the ordinary equipment.
  const auto package = packageOf(sort).value_or(PACKAGE_TYPE_EQUIP_NORMAL);
  const auto& worn = request.equipData ? *request.equipData : the<BagController>().getItemDatasByPackageType(package);
  const auto isWorn = [&](i64 position) {
    const i64 leastLevel = std::max<i64>(1, level);  // levelInSuit() is 0 for pieces that don't belong to the suit
    const auto item = worn.find(position);
    return item != worn.end() && levelInSuit(item->second, sort) >= leastLevel;
  };
  // Names the piece of exactly the suit's level, even where a higher one is worn. The sex is the
  // player's, also when equipData belongs to somebody else.
  const auto nameAt = [&, job = request.job ? request.job : mainPlayer().job](i64 position) {
    return getItemName(getTheLegendEquipIdByRules(sort, position, level, {job, mainPlayer().sex}));
  };
  const auto positions = positionsOf(request);
  SuitShow show;
  show.max = std::ssize(positions);
  std::string pieces;
  for (i64 n = 1; n <= show.max; ++n) {
    const i64 position = nth(positions, n);
    const bool isThere = isWorn(position);
    // Counting from 1 puts the break after each full line: with col 2 and five pieces, after the
    // second and the fourth. The others are followed by a wide space. col must not be 0, as it
    // divides.
    const bool endsLine = n % request.col == 0;
    if (isThere) ++show.have;
    pieces += text("<font color = %s>%s</font>%s", isThere ? request.wornColour : "#6c6c6c", nameAt(position), endsLine ? "<br/>" : "　");
  }
  show.text = text("<font color = #e9cf24>%s%s</font><font color = %s>(%s/%s)</font><br/>%s", titleOfSuit(request, level),
                   request.afterTitle, show.complete() ? "#00ff00" : "#ff0000", show.have, show.max, pieces);
  return show;
}
