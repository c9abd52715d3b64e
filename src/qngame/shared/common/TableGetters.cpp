/*
 * Finds rows of the configuration tables by key, level, job or other columns. A getter takes a
 * table or the group under a key, then picks a row by its place, counted from 1, or by the columns
 * that must match, with the small helpers at the top. A row that isn't found comes back empty and
 * tests as false, while getSceneNpc throws instead. Getters that depend on the player's job and
 * level or on the server's age read them when called, so the same call may answer differently
 * later.
 */
#include "qngame/shared/common/TableGetters.h"

#include <set>

#include "core/data/gamedata.h"
#include "core/sdk/sdkinfo.h"
#include "qngame/Skill/SkillData.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/Item.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/ServerAge.h"

namespace {
// Job 0 stands for the player's own job, which is why getters can have 0 as their default.
i64 jobOr(i64 job) { return job ? job : the<MainPlayData>().job; }
// Caps the level at the last row: with 10 levels, level 12 gives the 10th row. Level 0 isn't
// raised to 1, and so finds no row.
Row levelOf(const Rows& levels, i64 level) { return levels.nth(std::min(level, i64(levels.size()))); }
struct Is {
  Column column;
  i64 value;
};
// Returns the first row in which all wanted columns match, compared as integers, or an empty row.
// Where several rows match, the order of the table decides.
Row rowWith(const Rows& rows, std::initializer_list<Is> wanted) {
  for (const auto row : rows)
    if (std::ranges::all_of(wanted, [&](auto& is) { return i64(row[is.column]) == is.value; })) return row;
  return {};
}

// Works on its own copy. The sort is stable, so rows with equal values keep their order, and sorts
// can be chained with the most important column last.
std::vector<Row> sortedBy(std::vector<Row> rows, Column column) {
  std::ranges::stable_sort(rows, {}, [column](auto& row) { return i64(row[column]); });
  return rows;
}
/// The first row of each skin that players can wear.
struct Skins {
  std::vector<Row> all;
  explicit Skins(std::string_view table) {
    constexpr i64 lastWorn = 3;
    std::set<i64> seen;
    // The type is tested first, so a row of a type above 3 doesn't mark its id as seen, and a
    // later row of that id can still be taken.
    for (const auto row : getConfig(table))
      if (i64(row["type"]) <= lastWorn && seen.insert(row["id"]).second) all.push_back(row);
    // Sorts by type, and by id within a type. Rows with (type, id) of (2, 5), (1, 9), (2, 3) end
    // up as (1, 9), (2, 3), (2, 5).
    all = sortedBy(sortedBy(std::move(all), "id"), "type");
  }
};
// derived is given a type and no arguments, so each table needs a type whose default constructor
// names it.
struct PlayerSkins : Skins {
  PlayerSkins() : Skins("SkinData") {}
};
struct HeroSkins : Skins {
  HeroSkins() : Skins("HeroSkinData") {}
};
std::vector<LookSkill> skillsOf(std::string_view table, Column activateLevel) {
  std::vector<LookSkill> skills;
  for (const auto row : getConfig(table))
    if (i64(row["prof"]) == the<MainPlayData>().job) skills.push_back({row["magic_type"], row[activateLevel]});
  return skills;
}
}  // namespace

const Value& getActTypeConfig(i64 act_type) { return the<ConfigManager>().literal(text("ActivityConf_%s", act_type)); }
const Value& getFestivalData(i64 festival) {
  // Static because the function returns a reference, which must outlive the call.
  static const Value none;
  return festival ? getLiteral(text("Festival%s", festival), festival) : none;
}

