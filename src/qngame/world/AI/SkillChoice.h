#pragma once
#include "core/run/controller.h"
#include "qngame/world/Scene/Actor.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Skill/SkillConsts.h"

/// Which skill auto-battle uses against an enemy, and the few that are cast whenever they are ready.
class SkillChoice : public Owner {
 public:
  SkillChoice();
  /// The skill to use now; 0: none. hangUp: while hunting, when some more are worth it.
  i64 getSkillID(i64 targetId, bool hangUp);
  void setNextSkillId(i64 id, double patience = 2);  // the player wants this one next, within that many seconds
  static i64 getAlwaysSkillId();                     // cast whenever it is ready; 0: the job has none
  static bool isCanAutoZH();                         // whether summons that have fallen are called again
  static bool hasLegendSkill();                      // whether the player and the hero could strike together here
  static bool canUseLegendSkill();                   // the same, and anger is full

 private:
  struct Fight {
    const ActorSo& me;
    const ActorVo& target;
    bool hangUp;
  };
  void onFrame(const Event::SceneFrame& e);
  void castAlwaysSkill();
  void useShenQiSkill(double passed);
  i64 queued();
  static bool usable(i64 skill);
  static i64 ofWarrior(const Fight& f);
  static i64 ofMage(const Fight& f);
  static i64 ofTaoist(const Fight& f);
  static i64 getBYOrCS(const Fight& f);

  struct {
    i64 skill = 0;
    double until = 0, readyAt = 0;  // readyAt: the skill's own when the player asked for it, which changes once it is cast
  } next;
  double alwaysTime = 1;     // seconds until the next try
  bool needUseFIRE = false;  // is to be cast as soon as the blow under way is done
  double shenQiTime = 0;     // seconds since the artefact's last strike
};
