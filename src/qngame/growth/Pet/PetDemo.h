#pragma once
#include "core/run/controller.h"
#include "qngame/world/Scene/FightStage.h"

/// The layout of a stage that shows the god skills of the battle pet. Places are measured from the lower left corner of their container,
/// upwards.
struct PetDemoStage {
  struct Place {
    float x, y;
  };
  struct Rise {  // how the middle of a text moves; at the end the text vanishes
    Place from, to;
    double seconds;
  };
  Place victim, attacker;
  i64 monster;          // the monster's model
  i64 damage;           // the damage of a hit
  bool tellsBlowFirst;  // if true, each hit writes its damage first; otherwise only the guard skill writes it, after the hit
  float rage;           // how much larger an enraged pet becomes
  Rise number, name;
};
namespace PetDemoStages {
constexpr PetDemoStage skills{
    {410, 270}, {550, 280}, 3002, 1000, false, 1.3f, {{400, 490}, {400, 550}, 0.4}, {{300, 400}, {300, 470}, 0.6}},
    gift{{350, 200}, {200, 100}, 3101, 10000, true, 1, {{350, 400}, {458, 500}, 0.5}, {{160, 370}, {160, 600}, 0.6}},
    bubble{{350, 200}, {200, 100}, 3101, 10000, true, 1, {{350, 290}, {416, 350}, 0.5}, {{118, 260}, {118, 400}, 0.6}};
}

/// Shows a god skill in an endless fight between the pet and a monster. The pet uses the skill every three seconds.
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
  bool guards = false;  // whether the next hit is halved, as every second one is
  Timer again, blows, turn;
};
