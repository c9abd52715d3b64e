#pragma once
#include "core/net/message.h"

namespace s2c {
struct battle_boss_flush {  // states of bosses (BossSystemController.h) and where they live
  static constexpr MsgId id{159};
  List monsterid, time, mapid;
};
struct mirror_map_state {  // of bosses on a map of the player's own
  static constexpr MsgId id{10282};
  List monster_id, time;
};
struct sync_boss_survive_nums {
  static constexpr MsgId id{10251};
  List monster_type, nums;
};
struct sync_elite_survive_nums {
  static constexpr MsgId id{10276};
  i64 map_id;
  List look, nums;
};
struct sync_need_item_type {  // scrolls that entering takes now
  static constexpr MsgId id{10258};
  List map_ids, item_nums;
};
struct high_boss_prize {
  static constexpr MsgId id{10256};
  List item_types, item_nums;
  bool is_owner_prize;  // for the one who owned the boss
  std::string belonger_name;
  i64 belonger_look;
};
struct temple_camp_rank_info {  // damage done to the map's public boss
  static constexpr MsgId id{10284};
  List ids, scores;
  std::vector<std::string> names;
  i64 mapId;
};
struct temple_camp_personal_rank_info {
  i64 id, score;
  std::string name;  // only when the player is new on the list
  i64 mapId;
};
}  // namespace s2c
template <> constexpr MsgId messageId<s2c::temple_camp_personal_rank_info>() { return 10285; }  // `id` is a field of it

namespace c2s {
// asking
struct query_battle_boss {};
struct query_monster_survive_nums {
  static constexpr MsgId id{10453};
  i64 map_id;
};
struct query_elite_survive_nums {
  i64 map_id;
};
struct query_need_item_type {
  List map_ids;
};

// going there
struct enter_boss_map {
  i64 map_id;
};
struct enter_personal_boss_map {
  i64 monster_id;
};
struct enter_high_boss {
  i64 map_id;
};
struct enter_privilege_boss {
  i64 tier;
};
struct enter_new_user_fb {  // a copy of the map for the player alone
  i64 map_id;
};
struct enter_zz_chall_fb {
  i64 stage;
};
struct challenge_lunhui_fb {};  // the guards of the otherworlds
struct challenge_yjjd_fb {};

// acting
struct reborn_monster {
  i64 map_id, monster_type;
};
struct take_monster_tj_box_prize {
  i64 series;  // 1 mounts, 2 wings
};
struct take_temple_box {};
struct unlock_ancient_boss {};
}  // namespace c2s

namespace Event {
struct Battle_BossFrush {  // states of bosses have changed
  List monsterid{}, time{}, mapid{};
};
struct BossNumChanged {};   // living bosses of a map
struct JINYING_NUM_FRUSH {  // living elites of a map
  i64 map_id = 0;
};
struct BossNoticeRed {};      // which bosses wait for the player
struct BossReqItemChange {};  // scrolls that entering takes
struct SDRankChange {         // of a public boss
  i64 mapId = 0;
};
}  // namespace Event

namespace Open {
struct MapOpenView {  // a new boss map
  i64 mapId = 0;
};
struct TipGBBoss {  // a high-drop boss is back
  i64 monster_id = 0;
};
struct WantedTaskPreview {
  i64 mapId = 0;
};
struct TipsGBBossSuc {
  s2c::high_boss_prize prize{};
};
}  // namespace Open
