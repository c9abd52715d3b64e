#pragma once
#include "core/net/message.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/growth/TierStar.h"

constexpr ModuleType MODULE_TYPE_GOD_WEAPON{69};

/// The arts are four lines of martial skill. Each line has a level, which costs essence. Ten levels make a tier.
namespace s2c {
struct shenbing_info {
  List level, active_level;
};
struct shenbing_level_info {
  static constexpr MsgId id{335};
  i64 type, level, data;  // data: the essence that the line has
};
struct shenbing_skill_info {
  static constexpr MsgId id{336};
  i64 type, active_level;
};
}  // namespace s2c
namespace c2s {
struct up_god_weapon_level {
  i64 type;
};
}  // namespace c2s

namespace JueXueConst {
constexpr i64 JUEXUE_NUM = 4;
constexpr std::string_view JUEXUENAME[] = {"血牛", "金刚", "强攻", "圣体"};
constexpr i64 JH_GET_ID(i64 line) { return 60273000 + line; }                         // the item that gives essence to a line
constexpr i64 JXSKILL_REQ_ITEM(i64 line) { return line <= 3 ? 60274000 + line : 0; }  // activates the line's skill; the last line has none
}  // namespace JueXueConst

/// The lines as the server has sent them. A line that was never sent has level 0 and no essence.
struct ArtsLines {
  Numbers levels, essence;
};
struct GodWeaponData {
  i64 type, level, req_user_level, req_data, attribute_id;
};
bool canActivateSkill(const PlayerFacts& who, i64 line);  // whether the line's skill isn't active yet, and the bag holds the book for it
struct JueXue {
  struct Kind : GrowthKind {
    i64 first, last;  // the lines on this page
  };
  static constexpr Kind kinds[] = {{{"JueXueView"}, 1, 3}, {{"JueXueView4"}, 4, 4}};
  struct Line : Step {
    bool canActivateSkill = false;
    bool operator==(const Line&) const = default;
  };
  std::vector<Line> steps;

  JueXue(const Grower& who, const Kind& kind);
  bool operator==(const JueXue&) const = default;
};
Step stepOfArts(const Grower& who, i64 line);
