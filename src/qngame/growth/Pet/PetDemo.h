#pragma once
#include "core/run/controller.h"
#include "qngame/world/Scene/FightStage.h"

/// A stage that shows what the god skills of the battle pet do. Places are measured from the lower left corner of their container, upwards.
struct PetDemoStage {
  struct Place {
    float x, y;
  };
  struct Rise {  // the way of a text, by its middle; at its end the text vanishes
    Place from, to;
    double seconds;
  };
  Place victim, attacker;
  i64 monster;          // its body
  i64 damage;           // of a blow
  bool tellsBlowFirst;  // writes the damage before the blow, with every skill; otherwise behind it, with the guard alone
  float rage;           // how much a raging pet grows
  Rise number, name;
};
namespace PetDemoStages {
constexpr PetDemoStage skills{
    {410, 270}, {550, 280}, 3002, 1000, false, 1.3f, {{400, 490}, {400, 550}, 0.4}, {{300, 400}, {300, 470}, 0.6}},
    gift{{350, 200}, {200, 100}, 3101, 10000, true, 1, {{350, 400}, {458, 500}, 0.5}, {{160, 370}, {160, 600}, 0.6}},
    bubble{{350, 200}, {200, 100}, 3101, 10000, true, 1, {{350, 290}, {416, 350}, 0.5}, {{118, 260}, {118, 400}, 0.6}};
}

/// A fight without end that shows what a god skill does: the pet and a monster, and every three seconds the skill.
///   PetDemo demo{PetDemoStages::gift, ui.fightContainer, ui.damage_show, ui.skillName};
///   demo.play(skill);
class PetDemo : public Owner {
 public:
  PetDemo(const PetDemoStage& how, W container, W number, W name) : how(how), container(container), number(number), name(name) {}
  void play(i64 skill);
  void stop();

 private:
  FightStage& stage() { return container->own<FightStage>(); }
  void cycle();
  void strike(double pause);
  void guard();
  void rage();
  void roar();
  void tellSkill();
  void tellDamage(i64 damage, double delay = 0);
  static void rise(W sample, std::string text, const PetDemoStage::Rise& way, double delay);
  const PetDemoStage& how;
  W container, number, name;
  i64 skill = 0, victim = 0, attacker = 0, petLook = 0;
  bool guards = false;  // whether the next blow is halved: every other one is
  Timer again, blows, turn;
};
