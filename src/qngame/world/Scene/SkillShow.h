#pragma once
#include "core/run/controller.h"
#include "qngame/world/Scene/FightStage.h"

/// A skill that is cast on somebody over and over, on a small stage of a window:
///   ui.plane->own<SkillShow>().show(skill);
class SkillShow : public Owner {
 public:
  explicit SkillShow(Widget& node) : node(node), stage(node.own<FightStage>()) {}
  struct Place {
    float x, y;  // from the lower left corner of the stage
  };
  struct Places {
    Place caster, target;
  };
  struct Cast {
    i64 player = 0;                  // 0: this client's player
    i64 monster = plainBody(11);     // the look of whoever is struck: an unarmed person
    i64 advance = 0;                 // how far the skill has been advanced
    std::optional<Places> places{};  // without these, both stand side by side on the ground
  };
  static constexpr double beat = 2;       // seconds from one cast to the next
  void show(i64 skill, const Cast& how);  // shows the skill, cast by a player in their own clothes
  void show(i64 skill) { show(skill, Cast()); }
  /// The player and the hero strike the combined blow, but not in their own clothes: `clothes` and `weapon` are item types to which
  /// job * 1000 is added, and to clothes also the sex.
  struct Together {
    i64 clothes, weapon, monster;
    float scale = 0.8f;
    float x = 0.2f, y = 0.4f;   // the player's place from the left, and the monster's from below, as parts of the stage's size
    bool strikesAtOnce = true;  // false: the first blow comes after a moment
  };
  void showTogether(const Together& how);

 private:
  void clear();
  void begin(i64 skill, bool strikesAtOnce = true);
  void perform();
  Widget& node;
  FightStage& stage;
  List casters;
  i64 monster = 0, skill = 0;
  float size = 1;  // of the skill
  Timer again;
};
