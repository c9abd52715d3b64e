#include "qngame/shared/character/Spells.h"

#include <cmath>

#include "core/data/config.h"
#include "platform/draw/pictures.h"
#include "qngame/shared/character/SkillData.h"

namespace {
using Place = Brush::Place;
constexpr float usualScale = 1.45f, pi = 3.14159265f, chest = 34;
constexpr Place cell{48, 32};

struct SpellLook {
  i64 id;
  std::string_view form, flight, burst, colour;
  i64 size;
};
enum class Form { At, Self, Allies, Line, Arc, Round, Wall, Area, Sky };
constexpr std::string_view forms[] = {"at", "self", "allies", "line", "arc", "round", "wall", "area", "sky"};

struct Layer {
  Form form = Form::At;
  Sprite flight{}, burst{};
  Colour colour{};
  float scale = 1;
  SpellSide side = SpellSide::InFront;
  bool throwsPaper = false;
  float lowerBy = 0;  // pixels by which the burst is drawn lower than its sheet shows it
};
Sprite spriteOf(std::string_view sheet, Colour colour) {
  if (sheet.empty()) return {};
  return {.layers = {{text("powers/%s", sheet), colour.with(0.5)}}, .light = true};
}
Layer layerOf(const SpellLook& row) {
  const auto form = std::ranges::find(forms, row.form);
  if (form == std::end(forms)) throw Error(text("SpellLook, row %s: there is no form %s", row.id, row.form));
  constexpr std::string_view belowActors[] = {"blast", "quake", "runes", "runes_blue", "runes_orange", "dark_mist"};
  const Colour colour = Color::parseStr(row.colour);
  const float scale = usualScale * float(row.size) / 100;
  const bool paper = row.flight == "talisman";
  constexpr float paintedHeight = 50, wantedHeight = 40;  // of sparks above the feet: in the sheet, and as drawn, at the chest
  return {.form = Form(form - std::begin(forms)),
          .flight = paper ? Sprite() : spriteOf(row.flight, colour),
          .burst = spriteOf(row.burst, colour),
          .colour = colour,
          .scale = scale,
          .side = std::ranges::find(belowActors, row.burst) == std::end(belowActors) ? SpellSide::InFront : SpellSide::Below,
          .throwsPaper = paper,
          .lowerBy = row.burst.starts_with("spark_") ? paintedHeight * scale - wantedHeight : 0};
}
struct Spells {
  std::unordered_map<i64, std::vector<Layer>> bySkill;
  std::unordered_map<i64, i64> skillByEffect, effectBySkill;  // the effects on targets
  Spells() {
    for (auto& row : table<SpellLook>().all())
      protect("SpellLook", [&] {  // a wrong word in one row mustn't hide all skills
        auto layer = layerOf(row);
        bySkill[row.id].push_back(std::move(layer));
      });
    for (auto& skill : table<MagicTypeData>().all())
      if (skill.teffect) {
        skillByEffect.try_emplace(skill.teffect, skill.type);
        effectBySkill[skill.type] = skill.teffect;
      }
  }
};
const std::vector<Layer>& layersOf(i64 skill) {
  constexpr i64 plainBlow = 1;
  static const std::vector<Layer> nothing;
  const auto& known = derived<Spells>().bySkill;
  for (i64 shown : {skill, plainBlow})
    if (const auto layers = known.find(shown); layers != known.end()) return layers->second;
  return nothing;
}

/// One burst of a layer: where, since when, and in which direction it looks.
struct Spot {
  Place at;
  double begins = 0;
  int direction = 0;
};
/// The direction as the sprite sheets count it: 0 is left, 2 is up.
int directionOf(Place towards) { return (int(std::lround(std::atan2(towards.y, towards.x) / (pi / 4))) + 12) % 8; }
Place ahead(int direction) {  // the way to the next cell in that direction
  constexpr int right = 4;    // as directionOf() counts
  const float angle = float(direction - right) * pi / 4;
  return {std::round(std::cos(angle)) * cell.x, std::round(std::sin(angle)) * cell.y};
}
/// How many bursts a layer of that form has.
size_t countOf(Form form) {
  switch (form) {
    case Form::Line:
    case Form::Arc:
    case Form::Wall: return 3;
    case Form::Round: return 8;
    case Form::Area:
    case Form::Sky: return 5;
    default: return 1;
  }
}
/// The n-th burst of a layer of that form, from 0.
Spot spotOf(Form form, const Spell& spell, int n) {
  constexpr Place around[] = {{0, 0}, {-1, -0.7f}, {1, 0.7f}, {1, -0.7f}, {-1, 0.7f}};
  const int direction = directionOf({spell.to.x - spell.from.x, spell.to.y - spell.from.y});
  const auto burstAt = [&](Place base, Place offset, double pause) {
    return Spot{{base.x + offset.x * spell.size, base.y + offset.y * spell.size}, pause * n, direction};
  };
  const auto besideCaster = [&](int looksTo, double pause) {
    const Place way = ahead(looksTo);
    return Spot{{spell.from.x + way.x * spell.size, spell.from.y + way.y * spell.size}, pause * n, looksTo};
  };
  const Place next = ahead(direction);
  switch (form) {
    case Form::Self:
    case Form::Allies: return burstAt(spell.from, {}, 0);
    case Form::Line: return burstAt(spell.to, {next.x * float(n), next.y * float(n)}, 0.07);
    case Form::Arc: return besideCaster((direction + 7 + n) % 8, 0.05);  // the directions to the left, ahead and to the right
    case Form::Round: return besideCaster((direction + n) % 8, 0.03);
    case Form::Wall: {
      constexpr int middle = 1;  // of three bursts
      const Place across{-next.y * 1.2f, next.x * 0.6f};
      return burstAt(spell.to, {across.x * float(n - middle), across.y * float(n - middle)}, 0.04);
    }
    case Form::Area:
    case Form::Sky: return burstAt(spell.to, {around[n].x * cell.x, around[n].y * cell.y}, 0.06);
    default: return burstAt(spell.to, {}, 0);
  }
}
constexpr Place sky{-90, -260};  // where something that falls from the sky begins, as seen from its target
/// The seconds that a layer flies before it bursts.
double flightOf(const Layer& layer, const Spell& spell) {
  constexpr double speed = 1100, least = 0.08, fall = 0.24;
  if (layer.form == Form::Sky) return fall;
  if (!layer.flight && !layer.throwsPaper) return 0;
  return std::max(least, std::hypot(spell.to.x - spell.from.x, spell.to.y - spell.from.y) / speed);
}
/// Draws what a layer throws, at one point of its flight. way: from where it comes to where it flies.
void drawProjectile(Brush& brush, const Layer& layer, double age, Place way, Place foot, float size) {
  constexpr float side = 26;
  if (layer.flight && the<Paintings>().areHere()) {
    // draws nothing while the picture is still being read
    brush.sprite(layer.flight, Sprites::Walk, age, directionOf(way), foot, usualScale * size);
    return;
  }
  brush.sign(layer.throwsPaper ? Skin::Sign::Scroll : Skin::Sign::Disc, layer.colour,
             {foot.x - side / 2, foot.y - chest - side / 2, side, side},
             {.rotation = layer.throwsPaper ? float(45 * (int(age * 30) % 8)) : 0, .glowing = !layer.throwsPaper});
}
void drawBursting(Brush& brush, const Layer& layer, double age, const Spot& spot, float size) {
  constexpr double shortest = 0.36, longest = 0.55, fades = 0.18, poses = 8;
  const double usual = the<Sprites>().durationOf(layer.burst, Sprites::Die);
  const double lasts = within(usual, shortest, longest);
  if (age > lasts) return;
  Brush clear = brush.faded(std::min(1.0, (lasts - age) / fades));
  const double played = std::floor(age / lasts * poses) / poses * usual;  // rounded to few poses, as each needs a picture of its own
  const Place foot{spot.at.x, spot.at.y + layer.lowerBy * size};
  if (the<Paintings>().areHere()) {
    clear.sprite(layer.burst, Sprites::Die, played, spot.direction, foot, layer.scale * size);
    return;
  }
  const float side = 40 + 12 * float(std::round(6 * age / lasts));
  clear.sign(Skin::Sign::Ring, layer.colour, {spot.at.x - side / 2, spot.at.y - side / 4, side, side / 2});
}
/// Draws what flies from the caster, or falls from the sky, to the spot where it will burst.
void drawOnItsWay(Brush& brush, const Layer& layer, const Spell& spell, const Spot& spot, double age) {
  const Place from = layer.form == Form::Sky ? Place{spot.at.x + sky.x, spot.at.y + sky.y} : spell.from;
  const Place way{spot.at.x - from.x, spot.at.y - from.y};
  const float flown = float(age / flightOf(layer, spell));  // the share of the way
  drawProjectile(brush, layer, age, way, {from.x + way.x * flown, from.y + way.y * flown}, spell.size);
}
/// The animation of the skill's effect on its target; "" if there is no such effect.
std::string animationOf(const Spell& spell) {
  const auto& effects = derived<Spells>().effectBySkill;
  const auto effect = effects.find(spell.skill);
  return effect == effects.end() ? "" : text("effect/%s", effect->second);
}
/// The picture of the skill's effect at that age, for a skill that has struck; "" if the effect has none.
std::string pictureOf(const Spell& spell, double age) {
  const std::string animation = animationOf(spell);
  return animation.empty() ? "" : the<Pictures>().frameOf(animation, age, Pictures::Once);
}
/// Draws the picture of a skill's effect in the middle of the bursts that it replaces.
void drawPicture(Brush& brush, const std::string& picture, const Spell& spell) {
  const Form form = layersOf(spell.skill).front().form;
  const bool surrounds = form == Form::Self || form == Form::Allies || form == Form::Round;
  const Place foot = surrounds ? spell.from : spell.to;
  brush.drawFileInItsSize(picture, {foot.x, foot.y - chest});
}
}  // namespace

