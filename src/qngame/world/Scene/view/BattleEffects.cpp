#include <cmath>

#include "core/ui/format.h"
#include "core/ui/gamescene.h"
#include "platform/widget/brush.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Spells.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Skill/SkillConsts.h"

using Skin::Sign;

namespace {
constexpr size_t most = 80;  // at a time
constexpr float feet = 40;   // below the chest

enum class Form { Claw, Slash, Bolt, Paper, Aura };  // how a skill looks; an aura is around who casts it
struct SkillLook {
  Form form = Form::Claw;
  Colour colour = Skin::paper;
  bool wide = false;  // reaches those around, too
};
SkillLook lookOf(i64 skill) {
  constexpr Colour colours[] = {rgb(0xffd27a), rgb(0xff9a55), rgb(0x8fd0ff), rgb(0xc9a2ff), rgb(0xa6f09a)};
  const Colour colour = colours[size_t(skill) % std::size(colours)];
  if (isCastOnSelf(skill) || skill == MAGICWARRIOR_FIRE) return {Form::Aura, colour};
  switch (skill) {
    case 0: return {};
    case MAGICWARRIOR_FAN:
    case MAGICWARRIOR_ZHURI:
    case MAGICWARRIOR_SBYS: return {Form::Slash, colour, true};
    case MAGICMAGA_DYLG:
    case MAGICMAGA_LXHY: return {Form::Bolt, colour, true};
    case MAGICPRIST_SXS: return {Form::Paper, colour, true};
    default: break;
  }
  constexpr i64 skillsOfJob = 10000;
  const i64 job = skill / skillsOfJob;  // warrior, mage, priest
  return {job == 2 ? Form::Bolt : job == 3 ? Form::Paper : Form::Slash, colour};
}

/// Blows, flying spells and the words that rise from those whom they concern.
class BattleEffects : public Owner {
 public:
  BattleEffects() {
    using Me = BattleEffects;
    listen<&Me::onMap, &Me::onFrame, &Me::onCast, &Me::onHurt, &Me::onSpeech, &Me::onDropRemoved, &Me::onPlayer, &Me::onKilled>();
    the<GameScene>().layer(GameScene::FrontEffects).paint = [this](Brush& b) {
      for (auto& f : flashes) draw(b, f);
    };
    the<GameScene>().layer(GameScene::Names).paint = [this](Brush& b) {
      for (auto& w : words) draw(b, w);
    };
  }

 private:
  static constexpr i64 moment = -1;  // no skill: the player has risen, or a boss has fallen
  struct Flash {
    MapPoint from, to;
    SkillLook look;
    i64 skill = moment;
    double age = 0;
    double life = 0.6;
    static constexpr double flight = 0.22;
    bool isSpell() const { return skill != moment; }
    Brush::Place direction() const { return {float(to.x - from.x), float(to.y - from.y)}; }
    bool flies() const { return look.form > Form::Slash && std::hypot(to.x - from.x, to.y - from.y) > 60; }
  };
  struct Words {
    MapPoint at;
    std::string text;
    Colour colour;
    int size = 20;
    double life = 1, age = 0;
    i64 speaker = 0;                                                  // of what is said; damage has none
    double wide() const { return 0.6 * size * double(text.size()); }  // of numbers
  };
  /// Where somebody's chest is, on the layers.
  static std::optional<MapPoint> chestOf(i64 id) {
    const auto who = the<SceneController>().getActorVo(id);
    if (!who) return {};
    const auto foot = MapUtil::getMapConfigData(the<SceneController>().getCurMapId()).flipped(who->getPosition());
    return MapPoint{foot.x, foot.y - feet};
  }
  template <class T> static void keep(std::vector<T>& all, T one) {
    if (all.size() >= most) all.erase(all.begin());
    all.push_back(std::move(one));
  }
  /// Above the name. What was said before makes room.
  void say(i64 who, std::string text, Colour colour, int size = 20, double life = 1) {
    constexpr double aboveName = 50, gap = 4;
    const auto at = chestOf(who);
    if (!at) return;
    for (auto& w : words)
      if (w.speaker == who) w.at.y -= size + gap;
    keep(words, {{at->x, at->y - aboveName}, std::move(text), colour, size, life, 0, who});
  }
  /// What rises at about the same time stands side by side, and beside the player: at the right, at the left, further out and so on.
  void count(i64 who, std::string text, Colour colour, int size = 20) {
    constexpr double apart = 0.7, far = 50, step = 12, name = 34, rise = 100;
    constexpr int tries = 20;
    const auto at = chestOf(who), me = chestOf(the<MainPlayData>().playerId);
    if (!at) return;
    Words told{*at, std::move(text), colour, size};
    const auto isTaken = [&](MapPoint by, double room, double below = 0) {
      return at->y > by.y - feet && at->y < by.y + feet + below && std::abs(by.x - told.at.x) < room + told.wide() / 2;
    };
    for (int n = 0; n < tries; ++n) {
      told.at.x = at->x + (far + step * (n / 2)) * (n % 2 ? -1 : 1);
      const bool hides = me && isTaken(*me, name, rise);
      if (!hides && std::ranges::none_of(words, [&](auto& w) { return w.age < apart && isTaken(w.at, w.wide() / 2); })) break;
    }
    keep(words, std::move(told));
  }

