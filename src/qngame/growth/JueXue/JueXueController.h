#pragma once
#include "core/run/controller.h"
#include "qngame/growth/JueXue/JueXue.h"
#include "qngame/shared/character/Judged.h"

/// Keeps the lines of arts that the server sends, announces what has risen, and knows what the player can raise or activate.
class JueXueController : public BaseController {
 public:
  JueXueController();
  void userInfoReset() override { known = {}; }

  bool isActiveJueXueSkill(i64 line) const;
  bool checkJueXueRed(i64 line) { return canRise(line); }

 private:
  void shenbing_info(const s2c::shenbing_info&) {}              // shenbing_level_info contains the same, line by line
  void shenbing_skill_info(const s2c::shenbing_skill_info&) {}  // MODULE_TYPE_GOD_WEAPON contains the same
  void shenbing_level_info(const s2c::shenbing_level_info& m);
  ArtsLines known;
  JudgedEach<bool> canRise{[](i64 line) { return stepOfArts({myself()}, line).isReady(); }};
};

namespace Open {
struct JueXueSkillView {
  i64 line = 1;
};
}  // namespace Open
