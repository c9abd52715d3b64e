#include "qngame/growth/Pet/PetDemo.h"

#include "qngame/growth/Pet/Pets.h"
#include "qngame/shared/character/SkillData.h"

namespace {
enum : i64 { GUARD = 1000203, RAGE = 2010005, ROAR = 2010006 };
constexpr double period = 3, halfSecond = 0.5;  // in seconds
constexpr i64 whileNoneIsShown = 4;             // the type of pet to show while no holy beast is chosen
auto towardsVictim(const PetDemoStage& how) { return how.attacker.x > how.victim.x ? DIRECTION_LEFT : DIRECTION_RIGHT; }
}  // namespace

void PetDemo::play(i64 wanted) {
  skill = wanted;
  halvesNext = false;  // the guard skill only halves every second hit
  cycle();
  nextCycle = every(period, [this] { cycle(); });
}
void PetDemo::stop() {
  for (auto* timer : {&nextCycle, &blows, &effect}) timer->stop();
}
/// Sets the stage anew, and begins to show the skill.
void PetDemo::cycle() {
  const i64 shown = PetFacts(myself()).getAppearPetType();
  petLook = getPetType(shown ? shown : whileNoneIsShown)->look;
  const bool isPetStruck = skill == GUARD;
  stage().clear();
  victim = stage().add({.body = isPetStruck ? petLook : how.monster, .x = how.victim.x, .y = how.victim.y});
  attacker =
      stage().add({.body = isPetStruck ? how.monster : petLook, .x = how.attacker.x, .y = how.attacker.y, .direction = towardsVictim(how)});
  strikeEvery(1);
  if (skill != GUARD) showSkillName();
  switch (skill) {
    case GUARD: return showGuard();
    case RAGE: return showRage();
    case ROAR: return showRoar();
  }
}
void PetDemo::strikeEvery(double seconds) {
  blows = every(seconds, [this] { stage().doAttack(attacker); });
}

/// Shows a single hit: in every second cycle with half the damage, and with the name of the skill.
void PetDemo::showGuard() {
  blows.stop();
  const auto showHit = [this] {
    showDamage(halvesNext ? how.damage / 2 : how.damage);
    if (halvesNext) showSkillName();
  };
  if (how.showsDamageFirst) showHit();
  effect = after(1, [this, showHit] {
    stage().doAttack(attacker);
    if (!how.showsDamageFirst) showHit();
    halvesNext = !halvesNext;
  });
}
void PetDemo::showRage() {
  if (how.showsDamageFirst) showDamage(how.damage);
  effect = after(halfSecond, [this] {
    stage().remove(attacker);
    attacker =
        stage().add({.body = petLook, .x = how.attacker.x, .y = how.attacker.y, .direction = towardsVictim(how), .scale = how.rageScale});
    strikeEvery(halfSecond);
  });
}
void PetDemo::showRoar() {
  if (how.showsDamageFirst)
    for (int i = 1; i <= 4; ++i) showDamage(how.damage, 0.2 * i);
  effect = after(halfSecond, [this] {
    strikeEvery(halfSecond);
    stage().hit(victim, ROAR);
  });
}

void PetDemo::showSkillName() { rise(name, std::string(getSkillData(skill)->name), how.name, 0); }
void PetDemo::showDamage(i64 damage, double delay) { rise(number, text("-%s", damage), how.number, delay); }
/// Shows the words in a copy of the sample, which moves along the way and then vanishes.
void PetDemo::rise(W sample, std::string words, const PetDemoStage::Rise& way, double delay) {
  Widget& plane = *sample->parent;
  Widget& label = plane.add(sample->clone());
  const float halfWidth = label.width / 2;
  const auto fromTop = [&](float y) { return plane.height - y - label.height; };  // the places of the stage are measured upwards
  label.setText(std::move(words));
  label.setPosition(way.from.x - halfWidth, fromTop(way.from.y));
  label.setVisible(false);
  label.runAction(
      Action::sequence({Action::delay(delay), Action::show(true), Action::moveTo(way.seconds, way.to.x - halfWidth, fromTop(way.to.y)),
                        Action::call([&label] { label.removeSelf(); })}));
}
