#include "qngame/shared/character/Spells.h"

#include <cmath>

#include "core/data/config.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/StandIn.h"

namespace {
constexpr float usualScale = 1.45f;

struct Spells {
  struct Look {
    Sprite flight, burst;
    Colour light{};
  };
  std::unordered_map<i64, Look> bySkill;
  std::unordered_map<i64, i64> byEffect;
  Spells() {
    for (auto& skill : table<MagicTypeData>().all())
      if (skill.teffect) byEffect.try_emplace(skill.teffect, skill.type);
  }
};
/// Which a burst throws on what is around.
Colour lightFrom(std::string_view sheet) {
  struct Light {
    std::string_view burst;
    Colour colour;
  };
  static constexpr Light lights[] = {{"blast", rgb(0xff9a48)},        {"quake", rgb(0xffb45a)},         {"spark_red", rgb(0xff8a6a)},
                                     {"freeze", rgb(0x8fd0ff)},       {"thunderstrike", rgb(0xb4d8ff)}, {"runes_blue", rgb(0x8fb4ff)},
                                     {"dark_mist", rgb(0xb48aff)},    {"heal", rgb(0xa6f09a)},          {"shield", rgb(0x9ad4ff)},
                                     {"shield_orange", rgb(0xffc27a)}};
  const auto light = std::ranges::find_if(lights, [&](auto& l) { return sheet == text("powers/%s", l.burst); });
  return light == std::end(lights) ? rgb(0xfff0d0) : light->colour;
}
const Spells::Look& lookOf(i64 skill) {
  const auto [at, fresh] = derived<Spells>().bySkill.try_emplace(skill);
  if (!fresh) return at->second;
  const auto rows = table<MagicTypeData>().group(skill);
  const std::string_view name = rows.empty() ? "普通攻击" : rows[0].name;
  const auto sprite = [&](std::string_view of) { return Sprite{.layers = {{standIn(of, name, skill).name}}, .light = true}; };
  const Sprite burst = sprite("burst");
  return at->second = {sprite("flight"), burst, lightFrom(burst.layers.front().sheet)};
}
/// As the sheets count them: 0 is the left, 2 is up.
int sideOf(Brush::Place towards) {
  constexpr float eighth = 3.14159265f / 4;
  return (int(std::lround(std::atan2(towards.y, towards.x) / eighth)) + 12) % 8;
}
bool draw(Brush& brush, const Sprite& sprite, Sprites::Act act, double age, int side, Brush::Place foot, float scale) {
  return the<Paintings>().areHere() && brush.sprite(sprite, act, age, side, foot, usualScale * scale);
}
}  // namespace

bool drawFlight(Brush& brush, i64 skill, double age, Brush::Place towards, Brush::Place foot) {
  return draw(brush, lookOf(skill).flight, Sprites::Walk, age, sideOf(towards), foot, 1);
}
bool drawBurst(Brush& brush, i64 skill, double done, Brush::Place towards, Brush::Place foot, float scale) {
  const Sprite& burst = lookOf(skill).burst;
  const double age = done * the<Sprites>().durationOf(burst, Sprites::Die);
  const bool isLarge = burst.layers.front().sheet == "powers/blast";  // it would hide the whole fight
  return draw(brush, burst, Sprites::Die, age, sideOf(towards), foot, isLarge ? scale * 0.6f : scale);
}
Colour lightOf(i64 skill) { return lookOf(skill).light; }
i64 skillOfEffect(i64 effect) {
  const auto& skills = derived<Spells>().byEffect;
  const auto skill = skills.find(effect);
  return skill == skills.end() ? 0 : skill->second;
}
