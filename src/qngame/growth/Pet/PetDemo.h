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
  i64 monster;            // the monster's model
  i64 damage;             // the damage of a hit
  bool showsDamageFirst;  // if true, the damage of each hit is shown before it; otherwise only that of the guard skill, after the hit
  float rageScale;        // how much larger an enraged pet becomes
  Rise number, name;
  std::optional<Rise> nameOfGuard{};  // for the name of the guard skill, if it rises elsewhere
  Direction victimFaces = DIRECTION_DOWN, attackerFaces = DIRECTION_LEFT;
};
namespace PetDemoStages {
constexpr PetDemoStage skills{.victim = {410, 270},
                              .attacker = {550, 280},
                              .monster = 3002,
                              .damage = 1000,
                              .showsDamageFirst = false,
                              .rageScale = 1.3f,
                              .number = {.from = {400, 490}, .to = {400, 550}, .seconds = 0.4},
                              .name = {.from = {300, 400}, .to = {300, 470}, .seconds = 0.6},
                              .nameOfGuard = PetDemoStage::Rise{.from = {300, 250}, .to = {300, 320}, .seconds = 0.6}};
constexpr PetDemoStage gift{.victim = {350, 200},
                            .attacker = {200, 100},
                            .monster = 3101,
                            .damage = 10000,
                            .showsDamageFirst = true,
                            .rageScale = 1,
                            .number = {.from = {350, 400}, .to = {458, 500}, .seconds = 0.5},
                            .name = {.from = {160, 370}, .to = {160, 600}, .seconds = 0.6},
                            .victimFaces = DIRECTION_LEFT_DOWN,
                            .attackerFaces = DIRECTION_RIGHT_UP};
constexpr PetDemoStage bubble{.victim = {350, 200},
                              .attacker = {200, 100},
                              .monster = 3101,
                              .damage = 10000,
                              .showsDamageFirst = true,
                              .rageScale = 1,
                              .number = {.from = {350, 290}, .to = {416, 350}, .seconds = 0.5},
                              .name = {.from = {118, 260}, .to = {118, 400}, .seconds = 0.6},
                              .victimFaces = DIRECTION_LEFT_DOWN,
                              .attackerFaces = DIRECTION_RIGHT_UP};
}  // namespace PetDemoStages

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
  void strikeEvery(double seconds);
  void hurry(float scale);
  void showGuard();
  void showRage();
  void showRoar();
  void showSkillName();
  void showDamage(i64 damage, double delay = 0);
  static void rise(W sample, std::string text, const PetDemoStage::Rise& way, double delay);
  const PetDemoStage& how;
  W container, number, name;
  i64 skill = 0, petLook = 0;
  i64 victim = 0, attacker = 0;  // figures on the stage
  bool isHitHalved = false;      // whether the guard skill halves the hit of this cycle
  Timer nextCycle, blows;
  Timer skillBegins;  // a moment after a cycle has begun
};
