#pragma once
#include "base/base.h"

namespace HeroEnlivenerConst {
/// The effect that shows the soul, by its stage.
constexpr std::array<int, 10> JIE_TO_MODEL{79166, 79165, 79164, 79156, 79155, 79154, 79153, 79152, 79151, 79150};

/// A skill of the martial soul, learned from books.
struct SoulSkill {
  i64 skill, req_item_type;
  i64 jump;  // the link to where the book is sold
};
// shielding: the soul absorbs more damage; rousing works when the hero is hit, frenzy when the hero hits a monster
constexpr i64 shielding = 140004, rousing = 140002, frenzy = 140003;
constexpr std::array<SoulSkill, 3> HEROENLIVENER_GOD_SKILL_INDEX{
    {{shielding, 60090014, 93000003}, {frenzy, 60090013, 93000002}, {rousing, 60090012, 93000004}}};
constexpr i64 SOUL_SKILL_MAX_LEVEL = 3;

constexpr i64 SOUL_BONE_EQUIP_MAX_LEVEL = 10;                        // the number of stages
constexpr i64 SOUL_BONE_EQUIP_UNLOCK_LIMIT = 3;                      // the number of stages that are open from the start
constexpr i64 SOUL_BONE_OPEN_DAY = 0;                                // how many days after its last merge a server opens the bones
constexpr i64 SOUL_BONE_REQ_JIE = 3;                                 // the stage of the soul that opens the bones
constexpr i64 X_STAGE_2_MAX_LEVEL(i64 stage) { return 10 * stage; }  // the highest casting level of that stage's bones
constexpr std::array<std::string_view, 8> SOUL_BONE_EQUIP_POS_NAME{"头骨", "胸骨", "左臂骨", "右臂骨", "椎骨", "尾骨", "左腿骨", "右腿骨"};
constexpr i64 SOUL_BONE_PARTS = std::ssize(SOUL_BONE_EQUIP_POS_NAME);
}  // namespace HeroEnlivenerConst