  void onMap(const Event::MapChange&) { flashes.clear(), words.clear(); }
  void onFrame(const Event::SceneFrame& e) {
    const auto grow = [&](auto& all) { std::erase_if(all, [&](auto& one) { return (one.age += e.delta) > one.life; }); };
    grow(flashes), grow(words);
  }
  void onCast(const Event::SkillCast& e) {
    if (the<SceneController>().areEffectsHidden() && e.role_id != the<MainPlayData>().playerId) return;
    const auto from = chestOf(e.role_id), to = chestOf(e.target);
    const auto look = lookOf(e.magic_type);
    if (from && (to || look.form == Form::Aura)) keep(flashes, {*from, look.form == Form::Aura ? *from : *to, look, e.magic_type});
  }
  void onHurt(const Event::Hurt& e) {
    const auto victim = the<SceneController>().getActorVo(e.role_id);
    if (!victim) return;
    const bool mine = victim->isMainPlayerType() || victim->isMine(), critical = e.type == DAMAGE_CRIT;
    constexpr i64 worthTelling = 50;  // a part of the whole life
    if (e.type == DAMAGE_MISS) return count(e.role_id, "闪避", Skin::dim, 18);
    if (e.type != DAMAGE_HEAL)
      count(e.role_id, getFormatNum2(e.damage), mine ? rgb(0xff6a55) : critical ? rgb(0xffc23d) : Skin::paper, critical ? 30 : 20);
    else if (-e.damage * worthTelling >= victim->getMaxHp())
      count(e.role_id, "+" + getFormatNum2(-e.damage), rgb(0x7be36a));
  }
  void onSpeech(const Event::Speech& e) {
    constexpr double timeToRead = 3;
    say(e.role_id, e.words, Skin::gold, 22, timeToRead);
  }
  void onDropRemoved(const Event::DropRemoved& e) {
    if (e.taker != the<MainPlayData>().playerId) return;
    if (judge_is_equip(e.item_type)) return;  // told among the gains
    the<Gains>().isSeen({e.item_type, e.count});
    const auto name = getItemName(e.item_type);
    say(e.taker, e.count > 1 ? text("%s +%s", name, e.count) : name, Color::COLOR_ITEM[getItemColor(e.item_type)], 18);
  }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (!e.isRise(ROLEATTRIB_LEVEL)) return;
    const i64 me = the<MainPlayData>().playerId;
    if (const auto at = chestOf(me)) keep(flashes, {*at, *at, {Form::Aura, Skin::gold, true}, moment, 0, 1.3});
    say(me, text("升到%s级", e.value), Skin::gold, 32);
  }

  void onKilled(const Event::Killed& e) {
    const auto who = the<SceneController>().getActorVo(e.role_id);
    if (const auto at = chestOf(e.role_id); at && who && who->isMonster() && who->isBoss())
      keep(flashes, {*at, *at, {Form::Slash, rgb(0xff9a48), true}, moment, 0, 1.3});
  }

