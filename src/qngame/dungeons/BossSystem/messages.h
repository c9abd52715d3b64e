#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_TJ_BOX_DAILY{7}, MODULE_TYPE_PERSSON_BOSS{14}, MODULE_TYPE_MAPOPEN{21}, MODULE_TYPE_BOSS_COMMON{22},
    MODULE_TYPE_BOSS_NOTICE{23}, MODULE_TYPE_BOSS_SCORE_DATA{24}, MODULE_TYPE_ANCIENT_BOSS{62}, MODULE_TYPE_HIGH_BOSS{64},
    MODULE_TYPE_BOSS_DATA{109};
/// The state of a boss: 0 alive, 1 it hasn't appeared yet, 2 killed until its fixed hour or, for a PrivilegeBoss, until the player's next
/// challenge. Any larger number is the time when it revives.
enum BossState : int { BOSS_ALIVE = 0, BOSS_NOT_OUT = 1, BOSS_KILLED = 2 };
/// Keys of MODULE_TYPE_BOSS_COMMON. Its other keys are the ids of maps, with the time until which the player needs no other scroll there.
enum BossCommonKey : i64 { BOSS_STAMINA = 1, BOSS_TOKENS = 3, BOSS_OTHERWORLD_STAMINA = 7 };
// A key of MODULE_TYPE_PERSSON_BOSS: how many personal bosses the player has killed. Its other keys are the ids of these bosses, with the
// time when each revives.
constexpr i64 personalBosses = 1;
// The values of MODULE_TYPE_BOSS_NOTICE, by boss: whether the player wants a notice when this boss is back. Any other value also means yes.
// Without a value, the kind of boss decides (BossSystemController::isNoticeOn).
enum BossNoticeChoice : i64 { BOSS_NOTICE_ON, BOSS_NOTICE_OFF };

// Each day two bosses are wanted, and leave a box: one in the demon realm, where things for mounts drop, and one in the divine domain,
// where things for wings drop. (The wanted bosses of dungeons/BossWanted are others: their first kill drops more.) WANTED_BY_MOUNTS and
// WANTED_BY_WINGS stand for these two series of maps. Under the key of a series, the server keeps the wantedCode() of today's boss, and
// under WANTED_BOX + a series the state of its box.
enum BossWantedKey : i64 { WANTED_BY_MOUNTS = 1, WANTED_BY_WINGS, DEMON_REALM_OPEN = 4, WANTED_BOX = 10 };
enum WantedBoxState : i64 { BOX_LOCKED, BOX_WAITS, BOX_TAKEN };  // BOX_LOCKED: the player hasn't beaten the boss yet
constexpr std::array wantedSeries{WANTED_BY_MOUNTS, WANTED_BY_WINGS};
constexpr i64 wantedLand(i64 series, i64 n) { return (series == WANTED_BY_MOUNTS ? 900 : 800) + n; }  // the n-th map of the series
/// A wanted boss on the n-th map of its series, as one number: n * 100 plus the last two digits of the boss's id.
constexpr i64 wantedCode(i64 n, i64 boss) { return n * 100 + boss % 100; }
constexpr i64 landOfWanted(i64 series, i64 code) { return wantedLand(series, code / 100); }  // the map where that boss lives
// the first maps of the realms that open once the player has beaten their guards
constexpr i64 samsaraDreamMap = 851, demonRealmMap = 901;

/// Keys of MODULE_TYPE_HIGH_BOSS, for the challenges of high-drop bosses.
enum HighBossKey : i64 {
  HIGH_BOSS_DAY,        // the day to which the other numbers belong
  HIGH_BOSS_VIP_USES,   // challenges on maps for VIPs
  HIGH_BOSS_CARD_USES,  // challenges on maps for card holders
  HIGH_BOSS_USES,       // challenges on the other maps
  HIGH_BOSS_MORE_USES,  // how many more challenges the player may have on these other maps
};
// PRIVILEGE_BOSS_USES + a tier is a key of the same module: whether the player has challenged that PrivilegeBoss today.
constexpr i64 PRIVILEGE_BOSS_USES = 10;
/// Keys of MODULE_TYPE_BOSS_DATA. Its other keys are the ids of abyss maps, with the time until which the player needs no other scroll
/// there.
enum BossDataKey : i64 {
  TEMPLE_BOXES_TAKEN = 1,  // how many temple boxes the player has opened today
  VILLA_BOX_GATHERED,      // when the player last opened the dragon villa's box
  GUARDS_BEATEN,           // the floors of the abyss whose bosses the player has beaten, as Numbers::claimed() reads them
  TEMPLE_KILLS,            // kills in the temple that haven't brought a box yet
};
/// Keys of MODULE_TYPE_ANCIENT_BOSS.
enum AncientBossKey : i64 {
  ANCIENT_TASK = 1,      // the number of the player's task in the ancient ruins
  ANCIENT_TASK_STATE,    // AncientTasks::rewarded: this task is done
  ANCIENT_STRENGTH = 5,  // how much strength (神力值) the player has left for bosses of the ruins and of the chaos
  ANCIENT_UNLOCKED = 7,  // whether the player has opened the chaos
};
// Keys of MODULE_TYPE_SCZL. BOSS_REVIVER: the tier of sponsorship that lets the player revive bosses; BOSSES_REVIVED_TODAY: how many bosses
// were revived today.
constexpr i64 BOSS_REVIVER = 3, BOSSES_REVIVED_TODAY = 10;

constexpr HudButton BUTTON_KUAFU{8};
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
struct sync_boss_survive_nums {  // how many bosses of each type are alive
  static constexpr MsgId id{10251};
  List monster_type, nums;
};
struct sync_elite_survive_nums {  // how many elites of each look are alive on a map
  static constexpr MsgId id{10276};
  i64 map_id;
  List look, nums;
};
struct sync_need_item_type {  // how many scrolls the player needs for each map now
  static constexpr MsgId id{10258};
  List map_ids, item_nums;
};
struct high_boss_prize {  // what a high-drop boss has left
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
struct temple_camp_personal_rank_info {  // how much damage one player has done to the map's public boss by now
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
  i64 tier;  // of a PrivilegeBoss
};
struct enter_new_user_fb {  // enters the player's own copy of the map
  i64 map_id;
};
struct challenge_lunhui_fb {};  // enters the fight against the guard of the samsara dream
struct challenge_yjjd_fb {};    // enters the fight against the guard of the demon realm

// other requests
struct reborn_monster {  // revives a boss
  i64 map_id, monster_type;
};
struct take_monster_tj_box_prize {
  i64 series;  // the series of wanted bosses: 1 mounts, 2 wings
};
struct take_temple_box {};
struct unlock_ancient_boss {};  // opens the chaos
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
  i64 number = 0;  // of the announcement since the login; 0: it was opened in another way
};
struct TipGBBoss {  // announces that a high-drop boss is back
  i64 monster_id = 0;
};
struct FieldNpcView {
  i64 npcId = 10360;
};
struct WantedTaskPreview {  // shows the prizes of the map's wanted boss
  i64 mapId = 0;
};
struct TipsGBBossSuc {  // shows what a high-drop boss has left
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
