#include <filesystem>
#include <regex>

#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "platform/os/files.h"
#include "playing.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "tablerules.h"

namespace {
using tablerules::numbers, tablerules::sheet;

/// Tables that no page uses.
const std::set<std::string> unread{"GodSuiteData", "GodWeaponEquipData"};
/// Materials that the tables of prizes below don't name, and where they come from.
const std::map<i64, std::string_view> elsewhere{
    {60021002, "bought at once where it is lacking"},
    {60061107, "the gifts of holy beasts"},
    {60110112, "a main task, and the mall"},
    {60271002, "the first boss of a day"},
    {60271003, "the first boss of a day"},
    {60271004, "the first boss of a day"},
    {60271005, "the first boss of a day"},
    {60271006, "the first boss of a day"},
    {60271007, "the first boss of a day"},
    {60271008, "the first boss of a day"},
    {60400001, "monsters, while the page of lucky bags is there"},
    {60410102, "every tenth boss of the hall of class change"},
    {60430031, "every tenth boss of the hall of realms"},
};

/// Everything that players can get by playing, without a payment.
struct Sources : Playing {
  std::set<i64> available;
  Sources() { login(Warrior, 300); }

  void addItems(std::string_view table, std::string_view column) {
    const Sheet& s = sheet(table);
    const char type = s.getColumns()[s.columnOf(Column(column))].type;
    for (const auto at : s.getRows())
      for (i64 item : numbers(Row(s, at), column, type)) available.insert(item);
  }
  /// Returns the types of the items that were in the bag.
  List emptyBag() {
    Belongings own(session());
    List items;
    const auto bag = own.packages().at(PACKAGE_TYPE_NORMAL);
    for (auto& [cell, item] : bag) {
      items.push_back(item.item_type);
      own.remove(item, item.item_num);
    }
    return items;
  }
  /// Adds what features give for killing bosses, in addition to the bosses' drops.
  void killBosses() {
    constexpr i64 boss = 2, enough = 60;
    emptyBag();
    i64 killed = 0;
    for (auto& monster : table<MonsterTypeData>().all()) {
      if (monster.type != boss) continue;
      if (killed == enough) break;
      ++killed;
      for (auto* step : OnKill::inOrder()) step->tell(session(), monster.id);
      for (i64 item : emptyBag()) available.insert(item);
    }
  }
  /// Each material that a page uses, with the name of a table that asks for it.
  static std::map<i64, std::string> askedFor() {
    constexpr i64 lastMoney = 1000;
    const std::regex asks("req_id|req_item(_?type)?|level_up_item");
    std::map<i64, std::string> asked;
    for (auto& file : std::filesystem::directory_iterator(the<Files>().find("config/CfgEtc.tsv")->parent_path())) {
      const auto name = file.path().stem().string();
      if (file.path().extension() != ".tsv" || unread.contains(name)) continue;
      const Sheet& s = sheet(name);
      for (auto& column : s.getColumns())
        if (std::regex_match(column.name, asks))
          for (const auto at : s.getRows())
            for (i64 item : numbers(Row(s, at), column.name, column.type))
              if (item > lastMoney && getNewItemType(item) == NEW_ITEM_TYPE_ITEM) asked[item] = name;
    }
    return asked;
  }
  void makeWhatCanBeMade() {
    const auto isAvailable = [this](i64 item) { return available.contains(item); };
    size_t before = 0;
    while (available.size() != before) {  // what has been made may be a material for something else
      before = available.size();
      for (const auto row : getConfig("ItemFormulaData"))
        if (std::ranges::all_of(std::span<const i64>(row["req_id"]), isAvailable)) available.insert(i64(row["itemtype"]));
      for (const auto row : getConfig("EquipmentRecyclingData"))
        if (isAvailable(row["item_type"]))
          for (i64 item : std::span<const i64>(row["target_itemtype"])) available.insert(item);
    }
  }
};
}  // namespace

/// Players must be able to get every material that a page uses by playing, without a payment.
TEST_F(Sources, giveAllMaterialsThatPagesUse) {
  killBosses();
  for (auto [table, column] : {std::pair("MaterialBossData", "prize_types"),
                               {"HeavenPassData", "prize_types"},
                               {"MonsterTowerData", "prize_types"},
                               {"GuildCtfData", "prize_types"},
                               {"DropShowData", "drop_show_item"},
                               {"TurnPostData", "award_item_types"}})
    addItems(table, column);
  i64 highest = 0;  // the level of the strongest ordinary monsters
  for (auto& monster : table<MonsterTypeData>().all())
    if (!monster.type) highest = std::max(highest, monster.level);
  for (const auto row : getConfig("MaterialDropData")) {
    const i64 item = row["item_type"];
    const i64 level = row["level"];
    EXPECT_LE(level, highest) << item << " " << getItemName(item)
                              << ": no monster leaves it, as MaterialDropData asks for a higher level than any in the fields";
    if (level) available.insert(item);
  }
  for (auto& [item, source] : elsewhere) available.insert(item);
  makeWhatCanBeMade();
  for (auto& [item, asking] : askedFor())
    EXPECT_TRUE(available.contains(item))
        << item << " " << getItemName(item) << ", asked for by " << asking
        << ", can't be had by playing. If it can, name the table of its prizes above, or add it to `elsewhere`";
}

/// If players lack a material, they must read where to get it.
TEST_F(Sources, areShownToPlayersWhoLackSomething) {
  const std::set<i64> madeThere{60021003, 60400001, 60400002};  // jades and lucky bags are made on the same pages that use them
  for (auto& [item, asking] : askedFor()) {
    const bool canBeBoughtAtOnce = the<BagController>().getQuickBuy(item).left;
    const bool hasLinks = !TransportUtil::openLinks(getItemData(item)->bottom_id).empty();
    EXPECT_TRUE(madeThere.contains(item) || canBeBoughtAtOnce || hasLinks)
        << item << " " << getItemName(item) << ", asked for by " << asking
        << ": players who lack it aren't told where to get it, as its bottom_id leads nowhere";
  }
}
