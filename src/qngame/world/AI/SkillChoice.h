#pragma once
#include "core/run/controller.h"
#include "qngame/world/Scene/Actor.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Skill/SkillConsts.h"

/// Decides which skill auto-battle uses against an enemy, and casts the few skills that are used whenever they are ready.
class SkillChoice : public Owner {
 public:
  SkillChoice();
  /// The skill to use now; 0: none. hunts: whether the player is hunting. Some more skills are worth casting then.
  i64 getSkillID(i64 targetId, bool hunts);
  void setNextSkillId(i64 id, double patience = 2);  // the player wants this skill next; the wish is forgotten after `patience` seconds
  static i64 getAlwaysSkillId();                     // the skill that is cast whenever it is ready; 0: the job has none
  static bool isCanAutoZH();                         // whether auto-battle replaces summons that have fallen
  static bool isLegendSkillAvailable();  // whether the combined blow is learnt, the hero is there to join in, and this map allows it
  static bool canUseLegendSkill();       // whether the combined blow is allowed and the anger for it is full

 private:
  struct Fight {
    const ActorSo& me;
    const ActorVo& target;
    bool hunts;
  };
  void onFrame(const Event::SceneFrame& e);
  void keepUpShieldOrFire();
  void useShenQiSkill(double untilNextCall);
  i64 pressedSkill();
  static bool usable(i64 skill);
  static i64 ofWarrior(const Fight& f);
  static i64 ofMage(const Fight& f);
  static bool canBurn(const Fight& f);
  static bool canFreezeCrowd(const Fight& f);
  static i64 ofTaoist(const Fight& f);
  static i64 getBYOrCS(const Fight& f);

  struct {
    i64 skill = 0;
    double until = 0, readyAt = 0;  // readyAt: a copy of the skill's own, made at the press; casting the skill changes only the original
  } next;
  double alwaysTime = 1;     // seconds until the skills without a target are tried again
  bool needUseFIRE = false;  // whether to cast the fire skill after the present blow
  double shenQiRest = 0;     // for how many more seconds the artefact rests after a strike
};
