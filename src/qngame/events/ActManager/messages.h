#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Item.h"

constexpr ModuleType MODULE_TYPE_START_SERVER{63}, MODULE_TYPE_MONSTER_HUNTER{92}, MODULE_TYPE_SECOND_WEEK_EVENT_DAILY{104},
    MODULE_TYPE_THIRD_WEEK_EVENT_DAILY{112}, MODULE_TYPE_CSZL{130}, MODULE_TYPE_CSZL_DAILY{131}, MODULE_TYPE_FOURTH_WEEK_EVENT{132},
    MODULE_TYPE_FOURTH_WEEK_EVENT_DAILY{133}, MODULE_TYPE_MERGE_SRV_ALL{134}, MODULE_TYPE_MERGE_SRV_PER_DAY{135},
    MODULE_TYPE_DOUBLE_XUNBAO{220};
/// Modules that only the activity hall's table mentions, by their numbers.
constexpr ModuleType MODULE_TYPE_CHALLENGES{61}, MODULE_TYPE_SPECIAL_SALE{91}, MODULE_TYPE_DIRECT_SALE{93},
    MODULE_TYPE_SECOND_WEEK_EVENT{103}, MODULE_TYPE_THIRD_WEEK_EVENT{111}, MODULE_TYPE_MERGE_SRV_WEEKS{136}, MODULE_TYPE_TRIAL_PACK{218},
    MODULE_TYPE_TRIAL_EXCHANGE{219}, MODULE_TYPE_LUCKY_WHEEL{221};
constexpr HudButton BUTTON_KFHD{5};

namespace c2s {
/// A press on a page of the activity hall. Each page has its own operations.
struct executeSpecialEvent {
  i64 script, index, operation;
  std::string text;
};
/// A press on a page of a festival.
struct exec_festival_event {
  i64 festival, index, operation;
};
struct rxqb_draw {
  i64 utype;  // 1 for yuanbao, 2 for diamonds or tokens
};
struct lucky_spin_draw {};
struct change_name {
  static constexpr MsgId id{224};
  std::string name;
};
struct C2S_GUILD_CHNAGE_NAME {
  static constexpr MsgId id{841};
  std::string name;
};
struct query_cz_blind_box {};
struct choose_rxqb_prize {
  i64 group, index;
};
struct take_rxqb_times_prize {
  i64 getIndex;
};
struct buy_limited_time_sale_item {
  i64 ware;  // slot * 100 + tier, both from 1
};
struct exchange_mt_score_prize {
  i64 ware;
};
struct take_target_prize {
  i64 group;   // a chapter (1 to 10), or a day of the challenge (from 11 on)
  i64 target;  // a goal in that group; 0: the prize for the whole chapter
};
struct exchange_yzsl_prize {
  i64 id;
};
}  // namespace c2s
namespace s2c {
/// A prize that the player has won in a draw. The client may celebrate it.
struct open_jp_result {
  static constexpr MsgId id{10267};
  i64 sourcetype;  // which draw, such as ITEM_GET_LUCKY_SPIN
  List itemtype, itemnum;
};
struct rxqb_result {  // the prizes of a treasure draw
  static constexpr MsgId id{10277};
  List itemtypes{}, nums{};
};
struct fest_pt_result {  // the prizes of a jigsaw or of another draw
  i64 index;             // for a jigsaw: the part that was lit; 0: the whole picture
  List itemtypes, nums;
};
struct cz_blind_box_info {  // the contents of the blind box; without items, the box is closed
  static constexpr MsgId id{10261};
  List item_types{}, item_nums{};
  i64 buy_price = 0, discount = 0;  // discount: the share of the full price to pay, in percent
  bool operator==(const cz_blind_box_info&) const = default;
};
struct activity_qmwb_info {  // uncovered cells of the mine's current floor
  static constexpr MsgId id{10273};
  List index{}, itemtypes{}, itemnums{};
  i64 jp_index = 0;  // the cell with the best prize
};
struct start_server_boss_status {
  static constexpr MsgId id{10010};
  i64 status = 0;  // 1: the boss of the current feast is dead
};
struct gs_pray_prize {  // what a blessing has brought; experience is counted in units, see Prayer::experiencePerUnit()
  List itemtypes, nums;
};
}  // namespace s2c

namespace Event {
struct TreasureDrawn {
  std::vector<Item> awards{};
};
struct FeastInvites {
  bool on = false;  // whether the boss of a feast is out and the player hasn't opened its page yet
};
struct BlindBoxInfo {};  // the server has sent the contents of the blind box
struct PuzzleResult {
  i64 part = 0;  // the index of fest_pt_result
  std::vector<Item> awards{};
};
}  // namespace Event

namespace Open {
struct ActTypeKFQFReward {
  List itemtypes, nums;
};
struct KfqfVipTip {
  List times;  // blessings a day, by VIP level from 0 on
};
struct RXQBAwardTip {
  std::vector<Item> awards{};
};
struct ActSubType_QBAwardView {
  i64 badge = 0;  // the badge of the act whose prizes are listed
};
struct ActSubType_43_child {
  std::vector<Item> prizes{};  // the great prize of each floor
};
struct ActSubType_65_child_1 {
  struct Option {
    i64 index, itemtype, num, req_times;
    bool operator==(const Option&) const = default;
  };
  i64 group = 1;
  std::vector<Option> options{};
};
struct ActSubType_1_BuyTip {
  i64 page = 12, festival = 0;  // page: the pass; festival: its festival, or 0 in the activity hall
};
struct ActSubType_20_bestTip {
  i64 item_type = 0, item_num = 1;
};
}  // namespace Open
