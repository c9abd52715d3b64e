#pragma once
#include "base/base.h"

/// The vocabulary that the game server, the tables and all features share. There is one enum for each thing. Where a table or a message
/// numbers it in another way, its numbers are converted as they are read.
enum Job : int { Warrior = 1, Mage = 2, Taoist = 4 };
enum Sex : int { Male = 1, Female = 2 };
enum Whose : bool { OfPlayer, OfHero };  // for parameters called `bool hero`
std::string_view JOB_NAME(i64 job);
constexpr i64 jobIndex(i64 job) { return job == Taoist ? 3 : job; }  // the job's row in tables that have one for each: 1, 2, 3
constexpr i64 jobOfIndex(i64 index) { return index == 3 ? i64(Taoist) : index; }

enum Money : int {
  YuanBao = 1,
  GoldCoin = 2,
  Diamond = 5,
  Badge = 16,  // this and the next two are further kinds of money that the mall takes
  Honor = 23,
  Merit = 32,
};
std::string Money_Name(Money money);
/// The money behind a code of "where to get it" panels, buttons and gain effects: 0 and 5 diamonds, 1 and 3 yuanbao, 2 and 4 gold coins.
std::optional<Money> moneyOfCode(i64 code);

std::string_view KFCAMP_NAME(i64 camp);     // name of a camp in the cross-server war, 101 to 103
std::string_view TQ_NAME_DEFINT(i64 tier);  // name of a tier of sponsorship, from 1

/// A required level as tables have it, in one number: turns of reincarnation * 10000 + level; from 1,000,000 up, the millions are a stage
/// of class change.
struct ReqLevel {
  i64 stage = 0, turns = 0, level = 0;
  static constexpr ReqLevel of(i64 code) { return {code / 1000000, code % 1000000 / 10000, code % 10000}; }
};

// clang-format off
enum PackageType : int {
  PACKAGE_TYPE_NORMAL          = 1,   // the bag
  PACKAGE_TYPE_EQUIP_NORMAL    = 2,   // worn by the player, by position
  PACKAGE_TYPE_TREASURE        = 3,   // prizes of draws until they are taken
  PACKAGE_TYPE_RUNE_STORAGE    = 4,
  PACKAGE_TYPE_GEM_STORAGE     = 5,
  PACKAGE_TYPE_BOSS_PRIZE_STORAGE = 6,
  PACKAGE_TYPE_HUFU            = 7,
  PACKAGE_TYPE_GEM             = 8,   // gems that are set into gear
  PACKAGE_TYPE_HERO_GEM        = 9,
  PACKAGE_TYPE_MWZB            = 10,  // inscriptions
  PACKAGE_TYPE_HERO_MWZB       = 11,
  PACKAGE_TYPE_RXSZ            = 12,
  PACKAGE_TYPE_HERO_SZ         = 13,
  PACKAGE_TYPE_RING            = 14,
  PACKAGE_TYPE_HERO_RING       = 15,
  PACKAGE_TYPE_ZZZB            = 16,
  PACKAGE_TYPE_HERO_ZZZB       = 17,
  PACKAGE_TYPE_LWZB            = 18,
  PACKAGE_TYPE_HERO_LWZB       = 19,
  PACKAGE_TYPE_SXZB            = 20,
  PACKAGE_TYPE_HERO_SXZB       = 21,
  PACKAGE_TYPE_SAMSARA         = 22,
  PACKAGE_TYPE_HERO_SAMSARA    = 23,
  PACKAGE_TYPE_HERO_ZSZB       = 24,  // worn by the hero, by position
  PACKAGE_TYPE_HORSE           = 25,
  PACKAGE_TYPE_HERO_HORSE      = 26,
  PACKAGE_TYPE_WINGS           = 27,
  PACKAGE_TYPE_HERO_WINGS      = 28,
  PACKAGE_TYPE_WARD_HORSE      = 29,
  PACKAGE_TYPE_WARD_WINGS      = 30,
  PACKAGE_TYPE_HJZB            = 31,
  PACKAGE_TYPE_MAGIC_WEAPON    = 32,
  PACKAGE_TYPE_PG_SZ           = 33,
  PACKAGE_TYPE_PG_SH           = 34,
  PACKAGE_TYPE_FS_TOTEM        = 35,
  PACKAGE_TYPE_COLLECTION_6    = 36,
  PACKAGE_TYPE_EXP_BEAD        = 37,
  PACKAGE_TYPE_RUNE_QL         = 45,  // worn runes of kinds 1 to 4
  PACKAGE_TYPE_RUNE_BH         = 46,
  PACKAGE_TYPE_RUNE_ZQ         = 47,
  PACKAGE_TYPE_RUNE_XW         = 48,
  PACKAGE_TYPE_BONE_1          = 51,  // soul bones of stages 1 to 10, without a gap
  PACKAGE_TYPE_BONE_10         = 60,
};

