#pragma once
#include "core/run/controller.h"
#include "qngame/Scene/FightStage.h"

/// A skill that is cast on a monster over and over, on a small stage of a window:
///   ui.plane->own<SkillShow>().show(skill);
class SkillShow : public Owner {
 public:
  explicit SkillShow(Widget& node) : node(node), stage(node.own<FightStage>()) {}
  void show(i64 skill);  // by the player, as he is dressed
  /// By the player and the hero together, in plain clothes of these items: job * 1000, and sex for the clothes, are added.
  struct Together {
    i64 clothes, weapon, monster;
  };
  void showTogether(const Together& how);

 private:
  void begin(i64 skill, double beat);
  void perform();
  Widget& node;
  FightStage& stage;
  List casters;
  i64 monster = 0, skill = 0;
  Timer again;
};
