#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/GameConsts.h"

namespace ChatViewTips {
constexpr HudIcon equip_lucky{2};
}

namespace s2c {
struct addition_info {  // enhancement levels by place
  List level;
  i64 suit_level = 0;
};
struct hero_addition_info {
  static constexpr MsgId id{353};
  List level;
  i64 suit_level = 0;
};
struct item_addtion_result {
  i64 result;  // as in Event::EnhancedResult
};
struct spirit_etc {  // infusion levels by place
  i64 role_id = 0;
  List levels;
  i64 suit_level = 0;
};
struct hero_spirit_etc {
  i64 role_id = 0;
  List levels;
  i64 suit_level = 0;
};
struct item_merge_succ {};
/// Zodiac enhancement: levels[n] is the level of the position poss[n]. Positions that aren't listed have level 0.
struct user_sx_addition_info {
  static constexpr MsgId id{358};
  i64 role_id = 0;
  List poss, levels;
};
struct hero_sx_addition_info {
  static constexpr MsgId id{359};
  i64 role_id = 0;  // the player's id, not the hero's
  List poss, levels;
};
}  // namespace s2c

namespace c2s {
struct addition_equip_level {
  i64 part;  // 0: all places
};
struct hero_addition_equip_level {
  i64 part;
};
struct up_addition_suit {};
struct hero_up_addition_suit {};
struct infuse_sp {
  i64 grid;
};
struct hero_infuse_sp {
  i64 grid;
};
struct active_infuse_level_attr {};
struct hero_up_infuse_suit {};
struct item_merge {
  i64 item_id;
  List item_ids;  // item ids of the copies that the fusion uses up
};
struct weapon_lucky {
  i64 package_type, item_id, oil_id;  // oil_id: 0 if no oil is left
  bool auto_buy;
};
struct sxzb_addition_up_level {
  static constexpr MsgId id{10471};
  i64 pos;
};
struct hero_sxzb_addition_up_level {
  static constexpr MsgId id{10472};
  i64 pos;
};

// soul stones; each request has a counterpart for the hero's pieces
struct inlaid_gem {
  i64 pos, slot, item_id;
};
struct inlaid_hero_gem {
  i64 pos, slot, item_id;
};
struct dismount_gem {
  i64 pos, slot;
};
struct dismount_hero_gem {
  i64 pos, slot;
};
struct upgrade_gem {
  i64 pos, slot;
};
struct upgrade_hero_gem {
  i64 pos, slot;
};
struct onekey_inlaid_gem {
  i64 pos;
};
struct onekey_inlaid_hero_gem {
  i64 pos;
};
struct onekey_upgrade_gem {
  i64 pos;
};
struct onekey_upgrade_hero_gem {
  i64 pos;
};
struct onekey_merge_gem {
  List types;
  i64 level;  // the highest level to make
};
}  // namespace c2s
namespace Event {
struct EnhancedLevels {
  bool hero = false;
  List raised{};  // places whose level has risen
};
struct EnhancedResult {
  i64 result;  // what the attempt has done to the level: 0 nothing, 1 raised it, 2 lowered it
};
struct FusionDone {};
}  // namespace Event

namespace Open {
struct ForgingGemSuit {
  bool hero = false;
};
}  // namespace Open
