#include "qngame/growth/Pet/PetDemo.h"

#include "qngame/growth/Pet/Pets.h"
#include "qngame/shared/character/SkillData.h"

namespace {
enum : i64 { GUARD = 1000203, RAGE = 2010005, ROAR = 2010006 };
constexpr double period = 3, halfSecond = 0.5, usualBlow = 0.75;  // in seconds
constexpr i64 whileNoneIsShown = 4;                               // the type of pet to show while no holy beast is chosen
}  // namespace

void PetDemo::play(i64 wanted) {
  skill = wanted;
  isHitHalved = false;  // the guard skill's show begins with an ordinary hit
  cycle();
  nextCycle = every(period, [this] { cycle(); });
}
void PetDemo::stop() {
  for (auto* timer : {&nextCycle, &blows, &skillBegins}) timer->stop();
}
/// Sets the stage anew, and begins to show the skill.
void PetDemo::cycle() {
  const i64 shown = PetFacts(myself()).getAppearPetType();
  petLook = getPetType(shown ? shown : whileNoneIsShown)->look;
  i64 victimLook = how.monster;
  i64 attackerLook = petLook;
  if (skill == GUARD) std::swap(victimLook, attackerLook);  // this skill protects the pet, so the monster strikes
  stage().clear();
  victim = stage().add({.body = victimLook, .x = how.victim.x, .y = how.victim.y, .direction = how.victimFaces});
  attacker =
      stage().add({.body = attackerLook, .x = how.attacker.x, .y = how.attacker.y, .direction = how.attackerFaces, .blow = usualBlow});
  strikeEvery(1);
  if (skill == GUARD) return showGuard();
  showSkillName();
  if (skill == RAGE) showRage();
  if (skill == ROAR) showRoar();
}
void PetDemo::strikeEvery(double seconds) {
  blows = every(seconds, [this] { stage().doAttack(attacker); });
}

/// From now on the pet strikes twice as often, and takes half the time for each blow.
void PetDemo::hurry(float scale) {
  stage().remove(attacker);
  attacker = stage().add(
      {.body = petLook, .x = how.attacker.x, .y = how.attacker.y, .direction = how.attackerFaces, .scale = scale, .blow = usualBlow / 2});
  strikeEvery(halfSecond);
}

/// Shows the guard skill, which halves the damage that the pet takes. Each cycle has a single hit: ordinary and halved ones take turns. The
/// skill's name appears with the halved ones.
void PetDemo::showGuard() {
  blows.stop();
  const auto showHit = [this] {
    showDamage(isHitHalved ? how.damage / 2 : how.damage);
    if (isHitHalved) showSkillName();
  };
  if (how.showsDamageFirst) showHit();
  skillBegins = after(1, [this, showHit] {
    stage().doAttack(attacker);
    if (!how.showsDamageFirst) showHit();
    isHitHalved = !isHitHalved;  // for the next cycle
  });
}
void PetDemo::showRage() {
  if (how.showsDamageFirst) showDamage(how.damage);
  skillBegins = after(halfSecond, [this] { hurry(how.rageScale); });
}
void PetDemo::showRoar() {
  if (how.showsDamageFirst)
    for (int i = 1; i <= 4; ++i) showDamage(how.damage, 0.2 * i);
  skillBegins = after(halfSecond, [this] {
    constexpr float usualSize = 1;
    hurry(usualSize);
    stage().hit(victim, ROAR);
  });
}

void PetDemo::showSkillName() {
  const auto& way = skill == GUARD && how.nameOfGuard ? *how.nameOfGuard : how.name;
  rise(name, std::string(getSkillData(skill)->name), way, 0);
}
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