  // Signs are pictures of their own in each size and colour, so they grow and fade in few steps.
  static float inSteps(double share) { return float(std::round(6 * share) / 6); }
  static void mark(Brush& brush, Sign sign, Colour colour, MapPoint at, float width, float height, float rotation = 0) {
    brush.sign(sign, colour, {float(at.x) - width / 2, float(at.y) - height / 2, width, height},
               {.rotation = rotation, .glowing = sign == Sign::Disc});
  }
  /// Light stands over the place, and reaches far.
  static void shine(Brush& brush, MapPoint at, Colour light) {
    constexpr float far = 300, wide = 110, high = 320;
    const float x = float(at.x), y = float(at.y);
    brush.rays(light.with(0.8), {x - far / 2, y - far / 2, far, far});
    brush.beam(light, {x - wide / 2, y + feet + 12 - high, wide, high});
  }
  static Brush::Place footBelow(MapPoint chest) { return {float(chest.x), float(chest.y) + feet}; }
  static float sizeOf(const SkillLook& look) { return look.form == Form::Aura ? 0.5f : look.wide ? 1.7f : 1.25f; }
  static void draw(Brush& brush, const Flash& f) {
    if (f.flies() && f.age < Flash::flight)
      drawFlying(brush, f);
    else
      drawStriking(brush, f);
  }
  static void drawFlying(Brush& brush, const Flash& f) {
    const auto wayAt = [&](double share) {
      return MapPoint{f.from.x + (f.to.x - f.from.x) * share, f.from.y + (f.to.y - f.from.y) * share};
    };
    const double flown = f.age / Flash::flight;
    if (f.isSpell() && drawFlight(brush, f.skill, f.age, f.direction(), footBelow(wayAt(flown)))) return;
    for (double behind : {0.0, 0.12, 0.24})
      mark(brush, f.look.form == Form::Paper ? Sign::Scroll : Sign::Disc, f.look.colour.with(1 - 3 * behind),
           wayAt(std::max(0.0, flown - behind)), 22, 22);
  }
  static void drawStriking(Brush& brush, const Flash& f) {
    const auto [form, colour, wide] = f.look;
    const double since = f.age - (f.flies() ? Flash::flight : 0), done = std::clamp(since / (f.life - Flash::flight), 0.0, 1.0);
    if (!f.isSpell()) shine(brush, f.to, colour.with(std::sin(3.14 * done)));
    const Brush::Place foot = footBelow(f.to);
    Brush clear = brush.faded(0.65);  // the fight is seen through it
    if (f.isSpell() && drawBurst(clear, f.skill, done, f.direction(), foot, sizeOf(f.look))) {
      const float side = 260 * sizeOf(f.look);
      return brush.pool(lightOf(f.skill).with(0.7 * (1 - done)), {foot.x - side / 2, foot.y - side / 4, side, side / 2});
    }
    const float grown = inSteps(done);
    const Colour fading = colour.with(1 - done);
    if (form == Form::Aura) return mark(brush, Sign::Ring, fading, {f.to.x, f.to.y + 36 - 70 * done}, wide ? 120 : 84, wide ? 54 : 38);
    if (form == Form::Slash) mark(brush, Sign::Sword, fading, f.to, 56, 56, float(-80 + 170 * done));
    if (wide)
      mark(brush, Sign::Ring, fading, {f.to.x, f.to.y + 30}, 60 + 120 * grown, 30 + 70 * grown);
    else
      mark(brush, Sign::Ring, fading, f.to, 24 + 42 * grown, 24 + 42 * grown);
  }
  static void draw(Brush& brush, const Words& w) {
    const double done = w.age / w.life;
    const float up = float(std::sqrt(done)) * 60, fade = inSteps(std::min(1.0, 2.5 * (1 - done)));
    brush.write(w.text, {.colour = w.colour.with(fade), .size = w.size, .align = Align::Center, .edge = Skin::ink.with(fade)},
                {float(w.at.x) - 120, float(w.at.y) - 40 - up, 240, 40});
  }
  std::vector<Flash> flashes;
  std::vector<Words> words;
};
const Service<BattleEffects> service{Life::Game, 151};
}  // namespace
