#include "qngame/growth/Pet/PetDemo.h"

#include "qngame/growth/Pet/Pets.h"
#include "qngame/shared/character/SkillData.h"

namespace {
enum : i64 { GUARD = 1000203, RAGE = 2010005, ROAR = 2010006 };
constexpr double period = 3, half = 0.5;
constexpr i64 whileNoneIsShown = 4;  // the type of pet to show while no holy beast is chosen
}  // namespace

void PetDemo::play(i64 wanted) {
  skill = wanted;
  guards = false;
  cycle();
  again = every(period, [this] { cycle(); });
}
void PetDemo::stop() {
  for (auto* timer : {&again, &blows, &turn}) timer->stop();
}
void PetDemo::cycle() {
  const i64 shown = PetFacts(myself()).getAppearPetType();
  petLook = getPetType(shown ? shown : whileNoneIsShown)->look;
  const bool struck = skill == GUARD;
  stage().clear();
  victim = stage().add({.body = struck ? petLook : how.monster, .x = how.victim.x, .y = how.victim.y});
  const auto facing = how.attacker.x > how.victim.x ? DIRECTION_LEFT : DIRECTION_RIGHT;
  attacker = stage().add({.body = struck ? how.monster : petLook, .x = how.attacker.x, .y = how.attacker.y, .direction = facing});
  strike(1);
  if (skill != GUARD) tellSkill();
  switch (skill) {
    case GUARD: return guard();
    case RAGE: return rage();
    case ROAR: return roar();
  }
}
void PetDemo::strike(double pause) {
  blows = every(pause, [this] { stage().doAttack(attacker); });
}

/// Shows a hit with full damage, then one with half of it.
void PetDemo::guard() {
  blows.stop();
  const auto tellBlow = [this] {
    tellDamage(guards ? how.damage / 2 : how.damage);
    if (guards) tellSkill();
  };
  if (how.tellsBlowFirst) tellBlow();
  turn = after(1, [this, tellBlow] {
    stage().doAttack(attacker);
    if (!how.tellsBlowFirst) tellBlow();
    guards = !guards;
  });
}
void PetDemo::rage() {
  if (how.tellsBlowFirst) tellDamage(how.damage);
  turn = after(half, [this] {
    stage().remove(attacker);
    attacker = stage().add({.body = petLook,
                            .x = how.attacker.x,
                            .y = how.attacker.y,
                            .direction = how.attacker.x > how.victim.x ? DIRECTION_LEFT : DIRECTION_RIGHT,
                            .scale = how.rage});
    strike(half);
  });
}
void PetDemo::roar() {
  if (how.tellsBlowFirst)
    for (int i = 1; i <= 4; ++i) tellDamage(how.damage, 0.2 * i);
  turn = after(half, [this] {
    strike(half);
    stage().hit(victim, ROAR);
  });
}

void PetDemo::tellSkill() { rise(name, std::string(getSkillData(skill)->name), how.name, 0); }
void PetDemo::tellDamage(i64 damage, double delay) { rise(number, text("-%s", damage), how.number, delay); }
void PetDemo::rise(W sample, std::string words, const PetDemoStage::Rise& way, double delay) {
  Widget& plane = *sample->parent;
  Widget& label = plane.add(sample->clone());
  const float left = label.width / 2;
  const auto down = [&](float y) { return plane.height - y - label.height; };
  label.setText(std::move(words));
  label.setPosition(way.from.x - left, down(way.from.y));
  label.setVisible(false);
  label.runAction(Action::sequence({Action::delay(delay), Action::show(true), Action::moveTo(way.seconds, way.to.x - left, down(way.to.y)),
                                    Action::call([&label] { label.removeSelf(); })}));
}
