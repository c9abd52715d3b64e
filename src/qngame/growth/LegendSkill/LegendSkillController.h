#pragma once
#include "core/run/controller.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/growth/LegendSkill/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"

/// Knows which skills the player and the hero can raise or advance now.
class LegendSkillController : public BaseController {
 public:
  LegendSkillController();
  void reset() override { red = {}; }

  i64 getAdvenceLevel(i64 skill) const;
  std::span<const MagicAdvance> getMagicAdvenceConf(i64 skill) const;
  /// The row of the skill's present advance, or of one that is so many steps `ahead`; null if the skill can't be advanced.
  const MagicAdvance* getAdvanceRow(i64 skill, i64 ahead = 0) const;
  bool checkSkillCanUp(i64 skill) const;
  bool checkIsCanUpHeroSkill(i64 skill) const;
  void send_advance_magic(i64 skill);

  bool check_skill_red() const { return red.skill; }
  bool check_skill_advence_red() const { return red.advance; }
  bool CheckHeroSkillRed() const { return red.hero; }
  void setHeroSkillRed();

 private:
  void magic_advance_info(const s2c::magic_advance_info& m);
  void magic_advance_result(const s2c::magic_advance_result& m);
  void onFacts(const Event::FactsChange&) { judge(); }
  void onSkill(const Event::SkillInfoChange&) { judge(); }
  void onLearnt(const Event::MainPlayerSkillUpdate& e);
  void judgeAll();
  struct {
    bool skill = false, advance = false, hero = false;
  } red;
  Debounce judge{this, 0.1, [this] { judgeAll(); }};
};
