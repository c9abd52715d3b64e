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
  HJBOSS = 8,            // combined attack
  VIPBOSS = 9,
  LUNHUIBOSS = 11,       // samsara dream
  YWBOSS = 12, YBBOSS1 = 12,  // field
  GBBOSS = 13,           // high drops
  DRAGONBOSS = 14,       // ancient ruins, too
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

/// Facts that the boss pages show and that no table holds.
namespace BossSystemConst {

// lists of the pages; only those of the temple depend on the camp, from 101 to 103
std::vector<List> BOSS_VIEW_GROUP(BossType kind, i64 camp = 0);  // tiers, each a list of boss maps
std::string BOSS_VIEW_NAME(BossType kind, i64 tier);             // tiers count from 1
struct BossCamp {
  i64 camp;
  std::array<i64, 4> mapIds;
};
std::span<const BossCamp, 3> HL_BOSS_INFO();  // the imperial tomb's floors as each camp sees them
struct TombFloor {
  std::string title;  // the name of a picture
  i64 x, y;           // the cell to go to
};
TombFloor BOSS_HL_LIST(i64 mapId);
struct EliteBoss {
  std::string_view title_name;
  i64 look;
  std::span<const i64> mapIds;
  std::span<const i64> ELITE_BOSS_REWARD;  // item types
  i64 req_start_days = 0;
};
std::span<const EliteBoss> ELITE_BOSS_INFO();
struct VillaBoss {
  i64 monster_id;
  std::string_view time_start{}, cool_time{};  // "hhmmss": when it comes, when its box vanishes
  i64 x = 0, y = 0;                            // its cell; 0: it comes anywhere
  std::string_view tail_str{};
  bool hasPlace() const { return x != 0; }
};
std::span<const VillaBoss> BOSS_KF_LIST();
constexpr i64 villaBoxX = 79, villaBoxY = 95;  // where the box of the first boss lies
struct PrivilegeBoss {
  i64 monster_id;
  std::string_view rate, bgPath, req_str;  // two pictures; what it asks of the player
  i64 req_vip = 0;
};
const PrivilegeBoss& X_CFG(i64 tier);       // 1 VIP, 2 week card, 3 month card
constexpr i64 PRIVILEGED_TIERS[] = {1, 3};  // the tiers whose bosses are shown: not the week card's

// ways to the maps
i64 BOSS_TYPE_TO_TELEPORT_ID(BossType kind);         // to the NPC who lets the player in, 0: none
i64 ELITE_BOSS_NPC_INFO(i64 mapId);                  // the same for a field map
std::string_view GOTO_BOSSTYPE_LINK(BossType kind);  // a jump command, "": none
bool KUAFU_BOSS_TYPE(BossType kind);                 // whether such bosses have maps of their own on cross servers
bool ONLY_BOSS_MAP_VIP_REQ(BossType kind);           // whether only the level opens their maps, not a VIP level or a sponsorship
bool NEED_MIRROR_MAP_CONF(i64 mapId);                // whether each player has a copy with living bosses until day 3
bool NEED_MIRROR_MAP_CONF_FIVE(i64 mapId);           // the same until day 5

// texts and prizes
std::string_view PrefixName(i64 boss_type), LastName(i64 boss_type);  // what stands before and behind the name of such a boss; rich text
std::string BOSS_NAME(i64 level);                                     // the tier of a boss with that level, such as 三阶; "": it has none
struct MapDesc {
  std::string_view desc, jumplink{};
};
std::span<const MapDesc> MAP_DESC(i64 mapId, BossType kind);  // up to four
std::vector<Item> TASK_AWARD(i64 mapId);                      // what the wanted boss of a map brings
struct Difficulty {
  std::string_view des = "<font color=#00ff00>简单</font>";
  i64 star_level = 1;
};
Difficulty BOSS_STAGE_DES_DATA(i64 mapId);
std::string_view dropTextTable(i64 boss);  // a note beside the drops of a boss
bool hasPublicBoss(i64 mapId);             // the temples, whose boss is fought by all who come
std::string_view boss_sd_public_tips(i64 mapId);
/// What a temple box holds: all of the usual things, and sometimes one of the rare ones.
struct TempleBox {
  std::array<i64, 4> usual, rare;
};
const TempleBox& templeBox(i64 openDay);
ScreenPlace MODEL_POS(i64 look);  // how far a boss's model is moved from its usual place

// a map's place among the lands for mounts or for wings, from 1; 0: none
i64 x_horse_map_2_index(i64 mapId);
i64 x_wings_map_2_index(i64 mapId);
constexpr i64 SD_lq_max_count = 3;     // temple boxes a day
constexpr i64 SD_s_max_count = 3;      // kills for each box
double nextTempleOpening(double now);  // when the public bosses come: on Tuesday and Saturday evenings

/// Maps that are announced once the player has reached their level.
struct MapOpening {
  RoleAttribute attribute;
  i64 key;  // the setting that remembers that it was announced
  i64 level, mapId;
  i64 minDay = 0, maxDay = 0;  // days of the server; 0: no limit
};
std::span<const MapOpening> MAP_OPEN_DATA();
}  // namespace BossSystemConst
