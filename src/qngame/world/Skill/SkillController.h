#pragma once
#include "core/run/controller.h"
#include "qngame/world/Skill/skillMessages.h"

enum SlotKind : int { NO_BOX, SKILL_BOX, BAG_BOX };
struct KnownSkill {
  i64 magic_type = 0, level = 0, exp = 0;
  double readyAt = 0;  // game time from which the player can cast it again
  bool getIsCd() const;
};
struct SkillSlot {
  i64 type = SKILL_BOX, id = 0;
  bool operator==(const SkillSlot&) const = default;
};

/// The skills of the player and the hero, their switches, and the skill bar.
class SkillController : public BaseController {
 public:
  SkillController();
  void userInfoReset() override;
  Found<KnownSkill> getSkillInfo(i64 magic_type) const;
  Found<KnownSkill> getHeroSkillInfo(i64 magic_type) const;
  void setCd(i64 magic_type, double seconds, double secondsForAll = 0);  // secondsForAll: until any other skill can be cast
  bool isPublicCd() const;

  bool isStatus(i64 magic_type) const;  // whether auto-battle may cast it
  void setStatus(i64 magic_type, bool on);
  List getSetSkillList() const;  // the skills that can stand on the bar

  const std::map<i64, SkillSlot>& getShrotCutList() const { return bar; }  // by slot, from 1
  std::optional<i64> getHaveSetSkill(i64 magic_type) const;                // the slot of this skill; nothing if it isn't on the bar
  void setOneShortCustSkill(i64 slot, SlotKind type, i64 id);              // the bar changes when the answer comes: ShortCutsInfo
  void resetShortCustSkill();

 private:
  using Skills = std::map<i64, KnownSkill>;
  void skill_info(const s2c::skill_info& m);
  void skill_update(const s2c::skill_update& m);
  void short_cuts(const s2c::short_cuts& m);
  void announce(bool hero, i64 magic_type);
  Skills& of(bool hero) { return hero ? heroSkills : skills; }
  Skills skills, heroSkills;
  std::vector<i64> off;  // the skills that auto-battle may not cast
  std::map<i64, SkillSlot> bar;
  double publicReady = 0;  // game time from which the player can cast any skill again
};