/// Attributes of the player and the hero. PlayerDataUpdate and HeroDataUpdate announce each change.
enum RoleAttribute : int {
  ROLEATTRIB_LEVEL = 1, ROLEATTRIB_GOLD_BIND = 2, ROLEATTRIB_GOLD = 3,  // yuanbao
  ROLEATTRIB_MONEY_BIND, ROLEATTRIB_MONEY,                              // gold coins
  ROLEATTRIB_DIAMOND_BIND, ROLEATTRIB_DIAMOND,
  ROLEATTRIB_BADGE, ROLEATTRIB_HONOR, ROLEATTRIB_MERIT,
  ROLEATTRIB_JOB, ROLEATTRIB_SEX, ROLEATTRIB_LOOK, ROLEATTRIB_EXP,
  ROLEATTRIB_METEM_LEVEL, ROLEATTRIB_TURNPOST_LEVEL, ROLEATTRIB_SUB_PROF, ROLEATTRIB_VIP_LEVEL,
  ROLEATTRIB_COMBAT_POWER, ROLEATTRIB_JINGJIE_LEVEL, ROLEATTRIB_NP_LEVEL, ROLEATTRIB_SPIRIT_LEVEL,
  ROLEATTRIB_PK, ROLEATTRIB_PK_MODE, ROLEATTRIB_CAMP, ROLEATTRIB_ANGER, ROLEATTRIB_IS_FIGHT,
  ROLEATTRIB_HP, ROLEATTRIB_MAX_HP, ROLEATTRIB_MP, ROLEATTRIB_MAX_MP, ROLEATTRIB_MMLCOUNT, ROLEATTRIB_DIG_TIMES,
  ROLEATTRIB_PET_ATK_MODE, ROLEATTRIB_PET_IS_FIGHT, ROLEATTRIB_SELECT_PET_SKIN, ROLEATTRIB_CUR_PET_TYPE,
  ROLEATTRIB_SP, ROLEATTRIB_MAX_SP,  // inner force
  ROLEATTRIB_END
};
/// Whether it changes with every blow.
constexpr bool isUsedUpInFights(RoleAttribute key) { return key == ROLEATTRIB_HP || key == ROLEATTRIB_MP || key == ROLEATTRIB_SP; }
/// Whether getAllLevel() depends on it.
constexpr bool isLevel(RoleAttribute key) { return key == ROLEATTRIB_LEVEL || key == ROLEATTRIB_METEM_LEVEL; }

/// The server keeps integers for each player by module and key. These modules are read by several features, and each has its number here;
/// the others stand with their feature, as MODULE_TYPE_YABIAO does.
enum ModuleType : int {
  MODULE_TYPE_GUIDE_TAG = 65, MODULE_TYPE_YSBK_POS = 4, MODULE_TYPE_KILL_NEW_SW_CL = 5, MODULE_TYPE_TOTAL_FIRST_CHARGE = 6,
  MODULE_TYPE_HEAVEN_PASS = 9, MODULE_TYPE_TURNPOST = 11, MODULE_TYPE_MONSTER_TOWER = 13, MODULE_TYPE_GOD_POWER = 15,
  MODULE_TYPE_COMMON_COUNT = 16, MODULE_TYPE_DEPOSIT = 17, MODULE_TYPE_MONSTER_WANTED = 19, MODULE_TYPE_RXQB_DATA = 20,
  MODULE_TYPE_VIP_PRIVILEGE = 26, MODULE_TYPE_INVESTMENT = 29, MODULE_TYPE_XBXT_DATA = 30, MODULE_TYPE_TIME_LIMIT_TARGET = 39,
  MODULE_TYPE_LORD_ROAD = 42, MODULE_TYPE_ACHIEVEMENT_LEVEL = 45, MODULE_TYPE_SCZL = 48, MODULE_TYPE_CBTQ = 49, MODULE_TYPE_LEGEND_VIP = 54,
  MODULE_TYPE_ACHIEVEMENT = 55, MODULE_TYPE_START_SERVER_G = 58, MODULE_TYPE_LEGEND_TASK = 59, MODULE_TYPE_ACHIEVEMENT_TASK = 60,
  MODULE_TYPE_SAMSARA = 79, MODULE_TYPE_HERO_SAMSARA = 80, MODULE_TYPE_LEGEND_ITEM = 101, MODULE_TYPE_VALUE_TYPE = 102,
  MODULE_TYPE_CHARGE_TYPE_6 = 117, MODULE_TYPE_WZZZ = 124, NEW_SET_MODE_TYPE_1 = 150,  // the player's settings
};
/// Keys of MODULE_TYPE_VALUE_TYPE. Below them stand the keys of two more modules that several features read. All other keys stand with
/// their feature.
enum ValueKey : int {
  VALUE_BOSS_BLAST_FREE = 1, VALUE_ACHIEVEMENT_POINTS = 3, VALUE_DRILL_POINTS = 5, VALUE_TRUE_QI, VALUE_BOSS_BLAST_BOUGHT = 8,
  VALUE_RUNE_ESSENCE,
};
constexpr int GOD_POWER_LEVEL = 1, ACHIEVEMENT_LEVEL = 0, ACHIEVEMENT_PRIZE_LEVEL = 1;
constexpr ModuleType festivalModule(i64 activity) { return ModuleType(1000 + activity); }

