#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Item.h"

constexpr ModuleType MODULE_TYPE_START_SERVER{63}, MODULE_TYPE_MONSTER_HUNTER{92}, MODULE_TYPE_SECOND_WEEK_EVENT_DAILY{104},
    MODULE_TYPE_THIRD_WEEK_EVENT_DAILY{112}, MODULE_TYPE_CSZL{130}, MODULE_TYPE_CSZL_DAILY{131}, MODULE_TYPE_FOURTH_WEEK_EVENT{132},
    MODULE_TYPE_FOURTH_WEEK_EVENT_DAILY{133}, MODULE_TYPE_MERGE_SRV_ALL{134}, MODULE_TYPE_MERGE_SRV_PER_DAY{135},
    MODULE_TYPE_DOUBLE_XUNBAO{220};
/// Of pages that only the hall's table names.
constexpr ModuleType MODULE_TYPE_CHALLENGES{61}, MODULE_TYPE_SPECIAL_SALE{91}, MODULE_TYPE_DIRECT_SALE{93},
    MODULE_TYPE_SECOND_WEEK_EVENT{103}, MODULE_TYPE_THIRD_WEEK_EVENT{111}, MODULE_TYPE_MERGE_SRV_WEEKS{136}, MODULE_TYPE_TRIAL_PACK{218},
    MODULE_TYPE_TRIAL_EXCHANGE{219}, MODULE_TYPE_LUCKY_WHEEL{221};
constexpr HudButton BUTTON_KFHD{2};

namespace c2s {
/// A press on a page of the hall. What the operation says is the page's own affair.
struct executeSpecialEvent {
  i64 script, index, operation;
  std::string text;
};
/// The same on a page of a festival.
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
  i64 ware;  // slot * 100 + tier
};
struct exchange_mt_score_prize {
  i64 ware;
};
struct take_target_prize {  // of a chapter or a day of the challenge; 0: the chapter's own
  i64 group, target;
};
struct exchange_yzsl_prize {
  i64 id;
};
}  // namespace c2s
namespace s2c {
/// The best that a draw can bring has been drawn.
struct open_jp_result {
  static constexpr MsgId id{10267};
  i64 sourcetype;
  List itemtype, itemnum;
};
struct rxqb_result {  // what a treasure draw has brought
  static constexpr MsgId id{10277};
  List itemtypes{}, nums{};
};
struct fest_pt_result {  // a part of a picture that was lit, or 0 for the whole; and what came of it
  i64 index;
  List itemtypes, nums;
};
struct cz_blind_box_info {  // the opened box; nothing: it is closed
  static constexpr MsgId id{10261};
  List item_types{}, item_nums{};
  i64 buy_price = 0, discount = 0;  // in percent
  bool operator==(const cz_blind_box_info&) const = default;
};
struct activity_qmwb_info {  // what has been dug up on this floor
  static constexpr MsgId id{10273};
  List index{}, itemtypes{}, itemnums{};
  i64 jp_index = 0;  // the cell of the best prize
};
struct start_server_boss_status {
  static constexpr MsgId id{10010};
  i64 status = 0;  // 1: dead
};
struct gs_pray_prize {  // what a blessing brought
  List itemtypes, nums;
};
}  // namespace s2c

namespace Event {
struct TreasureDrawn {
  std::vector<Item> awards{};
};
struct FeastCalls {  // a feast of bosses has begun that the player has not looked at, or has no more to offer
  bool on = false;
};
struct BlindBoxInfo {};  // the server has told what is in it
struct PuzzleResult {
  i64 part = 0;
  std::vector<Item> awards{};
};
}  // namespace Event

namespace Open {
struct ActTypeKFQFReward {
  List itemtypes, nums;
};
struct KfqfVipTip {
  List times;  // by VIP level, from 0
};
struct RXQBAwardTip {
  std::vector<Item> awards{};
};
struct ActSubType_QBAwardView {
  i64 badge = 0;  // of the act
};
struct ActSubType_43_child {
  std::vector<Item> prizes{};  // by floor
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
  i64 page = 12, festival = 0;  // of the pass
};
struct ActSubType_20_bestTip {
  i64 item_type = 0, item_num = 1;
};
}  // namespace Open
