#pragma once
#include <ranges>

#include "core/data/config.h"
#include "core/net/message.h"
#include "core/path/mapgrid.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

namespace s2c {
struct identifi_treasure_map_result {  // the map that an appraisal has brought
  static constexpr MsgId id{10266};
  i64 itemtype = 60037002;
};
struct open_treasure_map_flag {  // the place where a treasure map says to dig
  static constexpr MsgId id{10252};
  i64 item_type = 60037001, map_id = 103;
  List pos{};
  bool is_continue = false;
};
struct treasure_map_trigger_result {  // what the player has dug out
  static constexpr MsgId id{10214};
  bool is_enter_fb;  // whether the player has found the way to a vault instead of items
  List itemtypes, nums;
};
struct treasure_map_show {  // the boxes of a vault, to which some maps lead
  static constexpr MsgId id{10215};
  List itemtypes, nums, is_takes;
};
struct treasure_map_open_box {  // a box of the vault was opened
  static constexpr MsgId id{10216};
  i64 index;  // from 1
};
struct gb_box_open {  // the possible prizes of a mystery box
  static constexpr MsgId id{10244};
  i64 item_id;
  List itemtypes, nums;
  i64 best_index;
};
struct view_box_item_list {  // the possible prizes of a box of god costumes
  static constexpr MsgId id{10263};
  i64 item_id;
  List item_types, item_nums;
};
struct gb_box_prize_index {  // which prize of a mystery box was drawn
  static constexpr MsgId id{10223};
  i64 index;  // from 1
};
struct open_sz_box_result {  // which prize of a box of god costumes was drawn
  static constexpr MsgId id{10262};
  i64 index;  // from 1
};
}  // namespace s2c
namespace c2s {
struct identifi_treasure_map {};  // has an unknown map appraised
struct dig_treasure {
  i64 item_type;
};
struct enter_treasure_map {  // enters the vault to which this map has led
  i64 item_type;
};
struct use_diamond_open_treasure_box {  // whether the player opens paid boxes without being asked
  bool on;
};
struct open_treasure_box {};  // opens the next box of the vault
struct open_gb_box {          // draws the prize of a mystery box
  i64 item_id;
};
}  // namespace c2s

namespace TreasureConst {
// item types of treasure maps; an unknown map must be appraised before it leads anywhere
constexpr i64 unknownMap = 60037005, ordinaryMap = 60037001, betterMap = 60037002, bestMap = 60037003;
constexpr std::array<i64, 3> maps{ordinaryMap, betterMap, bestMap};
constexpr i64 GRATIS_COUNT = 3;     // how many appraisals of maps are free each day
constexpr i64 PRECIOUS_COUNT = 30;  // among this many appraisals in a row, at least one brings the best map
/// The box in each vault that shows a hint, since the player should open it first.
struct FirstBox {
  i64 map, config;
  MapCell at;
};
constexpr FirstBox ARROW_BOX[] = {{444, 4440001, {11, 87}}, {445, 4450001, {11, 87}}};
constexpr const FirstBox* firstBoxOn(i64 map) {  // null if the map isn't a vault
  const auto box = std::ranges::find(ARROW_BOX, map, &FirstBox::map);
  return box == std::end(ARROW_BOX) ? nullptr : box;
}
struct AppraisalPrice {
  i64 max_times;  // the first appraisal of a day that costs this much
  i64 req_gold;   // in yuanbao
};
constexpr AppraisalPrice YUANBAO_COSTS[] = {{GRATIS_COUNT + 1, 5000}, {8, 10000}, {12, 20000}, {20, 50000}};
/// The price of the next appraisal if the player has had `appraisalsToday` of them today.
constexpr i64 priceOfNext(i64 appraisalsToday) {
  const i64 next = appraisalsToday + 1;
  for (auto [firstAppraisal, yuanbao] : YUANBAO_COSTS | std::views::reverse)
    if (next >= firstAppraisal) return yuanbao;
  return 0;  // the first ones of a day are free
}
}  // namespace TreasureConst
constexpr ModuleType MODULE_TYPE_TREASURE_MAP{67};
/// Keys of MODULE_TYPE_TREASURE_MAP.
enum TreasureKey : int {
  TREASURE_DATE = 0,  // the day to which TREASURE_TODAY belongs
  TREASURE_LUCK,      // how many appraisals there have been since the last best map
  TREASURE_TODAY      // how many appraisals there have been today
};

Can canAppraise(const PlayerFacts& who);  // whether the player has an unknown map, and the price of its appraisal

struct TreasureMapData {
  i64 item_type, from_day;
  std::string_view desc;
  std::span<const i64> dig_types, dig_nums;
  i64 vault, map_id;  // vault: how likely the place leads into a vault, in percent; map_id: the map of that vault
  std::span<const i64> vault_types, vault_nums, prices, preview1, preview2;
  i64 jp_num;  // how many items at the beginning of each preview are grand prizes
};
struct BoxItemData {
  static constexpr std::string_view mayLack[] = {"title_picture", "recordType"};
  i64 item_type, type;
  std::string_view title, title_picture;  // title_picture: replaces the words of `title`
  std::span<const i64> prize_types, prize_nums;
  i64 best;
  i64 recordType;  // the log that announces the prizes of such boxes; 0: that of most boxes
  RecordType log() const { return recordType ? RecordType(recordType) : RECORD_TYPE_CS_BOX; }
};
enum BoxType : int {
  BOX_TYPE_GB = 1,  // a mystery box
  BOX_TYPE_SZ       // a box of god costumes
};
/// The row for treasure maps of this type on the given day of the server: what they lead to can change with its age.
Found<TreasureMapData> treasureMap(i64 item_type, i64 serverDay);

namespace Open {
struct TreasureGuideView {
  s2c::open_treasure_map_flag where{};
};
struct TreasurePreview {
  i64 item_type = TreasureConst::betterMap;
};
struct TreasureAwardShowView {
  s2c::identifi_treasure_map_result map{};
};
struct TreasureAward {
  std::string title{}, desc{}, title1{};
  std::vector<Item> awards{};
  bool isDouble = false;             // shows each prize as two halves
  bool light = false;                // shows a light behind the prizes
  bool flag = false;                 // shows a mark on each prize
  std::function<void()> callfunc{};  // called when the window closes
};
struct TreasureResultView {
  Item item{};
};
struct TreasureBoxView {
  i64 item_id = 0;
  std::vector<Item> prizes{};
  i64 best = 0;
};
}  // namespace Open
namespace Event {
struct VaultChange {};  // the boxes of the vault have changed
struct BoxDrawn {       // the prize of a box was drawn
  i64 index = 1;        // its place among the possible prizes, from 1
};
}  // namespace Event