/// Numbers and texts that the whole server shares.
enum SystemType : int {
  SYSTEMDATA_TYPE_KING_WORLD = 1, SYSTEMDATA_TYPE_MERGE_CONUT, SYSTEMDATA_TYPE_QMTZ_DATA, SYSTEMDATA_TYPE_SS_DATA, SYSTEMDATA_TYPE_TLBY_DATA,
  SYSTEMDATA_TYPE_EQUIP_COLLECTION_LIMIT = 8, SYSTEMDATA_TYPE_SLSZ_DATA,
  SYSTEMDATA_TYPE_LUCKY_DOUBLE_ELEVEN_11, SYSTEMDATA_TYPE_NEW_YEAR_RED_GOLD_POOL, SYSTEMDATA_TYPE_FESTIVAL_54,
  SYSTEMDATA_TYPE_FESTIVAL_STAGE = 1210,  // plus the number of a festival
  SYSTEMDATA_TYPE_CROSS_DRAGON_CITY = 5018, SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA,
};

enum RecordType : int {
  RECORD_TYPE_RXQB_DRAW = 1, RECORD_TYPE_LUCKY_SPIN, RECORD_TYPE_SS_PRAY, RECORD_TYPE_XUNBAO_XY = 4, RECORD_TYPE_XUNBAO_DRAW, RECORD_TYPE_CS_BOX,
  RECORD_TYPE_SEND_GUILD_PRAY, RECORD_TYPE_FESTIVAL, RECORD_TYPE_FESTIVAL_1,
  RECORD_TYPE_FESTIVAL_RED_PACKAGE_1 = 31, RECORD_TYPE_FESTIVAL_RED_PACKAGE_4 = 34,
};

/// Types of awards. Those from ITEM_PROF to ITEM_BY_HERO_PROF depend on job and sex: filterAwards() chooses what the player gets.
enum TaskPrizeType : int {
  TASK_PRIZE_TYPE_EXP = 8, TASK_PRIZE_TYPE_HERO_EXP = 28,
  TASK_PRIZE_TYPE_ITEM = 10, TASK_PRIZE_TYPE_ITEM_PROF, TASK_PRIZE_TYPE_ITEM_SEX, TASK_PRIZE_TYPE_ITEM_PROF_SEX, TASK_PRIZE_TYPE_ITEM_BY_HERO_PROF,
};

/// Whom the player may attack: nobody, everybody, outlaws, or everybody who isn't of the same team, guild, camp or server.
enum PkMode : int { PK_MODE_PEACE, PK_MODE_ALL, PK_MODE_JUSTICE, PK_MODE_TEAM, PK_MODE_GUILD, PK_MODE_CAMP, PK_MODE_SERVER, PK_MODE_END };

enum EffectId : int {
  EFFECT_ID_99905 = 99905,  // the red dot
  EFFECT_ID_99951 = 99951,  // shown on the main screen during auto-battle
};

/// opt_id of OPTION_SUC: what the server says has succeeded.
enum OpentionSuc : int {
  OP_HC_SUC = 1, OP_UP_SUC, OP_PET_ACT, OP_PET_UP, OP_LUNHUI_UP, OP_HERO_LUNHUI_UP, OP_ACT_BLAST_TQ,
  OP_JINGJIE_SUC = 61, OP_HERO_JINGJIE_SUC,
};
/// tip_type of TIP_NOVIECE: the notices of success.
enum TipType : int {
  TIP_TYPE_RH = 1, TIP_TYPE_LY, TIP_TYPE_JM_UP, TIP_TYPE_CHENJIU_UP, TIP_TYPE_ZS_UP, TIP_TYPE_HORSE, TIP_TYPE_WING, TIP_TYPE_ZZ, TIP_TYPE_JUEXUE,
  TIP_TYPE_SKILL_UPJIE, TIP_TYPE_PET_UP,
};
// clang-format on

struct ScreenPlace {
  int x = 0, y = 0;
  double scale = 1;
};
/// What an award of 1 in a table amounts to for a player of that level: experience grows with it, whether for the player or the hero. 1 for
/// all other things.
i64 AWARD_COUNT(i64 award_type, i64 level);
i64 AWARD_COUNT(i64 award_type);         // at the level of this client's player
std::string AWARD_ICON(i64 award_type);  // the icon of money or experience; empty for items, which show their own
constexpr std::string_view DEFAULE_ITEM_BG = "common_item_bg.png";