Row getHorseConfig(i64 level, bool isHero) { return getConfig(isHero ? "HeroHorseData" : "HorseData", level).nth(1); }
Row getWingConfig(i64 level, bool isHero) { return getConfig(isHero ? "HeroWingsData" : "WingsData", level).nth(1); }
Row getHorseSkinData(i64 skin, i64 level) { return levelOf(getConfig("HorseSkinData", skin), level); }
Row getWingsSkinData(i64 skin, i64 level) { return levelOf(getConfig("WingsSkinData", skin), level); }
Row getSkinConfigData(i64 skin, i64 level) { return getConfig("SkinData", skin).nth(level); }
Row getHeroSkinConfigData(i64 skin, i64 level) { return getConfig("HeroSkinData", skin).nth(level); }
const std::vector<Row>& getSkinConfigData() { return derived<PlayerSkins>().all; }
const std::vector<Row>& getHeroSkinConfigData() { return derived<HeroSkins>().all; }
// Prefers the row of the job; a footmark without one falls back to the first row of its group.
Row getFootmarkDataConfig(i64 footmark, i64 job) {
  const auto variants = getConfig("FootmarkData", footmark);
  const auto own = rowWith(variants, {{"prof", jobOr(job)}});
  return own ? own : variants.nth(1);
}
std::vector<Row> getFootmarkDataConfig() {
  std::vector<Row> rows;
  std::set<i64> seen;
  for (const auto row : getConfig("FootmarkData"))
    if (i64(row["prof"]) == the<MainPlayData>().job && seen.insert(row["id"]).second) rows.push_back(row);
  return rows;
}
Row getWingSkillData(i64 index, i64 job) { return rowWith(getConfig("WingsMagicData", index), {{"prof", jobOr(job)}}); }
std::vector<LookSkill> getWingMagic() { return skillsOf("WingsMagicData", "activate_wings_level"); }
std::vector<LookSkill> getHorseMagic() { return skillsOf("HorseMagicData", "activate_horse_level"); }

// Builds the item number that keys both tables: pos 3 and stage 5 give 1100000 + 30000 + 50 =
// 1130050. The stage must stay below 1000, or it would run into the digits of pos.
static i64 combinedSuitPiece(i64 pos, i64 stage) { return 1100000 + pos * 10000 + stage * 10; }
Row getSuitEquipUP(i64 pos, i64 stage) { return getConfig("ItemUpgradeData", combinedSuitPiece(pos, stage)).nth(1); }
Row getSuitEquipFJ(i64 pos, i64 stage) { return getConfig("ItemResolveData", combinedSuitPiece(pos, stage)).nth(1); }
// Takes two steps: the level leads to a stage, and the stage to the group in which type and job
// are matched. A level without a stage gives an empty row.
Row getSuperAttrCfg(i64 level, i64 attrType, i64 job) {
  const auto stage = getConfig("SuperAttrStageData", level).nth(1);
  return stage ? rowWith(getConfig("SuperAttrData", stage["stage"]), {{"attr_type", attrType}, {"prof", jobOr(job)}}) : Row();
}
Row getSWAttrData(i64 item_type, i64 attr_type, i64 job) {
  return rowWith(getConfig("TextureAttrData", getShenWenPosByItemType(item_type)), {{"attr_type", attr_type}, {"prof", jobOr(job)}});
}
// A level without a row of its own, such as 0, shows the first level.
Row getXingMingConfig(i64 item_type, i64 level) {
  const auto levels = getConfig("DragonStoneUpLevelData", item_type);
  const auto own = levels.nth(level);
  return own ? own : levels.nth(1);
}
Row getBaoWuEquipeConfig(i64 type, i64 pos, i64 level) {
  return rowWith(getConfig("GodWeaponEquipData", type), {{"pos", pos}, {"level", level}});
}
Row getShenBingConfig(i64 type, i64 growth_line, i64 level) {
  return rowWith(getConfig("GodWeaponData", type), {{"growth_line", growth_line}, {"level", level}});
}
// Goes from the item to its suit and from there to the suit's skill. A missing item or suit, or a
// 0 in suit_idx or magic_type, ends the search with an empty string.
std::string getKillSuitSkillIcon() {
  constexpr i64 weapon = 1, level = 16;
  const auto piece = getItemData(getTheLegendEquipIdByRules(ITEM_SORT_NORMAL_EQUIPMENT, weapon, level));
  const auto suit = piece && piece->suit_idx ? getSuitEquipAttr(piece->suit_idx) : nullptr;
  return suit && suit->magic_type ? std::string(getSkillData(suit->magic_type)->icon) : "";
}
// The key of the table goes first; only if it finds nothing is the whole table searched by the
// column itemtype.
Row getQuickBuyItems(i64 item_type) {
  const auto own = getConfig("QuickBuyData", item_type).nth(1);
  return own ? own : rowWith(getConfig("QuickBuyData"), {{"itemtype", item_type}});
}

