/*
 * Looks up the tables of suits, formulas and upgrades, and finds the package in which a piece is
 * worn. Plain lookups go straight to a table by its key. Questions that need a pass over a whole
 * table, such as which items upgrades take, are answered from structures that collect the rows
 * beforehand and are reached through derived().
 */
#include "qngame/shared/item/EquipData.h"

#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/WornSuit.h"

std::optional<PackageType> packageFor(i64 item_type, bool hero) {
  const auto package = packageOf(getNewItemType(item_type), hero);
  // An empty result also leaves here. For soul bones, level 1 stays in PACKAGE_TYPE_BONE_1 and
  // level 3 goes two packages further, so these packages must have consecutive numbers.
  if (package != PACKAGE_TYPE_BONE_1) return package;
  // Soul bones of each stage, which is their level, are worn in a package of their own.
  return PackageType(PACKAGE_TYPE_BONE_1 + std::max<i64>(0, getEquipLevelByItemType(item_type) - 1));
}

// The comparison with the sort stands in for a missing value as 1 or 0.
bool SuitTypeData::listsPieces() const { return bujian_show_type.value_or(sortOfSuit(id) != ITEM_SORT_NORMAL_EQUIPMENT) == 1; }
Found<SuitTypeData> getSuitEquipAttr(i64 suit, i64 job) {
  const auto rows = table<SuitTypeData>().group(suit);
  if (rows.empty()) return {};
  const size_t place = size_t(std::min<i64>(job ? job : the<MainPlayData>().job, 3));  // the taoist, 4, has the third row
  // A suit with fewer rows than the place asks for shares its first row: job 2 gets the second of
  // three rows, but the first if it is the only one.
  return rows.size() >= place ? &rows[place - 1] : &rows[0];
}

Found<ItemFormulaData> getItemFormulaData(i64 itemtype) { return table<ItemFormulaData>().find(itemtype); }
std::vector<Found<ItemFormulaData>> getItemFormuByType(i64 upgrade_type) {
  const auto& server = the<GameData>();
  const std::pair<i64, i64> merged{server.getServerMergetCnt(), server.getServerMergetDay()};
  std::vector<Found<ItemFormulaData>> open;
  for (auto& r : table<ItemFormulaData>().all()) {
    // Pairs compare merges first and days only if the merges are equal. A server at {2, 1}
    // satisfies {1, 7}, but one at {1, 3} doesn't.
    const bool isOldEnough = server.getServerStartDay() >= r.begin_days && merged >= std::pair(r.merge_times, r.merge_days);
    if (r.upgrade_type == upgrade_type && isOldEnough) open.push_back(&r);
  }
  return open;
}
namespace {
struct SkillBooks {
  std::vector<Found<ItemFormulaData>> all;
  SkillBooks() {
    constexpr i64 combinesBooks = 6;
    for (auto& r : table<ItemFormulaData>().all())
      if (r.data == combinesBooks) all.push_back(&r);
    std::ranges::stable_sort(all, {}, [](auto& r) { return r->itemtype; });
  }
};
/// What pieces take to rise.
struct UpgradeMaterials {
  UpgradeMaterials() {
    for (auto& row : table<ItemUpgradeData>().all()) types.insert(row.req_id.begin(), row.req_id.end());
  }
  std::set<i64> types;
};
}  // namespace
bool isTakenByUpgrades(i64 itemtype) { return derived<UpgradeMaterials>().types.contains(itemtype); }
const std::vector<Found<ItemFormulaData>>& getCommbindSkillBook() { return derived<SkillBooks>().all; }

Found<ItemUpgradeData> getItemUpgradeData(i64 itemtype) { return table<ItemUpgradeData>().find(itemtype); }
/// The step that ends with this piece begins with the piece one level below.
Found<ItemUpgradeData> getTargetItemUpgradeData(i64 itemtype) {
  // For a piece of level 5, this finds the type of level 4 at the same position and returns the
  // row with that key.
  return getItemUpgradeData(
      getTheLegendEquipIdByRules(getNewItemType(itemtype), getEquipPosByItemType(itemtype), getEquipLevelByItemType(itemtype) - 1));
}
