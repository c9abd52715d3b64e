#pragma once
#include "qngame/shared/common/Item.h"

/// Legend equipment: several families of special pieces, each worn in a package of its own. A position is a place in that package.
namespace LegendEquipConst {
constexpr i64 SBSJ_MAX_LEVEL = 12;        // the highest tier of the player's god weapon and god armour
constexpr i64 SBSJ_MAX_LEVEL_HERRO = 10;  // the highest tier of the hero's
constexpr i64 SZ_MAX_LEVEL = 30;          // the highest level of divine suits
constexpr i64 TJ_MAX_LEVEL = 30;          // the highest level of special rings
constexpr i64 XY_MAX_LEVEL = 15;          // the highest level of artifacts
constexpr i64 SX_MAX_HC_LEVEL = 15;       // the highest level at which zodiac pieces can be made
constexpr i64 RX_EQUIP_MAX_LEVEL = 20;    // the highest level of hot-blood pieces
constexpr i64 TL_EQUIP_MAX_LV = 10;       // the highest level of dragon-slayer pieces
constexpr i64 RX_EQUIP_MAX_NUM = 10;      // how many hot-blood pieces there are
constexpr i64 TL_EQUIP_MAX_NUM = 4;       // how many dragon-slayer pieces have a name below
constexpr i64 TJ_EQUIP_MAX_NUM = 4;       // how many special rings have a name below
constexpr i64 YS_YJ_EQUIP_MAX_NUM = 6;    // how many spirit marks there are
constexpr i64 MAX_EQUIP_STAR_NUM = 3;     // the highest number of stars
constexpr i64 TL_SKIN_TYPE = 3001;        // the look of dragon slayers
constexpr i64 BASE_SUIT_START_LV = 21;    // the level from which ordinary equipment forms suits

constexpr std::string_view TULONG_EQUIP_PART_NAME[] = {"神剑", "神甲", "神翼", "神魂"};           // dragon-slayer pieces
constexpr std::string_view TJ_EQUIP_PART_NAMES[] = {"麻痹", "复活", "护体", "技能"};              // special rings
constexpr std::string_view RXSuitTypeNames[] = {"热血嗜血套装", "热血杀戮套装", "热血诅咒套装"};  // suits of hot-blood pieces
constexpr std::array<i64, 2> RXSuitTypeID{1, 6};                                                  // numbers of suits of hot-blood pieces
constexpr i64 NQ_MAGIC_SUIT_ADDITION(i64 step) { return 1000 * step; }  // by how much a step of spirit equipment strengthens skills

// suits, as the positions of their pieces
constexpr std::array<i64, 2> godPieces{1, 2};  // god weapon and god armour
inline std::span<const i64> TYPE_TO_PART(i64 suit) { return suit == 1 ? std::span<const i64>(godPieces) : std::span<const i64>(); }
constexpr i64 PART_TO_TYPE(i64 position) { return position == 1 || position == 2 ? 1 : 0; }  // the suit of a position; 0: none
constexpr std::array<std::array<i64, 2>, 2> TJ_TYPE_TO_PART{{{1, 4}, {2, 3}}};               // two suits of special rings
constexpr std::array<i64, 4> YINJI_TYPE_TO_PART{1, 2, 3, 4};                                 // spirit marks
constexpr std::array<i64, 10> BASE_SUIT_TYPE_TO_PART{1, 2, 3, 4, 5, 6, 7, 8, 9, 10};         // ordinary equipment

constexpr std::array<i64, 6> TJ_POS_S{1, 2, 7, 8, 9, 10};            // special rings
constexpr std::array<i64, 4> SJ_POS_S{3, 4, 5, 6};                   // god rings
constexpr std::array<i64, 3> RX_SCWQ{11011000, 11012000, 11014000};  // weapons of the first recharge, which have no tiers

/// The pictures of empty places, by position.
constexpr std::string_view LEGEND_EMPTY_URL[] = {
    "n_normal_equip_1.png", "n_normal_equip_3.png", "n_normal_equip_2.png", "n_normal_equip_8.png", "n_normal_equip_6.png",
    "n_normal_equip_6.png", "n_normal_equip_9.png", "n_normal_equip_9.png", "n_normal_equip_5.png", "n_normal_equip_4.png"};
constexpr bool judgeIsShenZhuangShouShi(i64 position) { return position == 4 || (position >= 8 && position <= 10); }  // jewellery

constexpr std::array<i64, 6> RX_EQUIP_POS{11, 12, 15, 14, 16, 17};  // positions of the supreme pieces, in the order of the page
/// The server day from which a supreme piece is shown.
constexpr i64 RX_EQUIP_POS_OPEN_DAY(i64 position) { return position >= 14 && position <= 17 ? 10 : 0; }
constexpr bool getRXEquipPosIsShow(i64 position, i64 openDay) { return openDay >= RX_EQUIP_POS_OPEN_DAY(position); }
}  // namespace LegendEquipConst