// Keeps the rows whose map is still open: a limit of 0 never closes, and a limit of 7 includes day
// 7 but not day 8. A group of one row skips this test, so its row is returned even when the limit
// has passed or the map has no data.
std::vector<Row> getBossSuoyinData(i64 index) {
  const auto all = getConfig("BossSuoyinData", index);
  std::vector<Row> open;
  for (const auto row : all) {
    const auto map = getConfig("BossMapData", row["mapid"]).nth(1);
    const i64 limit = map ? i64(map["max_day_limit"]) : 0;
    if (all.size() == 1 || (map && (!limit || limit >= the<GameData>().getServerStartDay()))) open.push_back(row);
  }
  return open;
}
std::vector<Row> getShenYuConfig() {
  const i64 merges = the<GameData>().getKuaFuMergetCnt();
  if (!merges) return {};
  const auto& byMerges = the<ConfigManager>().literal("ShenYuData")["mergetIdxs"].list();
  // Must come before the clamp below, whose upper bound would otherwise be 0 and lie under its
  // lower bound of 1.
  if (byMerges.empty()) return {};
  // Merges beyond the list use its last entry: with 3 entries, 5 merges are clamped to 3 and read
  // index 2.
  return getBossSuoyinData(byMerges[size_t(std::clamp<i64>(merges, 1, i64(byMerges.size())) - 1)].number());
}
// Returns the place of the last row that is open now, counting closed rows too. If rows 2 and 3
// are both open, the stage is 3; if none is, it stays 1.
i64 getZSBossStage() {
  i64 stage = 1, place = 0;
  for (const auto row : getConfig("PersonalStage"))
    if (++place; checkOpenState(row["mergeStart"], row["mergeEnd"], row["cntStart"], row["cntEnd"])) stage = place;
  return stage;
}

std::vector<Row> getFindResourceData() {
  std::vector<Row> open;
  for (const auto row : getConfig("FindResourceData"))
    if (i64(row["req_level"]) <= the<MainPlayData>().getAllLevel() && i64(row["req_start_days"]) <= the<GameData>().getServerStartDay())
      open.push_back(row);
  return sortedBy(std::move(open), "type");
}
Row getFindResourceData(i64 type) { return getConfig("FindResourceData", type).nth(1); }
// The level is a place in the whole table, not a key, so the rows must stand in the order of their
// levels.
Row getOfficialDayPrizeData(i64 level) { return levelOf(getConfig("OfficialDayPrizeData"), level); }
std::vector<Row> getFirstChargeData(i64 day) {
  constexpr i64 firstPayment = 6;  // rows of it stand before those of the days after
  std::vector<Row> rows;
  // Day 0 walks through keys 1 to 6, while another day visits one key: day 3 reads key 9. Keys
  // without a row are skipped, so the result may be shorter.
  for (i64 key = day ? day + firstPayment : 1; key <= (day ? day + firstPayment : firstPayment); ++key)
    if (const auto row = getConfig("FirstChargeData", key).nth(1)) rows.push_back(row);
  return rows;
}
std::vector<Row> getTaskStepData(i64 utype, i64 task_id) {
  std::vector<Row> steps;
  for (const auto row : getConfig("TaskStepData", utype))
    if (i64(row["task_id"]) == task_id) steps.push_back(row);
  return steps;
}
Row getInteractiveGeneratorData(i64 interactive_type) {
  return rowWith(getConfig("InteractiveGeneratorData"), {{"interactive_type", interactive_type}});
}
std::vector<Row> getQualificationsnumData(i64 level) {
  std::vector<Row> rows;
  for (const auto row : getConfig("QualificationsnumData"))
    if (i64(row["level"]) == level) rows.push_back(row);
  return rows;
}
// Board and place share one key: board 2, place 15 is 20015. Places must stay below 10000 to keep
// boards apart.
Row getLuckyTttData(i64 board, i64 place) { return getConfig("LuckyTttData", board * 10000 + place).nth(1); }
i64 getSceneNpc(i64 map, i64 npc) {
  const auto scene = getConfig("scene", map).nth(1);
  if (!scene) throw Error(text("Can not find scene . scene : %s", map));
  const Value& npcs = scene["npc_list"];
  if (!npcs[npc]) throw Error(text("Can not find npc . scene : %s npc : %s", map, npc));
  return npcs[npc].number();
}

// Channel 0 means the one the SDK reports, which is text and has to be turned into a number to
// serve as a key.
static Row ofChannel(std::string_view table, i64 channel = 0) {
  return getConfig(table, channel ? channel : asInteger(Json(the<SdkInfo>().channel()), 0)).nth(1);
}
Row getFollowAward(i64 channel) { return ofChannel("FollowAccessData", channel); }
Row geVipServiceData() { return ofChannel("SvipData"); }
Row geSuperStarData() { return ofChannel("SuperStarData"); }