void drawSpell(Brush& brush, const Spell& spell, double age, SpellSide side) {
  const bool isInFront = side == SpellSide::InFront;
  const double sinceHit = age - strikesAfter(spell);
  const std::string picture = pictureOf(spell, std::max(0., sinceHit));
  const bool hasPicture = !picture.empty();  // if so, it takes the place of all bursts
  if (hasPicture && isInFront && sinceHit >= 0) drawPicture(brush, picture, spell);
  for (auto& layer : layersOf(spell.skill)) {
    const bool showsOnAllies = layer.form == Form::Allies;
    if (spell.helps && !showsOnAllies) continue;
    const bool showsBursts = !hasPicture && layer.side == side;
    const double flight = flightOf(layer, spell);
    for (size_t n = 0; n < countOf(layer.form); ++n) {
      const Spot spot = spotOf(layer.form, spell, int(n));
      const double sinceStart = age - spot.begins;
      const bool hasArrived = sinceStart >= flight;
      const bool isFlying = sinceStart >= 0 && !hasArrived;
      if (isFlying && isInFront) drawOnItsWay(brush, layer, spell, spot, sinceStart);
      if (hasArrived && showsBursts) drawBursting(brush, layer, sinceStart - flight, spot, spell.size);
    }
  }
}
double strikesAfter(const Spell& spell) {
  constexpr double swing = 0.12;
  double soonest = 1;
  for (auto& layer : layersOf(spell.skill)) soonest = std::min(soonest, flightOf(layer, spell));
  return std::max(swing, soonest);
}
double endsAfter(const Spell& spell) {
  constexpr double usual = 0.9;
  if (pictureOf(spell, 0).empty()) return usual;
  return strikesAfter(spell) + the<Pictures>().durationOf(animationOf(spell), Widget::Playing::burst);
}
bool helpsAllies(i64 skill) {
  return std::ranges::any_of(layersOf(skill), [](auto& l) { return l.form == Form::Allies; });
}
void drawFlight(Brush& brush, const Spell& spell, double age) {
  const Place way{spell.to.x - spell.from.x, spell.to.y - spell.from.y};
  const Place target = spell.to;
  drawProjectile(brush, layersOf(spell.skill).front(), age, way, target, spell.size);
}
void drawFire(Brush& brush, Place at, double age) {
  static const Sprite ball = spriteOf("fireball", rgb(0xff9038));
  constexpr Place flames[] = {{0, -7}, {-14, 1}, {13, 4}};
  constexpr int down = 6;                     // the direction in which the ball flies, so that its tail stands up like a flame
  constexpr float scale = 1.1f, raised = 22;  // raised: how far above its foot the sheet shows the ball
  for (auto& flame : flames) {
    const Place foot{at.x + flame.x, at.y + flame.y};
    age += 0.11;  // otherwise all flames would look alike
    if (the<Paintings>().areHere()) {
      brush.sprite(ball, Sprites::Walk, age, down, {foot.x, foot.y + raised * scale}, scale);
      continue;
    }
    const float high = 26 + 4 * float(std::round(std::sin(age * 7)));
    brush.sign(Skin::Sign::Flame, rgb(0xff9038).with(0.8), {foot.x - 12, foot.y + 4 - high, 24, high});
  }
}
i64 skillOfEffect(i64 effect) {
  const auto& skills = derived<Spells>().skillByEffect;
  const auto skill = skills.find(effect);
  return skill == skills.end() ? 0 : skill->second;
}
