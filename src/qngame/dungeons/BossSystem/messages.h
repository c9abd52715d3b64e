#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_TJ_BOX_DAILY{7}, MODULE_TYPE_PERSSON_BOSS{14}, MODULE_TYPE_MAPOPEN{21}, MODULE_TYPE_BOSS_COMMON{22},
    MODULE_TYPE_BOSS_NOTICE{23}, MODULE_TYPE_BOSS_SCORE_DATA{24}, MODULE_TYPE_ANCIENT_BOSS{62}, MODULE_TYPE_HIGH_BOSS{64},
    MODULE_TYPE_BOSS_DATA{109};
/// The state of a boss: 0 alive, 1 it hasn't appeared yet, 2 killed until its next fixed hour. Any larger number is the time when it
/// revives.
enum BossState : int { BOSS_ALIVE = 0, BOSS_NOT_OUT = 1, BOSS_KILLED = 2 };
// Keys of the numbers that the server keeps in these modules. Most other keys are bosses or maps. In MODULE_TYPE_BOSS_COMMON, a map's
// number says until when the player needs no other scroll there.
enum BossCommonKey : i64 { BOSS_STAMINA = 1, BOSS_TOKENS = 3, BOSS_OTHERWORLD_STAMINA = 7 };
// a key of MODULE_TYPE_PERSSON_BOSS: how many personal bosses the player has killed. Its other keys are bosses: when each revives
constexpr i64 personalBosses = 1;
// WANTED_BOX + a series: the state of its box
enum BossWantedKey : i64 { WANTED_BY_MOUNTS = 1, WANTED_BY_WINGS, DEMON_REALM_OPEN = 4, WANTED_BOX = 10 };
constexpr std::array wantedSeries{WANTED_BY_MOUNTS, WANTED_BY_WINGS};
constexpr i64 wantedLand(i64 series, i64 n) { return (series == WANTED_BY_MOUNTS ? 900 : 800) + n; }  // the n-th map of the series
enum HighBossKey : i64 { HIGH_BOSS_DAY, HIGH_BOSS_VIP_USES, HIGH_BOSS_CARD_USES, HIGH_BOSS_USES, HIGH_BOSS_MORE_USES };
constexpr i64 PRIVILEGE_BOSS_USES = 10;  // + a tier: whether the player has challenged its boss today; also keys of MODULE_TYPE_HIGH_BOSS
enum BossDataKey : i64 { TEMPLE_BOXES_TAKEN = 1, VILLA_BOX_GATHERED, GUARDS_BEATEN, TEMPLE_KILLS };
enum AncientBossKey : i64 { ANCIENT_TASK = 1, ANCIENT_TASK_STATE, ANCIENT_STRENGTH = 5, ANCIENT_UNLOCKED = 7 };
// Keys of MODULE_TYPE_SCZL. BOSS_REVIVER: the tier of sponsorship that lets the player revive bosses; BOSSES_REVIVED_TODAY: how many bosses
// were revived today.
constexpr i64 BOSS_REVIVER = 3, BOSSES_REVIVED_TODAY = 10;

constexpr HudButton BUTTON_KUAFU{7};
namespace ChatViewTips {
constexpr HudIcon BossCK{1};
}

namespace s2c {
struct battle_boss_flush {  // the states of bosses (BossState, or when they revive), and their maps
  static constexpr MsgId id{159};
  List monsterid, time, mapid;
};
struct mirror_map_state {  // the states of bosses on the player's own copy of a map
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
struct sync_need_item_type {  // how many scrolls the player needs for each map now
  static constexpr MsgId id{10258};
  List map_ids, item_nums;
};
struct high_boss_prize {
  static constexpr MsgId id{10256};
  List item_types, item_nums;
  bool is_owner_prize;  // whether the player gets the owner's prize
  Written belonger_name;
  i64 belonger_look;
};
struct temple_camp_rank_info {  // how much damage each player has done to the map's public boss
  static constexpr MsgId id{10284};
  List ids, scores;
  std::vector<Written> names;
  i64 mapId;
};
struct temple_camp_personal_rank_info {
  i64 id, score;
  Written name;  // only sent when the player is new on the list
  i64 mapId;
};
}  // namespace s2c
template <> constexpr MsgId messageId<s2c::temple_camp_personal_rank_info>() { return 10285; }  // not in the struct, which has a field `id`

namespace c2s {
// requests for data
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

// requests to go to a boss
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
struct enter_new_user_fb {  // enters the player's own copy of the map
  i64 map_id;
};
struct challenge_lunhui_fb {};  // enters the fight against the guard of the samsara dream
struct challenge_yjjd_fb {};    // enters the fight against the guard of the demon realm

// other requests
struct reborn_monster {
  i64 map_id, monster_type;
};
struct take_monster_tj_box_prize {
  i64 series;  // the series of wanted bosses: 1 mounts, 2 wings
};
struct take_temple_box {};
struct unlock_ancient_boss {};
}  // namespace c2s

namespace Event {
struct Battle_BossFrush {  // the states of bosses have changed
  List monsterid{}, time{}, mapid{};
};
struct BossNumChanged {};   // the number of living bosses has changed
struct JINYING_NUM_FRUSH {  // the number of living elites on a map has changed
  i64 map_id = 0;
};
struct BossNoticeRed {};      // the bosses that wait for the player have changed
struct BossReqItemChange {};  // the number of scrolls that a map asks for has changed
struct SDRankChange {         // the ranks at a public boss have changed
  i64 mapId = 0;
};
}  // namespace Event

namespace Open {
struct MapOpenView {  // announces a new boss map
  i64 mapId = 0;
};
struct TipGBBoss {  // announces that a high-drop boss is back
  i64 monster_id = 0;
};
struct FieldNpcView {
  i64 npcId = 10360;
};
struct WantedTaskPreview {
  i64 mapId = 0;
};
struct TipsGBBossSuc {
  s2c::high_boss_prize prize{};
  i64 monster_id = 0;  // the boss that left the prizes: others may have fallen before the player reads this
};
}  // namespace Open

namespace Ask {
struct getMonsterNotice {  // whether the player wants a notice when this boss is back
  using Answer = bool;
  i64 boss = 0;
};
struct setMonsterNotice {
  using Answer = void;
  i64 boss = 0;
  bool on = false;
};
}  // namespace Ask
