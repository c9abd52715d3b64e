#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_MINGWEN_DATA{68};

/// Inscriptions in the holes of worn pieces. The player and the hero each have a message that lists suits, and one for a single suit that
/// has changed.
namespace s2c {
struct mw_suit_info {
  List suit_types, suit_level;
  i64 special_active_info = 0;  // bit n says whether piece n has its special hole open
};
struct mw_suit_active_info {
  static constexpr MsgId id{338};
  i64 suit_types, suit_level, special_active_info;
};
struct hero_ming_wen_suit_info {
  static constexpr MsgId id{356};
  List suit_types, suit_level;
  i64 special_active_info = 0;
};
struct hero_ming_wen_suit_active_info {
  static constexpr MsgId id{357};
  i64 type, suit_level, special_active_info;
};
struct mwzb_formula_result {  // flag: whether luck has brought the next quality
  static constexpr MsgId id{10203};
  bool flag;
  i64 item_type;
};
}  // namespace s2c
namespace c2s {
struct dismount_mwzb {
  static constexpr MsgId id{318};
  i64 equip_pos, hole_pos;
};
struct inlaid_mwzb {
  static constexpr MsgId id{319};
  i64 equip_pos, hole_pos, item_id;
};
struct one_key_dismount_mwzb {
  i64 equip_pos;
};
struct dismount_hero_mwzb {
  static constexpr MsgId id{345};
  i64 equip_pos, hole_pos;
};
struct inlaid_hero_mwzb {
  static constexpr MsgId id{346};
  i64 equip_pos, hole_pos, item_id;
};
struct one_key_hero_dismount {
  static constexpr MsgId id{347};
  i64 equip_pos;
};
struct mwzb_formula {
  i64 quality;
  List item_ids;
};
struct use_optional_gift {
  static constexpr MsgId id{10524};
  i64 item_id, id_;  // id_: the number of the chosen entry, from 1
};
}  // namespace c2s
namespace Open {
struct MingWenSuitActView {
  i64 suitType = 1;
  bool hero = false;
};
struct MingWenGetTips {
  i64 itemType = 0;
};
struct MingWenSelfSelectionView {
  i64 item_id = 0, item_type = 60039101;
};
}  // namespace Open
