#pragma once
#include "core/net/message.h"
#include "qngame/shared/growth/TierStar.h"

/// The samsara of the player and of the hero. Each request has a counterpart for the hero.
enum SamsaraKey : i64 {  // in MODULE_TYPE_SAMSARA and MODULE_TYPE_HERO_SAMSARA
  SAMSARA_LEVEL = 1,
  SAMSARA_EXP,        // cultivation, which pays for levels
  SAMSARA_EXCHANGED,  // exchanges made today
  SAMSARA_BOUGHT,     // bought exchanges that are still left
  SAMSARA_PURCHASES,  // exchanges bought today
  SAMSARA_PLACES,     // unlocked places, as Numbers::claimed() reads them
  SAMSARA_DREAM_OPEN,
  SAMSARA_RECASTS = 10,  // SAMSARA_RECASTS + place: how often its piece was recast
};
/// Six stars are a tier.
constexpr TierStar getLunHuiJieAndStar(i64 level) { return {(level + 5) / 6, level ? (level - 1) % 6 + 1 : 0}; }

namespace s2c {
struct samsara_addition_info {  // what recasting has added to a place so far
  static constexpr MsgId id{363};
  i64 role_id = 0, level = 0, pos = 0;
  List attr_type, attr_value;
  i64 pos_lock = 0;  // 1: unlocked
};
struct S2C_HERO_SAMSARA_ADDITION_INFO {
  static constexpr MsgId id{374};
  i64 role_id = 0, level = 0, pos = 0;
  List attr_type, attr_value;
  i64 pos_lock = 0;
};
}  // namespace s2c
namespace c2s {
struct exchange_samsara_exp {
  static constexpr MsgId id{10482};
};
struct up_samsara_level {
  static constexpr MsgId id{10484};
};
struct buy_samsara_exchange_times {
  static constexpr MsgId id{10485};
};
struct unlock_samsara_equip_grid {
  static constexpr MsgId id{10486};
  i64 pos;
};
struct samsara_addition {
  static constexpr MsgId id{10489};
  i64 pos;
};
struct exchange_hero_samsara_exp {};
struct up_hero_samsara_level {};
struct buy_hero_samsara_exchange_times {};
struct unlock_hero_samsara_equip_grid {
  i64 pos;
};
struct hero_samsara_addition {
  i64 pos;
};
}  // namespace c2s
namespace Open {
struct LunhuiSucView {  // announces a new tier
  i64 tier = 1;
};
}  // namespace Open
