#pragma once
#include "qngame/shared/common/Item.h"

// clang-format off
/// The kinds of bosses: `type` of boss maps, `boss_type` of monsters.
enum BossType : int {
  FLBOSS = 2,            // class-change hall
  ZSBOSS = 3,            // reincarnation
  ZQBOSS = 5,            // demon realm: mounts
  WINGBOSS = 6,          // divine domain: wings
  GRBOSS = 7,            // personal
  HJBOSS = 8,            // combo set
  VIPBOSS = 9,
  LUNHUIBOSS = 11,       // samsara dream
  YWBOSS = 12, YBBOSS1 = 12,  // field
  GBBOSS = 13,           // high drops
  DRAGONBOSS = 14,       // divine dragons
  SGBOSS = 15,           // ancient ruins
  HDBOSS = 16,           // chaos
  HLBOSS = 17,           // imperial tomb
  JJBOSS = 18,           // realm hall
  SXMJBOSS = 19,         // zodiac sanctuary
  SQMJBOSS = 21,         // artifact sanctuary
  SHEN_YUAN_BOSS = 22,   // abyss
  ZHU_ZAI_BOSS = 23,     // continent rulers
  SDBOSS = 24,           // temple
  HYBOSS = 25,           // legend membership
};
// clang-format on

/// Data for the boss pages that no table holds.
namespace BossSystemConst {

// the lists of the pages. The camp, from 101 to 103, matters only for the temple
std::vector<List> BOSS_VIEW_GROUP(BossType kind, i64 camp = 0);  // tiers; each is a list of boss maps
std::string BOSS_VIEW_NAME(BossType kind, i64 tier);             // tier: from 1
struct BossCamp {
  i64 camp;
  std::array<i64, 4> mapIds;
};
std::span<const BossCamp, 3> HL_BOSS_INFO();  // the floors of the imperial tomb that each camp sees
struct TombFloor {
  std::string title;  // the name of its picture
  i64 x, y;           // the cell of the floor's last boss, to which the player is led
};
TombFloor BOSS_HL_LIST(i64 mapId);
/// A kind of elites in the fields.
struct EliteBoss {
  std::string_view title_name;
  i64 look;
  std::span<const i64> mapIds;
  std::span<const i64> ELITE_BOSS_REWARD;  // item types
  i64 req_start_days = 0;
};
std::span<const EliteBoss> ELITE_BOSS_INFO();
/// A boss of the dragon villa.
struct VillaBoss {
  i64 monster_id;
  std::string_view time_start{}, cool_time{};  // as "hhmmss"; time_start: when the boss comes; cool_time: when its box disappears
  i64 x = 0, y = 0;                            // the boss's cell; 0: it appears anywhere
  std::string_view tail_str{};                 // what its fall brings; "": only its drops
  bool hasPlace() const { return x != 0; }
  bool isLord() const { return !tail_str.empty(); }  // whether its killer wins the villa, and it leaves a box for every player
};
std::span<const VillaBoss> BOSS_KF_LIST();
constexpr i64 villaBoxX = 89, villaBoxY = 95;  // the cell of the first boss's box
/// A boss for VIPs or for holders of a card, who can challenge it once a day.
struct PrivilegeBoss {
  i64 monster_id;
  std::string_view rate, bgPath, req_str;  // rate and bgPath: pictures; req_str: what the player needs
  i64 req_vip = 0;
};
const PrivilegeBoss& X_CFG(i64 tier);       // tier: 1 VIP, 2 week card, 3 month card
constexpr i64 PRIVILEGED_TIERS[] = {1, 3};  // the bosses for VIPs and for the month card are shown, the one for the week card isn't

// the ways to the maps
i64 BOSS_TYPE_TO_TELEPORT_ID(BossType kind);         // the teleport to the NPC who lets the player in; 0: none
i64 ELITE_BOSS_NPC_INFO(i64 mapId);                  // the teleport to the NPC of a field map; 0: none
std::string_view GOTO_BOSSTYPE_LINK(BossType kind);  // the command that opens their page in the boss hall; "": none
bool KUAFU_BOSS_TYPE(BossType kind);        // whether such bosses also have maps on cross servers; false for the rulers, though they do
bool ONLY_BOSS_MAP_VIP_REQ(BossType kind);  // whether no VIP level or sponsorship can replace the level that their maps ask for
bool NEED_MIRROR_MAP_CONF(i64 mapId);       // whether each player gets a copy with living bosses until the server's day 3
bool NEED_MIRROR_MAP_CONF_FIVE(i64 mapId);  // whether each player gets a copy with living bosses until the server's day 5

// texts and prizes
constexpr i64 eliteMonster = 1;    // the type of elites in MonsterTypeData
constexpr i64 overlordOfGear = 1;  // the boss_type of bosses that drop much gear; no maps are of this kind
// PrefixName: the text before the names of bosses with this boss_type; LastName: the text after them
std::string_view PrefixName(i64 boss_type), LastName(i64 boss_type);
std::string BOSS_NAME(i64 level);  // the tier that belongs to the level, such as 三阶; "": none
struct MapDesc {
  std::string_view desc, jumplink{};
};
std::span<const MapDesc> MAP_DESC(i64 mapId, BossType kind);  // up to four notes about the map
std::vector<Item> TASK_AWARD(i64 mapId);                      // the prizes of the map's wanted boss
struct Difficulty {
  std::string_view des = "<font color=#00ff00>简单</font>";
  i64 star_level = 1;
};
Difficulty BOSS_STAGE_DES_DATA(i64 mapId);
std::string_view dropTextTable(i64 boss);  // a note beside the list of the boss's drops; empty for most bosses
bool isPublicTemple(i64 mapId);            // whether this is the map of a temple's public boss, which all players fight together
std::string_view boss_sd_public_tips(i64 mapId);
/// The contents of a temple box: all of the usual items, and sometimes one of the rare ones.
struct TempleBox {
  std::array<i64, 4> usual, rare;
};
const TempleBox& templeBox(i64 openDay);
ScreenPlace MODEL_POS(i64 look);  // how far the boss's model is moved from its usual place

// the map's place among the maps that drop things for mounts, or for wings, from 1; 0: it isn't one of them
i64 x_horse_map_2_index(i64 mapId);
i64 x_wings_map_2_index(i64 mapId);
constexpr i64 SD_lq_max_count = 3;     // how many temple boxes the player may take in a day
constexpr i64 SD_s_max_count = 3;      // how many kills each box asks for
double nextTempleOpening(double now);  // when the public bosses come next: on Tuesday and Saturday evenings

/// A map that is announced when `attribute`, the player's turns of reincarnation or their realm, reaches `level`.
struct MapOpening {
  RoleAttribute attribute;
  i64 key;  // the setting that says whether the map was announced
  i64 level, mapId;
  i64 minDay = 0, maxDay = 0;  // the first and the last day of the server on which it is announced; 0: no limit
};
std::span<const MapOpening> MAP_OPEN_DATA();  // of several that are announced at once, the player sees the last
}  // namespace BossSystemConst
