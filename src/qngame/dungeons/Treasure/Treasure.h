#pragma once
#include "core/data/config.h"
#include "core/net/message.h"
#include "core/path/mapgrid.h"
#include "qngame/shared/character/PlayerFacts.h"

namespace s2c {
struct identifi_treasure_map_result {
  static constexpr MsgId id{10266};
  i64 itemtype = 60037002;
};
struct open_treasure_map_flag {  // the place where a treasure map says to dig
  static constexpr MsgId id{10252};
  i64 item_type = 60037001, map_id = 103;
  List pos{};
  bool is_continue = false;
};
struct treasure_map_trigger_result {
  static constexpr MsgId id{10214};
  bool is_enter_fb;
  List itemtypes, nums;
};
struct treasure_map_show {  // the boxes of a vault, to which some maps lead
  static constexpr MsgId id{10215};
  List itemtypes, nums, is_takes;
};
struct treasure_map_open_box {
  static constexpr MsgId id{10216};
  i64 index;
};
struct gb_box_open {
  static constexpr MsgId id{10244};
  i64 item_id;
  List itemtypes, nums;
  i64 best_index;
};
struct view_box_item_list {
  static constexpr MsgId id{10263};
  i64 item_id;
  List item_types, item_nums;
};
struct gb_box_prize_index {
  static constexpr MsgId id{10223};
  i64 index;
};
struct open_sz_box_result {
  static constexpr MsgId id{10262};
  i64 index;
};
}  // namespace s2c
namespace c2s {
struct identifi_treasure_map {};
struct dig_treasure {
  i64 item_type;
};
struct enter_treasure_map {
  i64 item_type;
};
struct use_diamond_open_treasure_box {  // whether the player opens paid boxes without being asked
  bool on;
};
struct open_treasure_box {};
struct open_gb_box {
  i64 item_id;
};
}  // namespace c2s

namespace TreasureConst {
constexpr i64 unknownMap = 60037005, ordinaryMap = 60037001, bestMap = 60037003;
constexpr std::array<i64, 3> maps{60037001, 60037002, 60037003};
// GRATIS_COUNT: how many appraisals of maps are free each day; PRECIOUS_COUNT: after how many the best map is certain
constexpr i64 GRATIS_COUNT = 3, PRECIOUS_COUNT = 30;
/// The box in each vault that shows a hint, since the player should open it first.
struct FirstBox {
  i64 map, config;
  MapCell at;
};
constexpr FirstBox ARROW_BOX[] = {{444, 4440001, {11, 87}}, {445, 4450001, {11, 87}}};
struct AppraisalPrice {
  i64 max_times, req_gold;
};
constexpr AppraisalPrice YUANBAO_COSTS[] = {{GRATIS_COUNT + 1, 5000}, {8, 10000}, {12, 20000}, {20, 50000}};
constexpr i64 priceOf(i64 appraisalsToday) {
  i64 price = 0;
  for (auto& cost : YUANBAO_COSTS)
    if (cost.max_times - 1 <= appraisalsToday) price = cost.req_gold;
  return price;
}
}  // namespace TreasureConst
constexpr ModuleType MODULE_TYPE_TREASURE_MAP{67};
enum TreasureKey : int { TREASURE_DATE = 0, TREASURE_LUCK, TREASURE_TODAY };  // keys of MODULE_TYPE_TREASURE_MAP

struct TreasureMapData {
  i64 item_type, from_day;
  std::string_view desc;
  std::span<const i64> dig_types, dig_nums;
  i64 vault, map_id;
  std::span<const i64> vault_types, vault_nums, prices, preview1, preview2;
  i64 jp_num;
};
struct BoxItemData {
  i64 item_type, type;
  std::string_view title;
  std::span<const i64> prize_types, prize_nums;
  i64 best;
};
enum BoxType : int { BOX_TYPE_GB = 1, BOX_TYPE_SZ };
Found<TreasureMapData> treasureMap(i64 item_type, i64 serverDay);

namespace Open {
struct TreasureGuideView {
  s2c::open_treasure_map_flag where{};
};
struct TreasurePreview {
  i64 item_type = 60037002;
};
struct TreasureAwardShowView {
  s2c::identifi_treasure_map_result map{};
};
struct TreasureAward {
  std::string title{}, desc{}, title1{};
  std::vector<Item> awards{};
  // isDouble: shows each prize as two halves; light: shows a light behind them; flag: shows a mark on each
  bool isDouble = false, light = false, flag = false;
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
struct BoxDrawn {
  i64 index = 1;
};
}  // namespace Event
