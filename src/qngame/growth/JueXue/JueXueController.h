#pragma once
#include "core/run/controller.h"
#include "qngame/growth/JueXue/JueXue.h"
#include "qngame/shared/character/Judged.h"

class JueXueController : public BaseController {
 public:
  JueXueController();
  void userInfoReset() override { known = {}; }

  i64 getJueXueLevel(i64 line) const;
  i64 getJueXueJingHua(i64 line) const;  // essence
  i64 getJueXueAllLevel() const;
  TierStar getJie(i64 line) const { return getLvstr(getJueXueLevel(line)); }
  bool isActiveJueXueSkill(i64 line) const;
  bool checkJueXueRed(i64 line) { return canRise(line); }
  bool checkJueXueSkillRed(i64 line) const;  // its item is there
  void showMainPetSkillViewByID(i64 line);

 private:
  void shenbing_info(const s2c::shenbing_info&) {}
  void shenbing_level_info(const s2c::shenbing_level_info& m);
  void shenbing_skill_info(const s2c::shenbing_skill_info& m);
  ArtsLines known;
  Numbers skills;  // as last told
  JudgedEach<bool> canRise{[](i64 line) { return stepOfArts({myself()}, line).isReady(); }};
};

namespace Open {
struct JueXueSkillView {
  i64 line = 1;
};
}  // namespace Open
