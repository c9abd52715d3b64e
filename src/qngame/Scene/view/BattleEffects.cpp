/*
 * Turns combat events into short-lived drawings above the scene: a cast adds a flash, and a hurt
 * adds a rising number or word. Places are looked up once, when the event comes, so an effect
 * stays where it began although the actor walks on. Frames age the entries and drop the old ones,
 * while painting just reads what is left. A map change empties both lists, as their points belong
 * to the map before.
 */
#include <cmath>

#include "core/gamescene.h"
#include "platform/brush.h"
#include "qngame/Scene/MapUtil.h"
#include "qngame/Scene/SceneController.h"
#include "qngame/services/Events.h"

namespace {
constexpr size_t most = 80;  // at a time

/// Blows, flying spells and the numbers that rise from whom they hit.
class BattleEffects : public Owner {
 public:
  BattleEffects() {
    listen<&BattleEffects::onMap, &BattleEffects::onFrame, &BattleEffects::onCast, &BattleEffects::onHurt>();
    the<GameScene>().layer(GameScene::FrontEffects).paint = [this](Brush& b) { draw(b); };
  }

 private:
  struct Flash {
    MapPoint from, to;
    Colour colour;
    double age = 0;
    static constexpr double flight = 0.22, life = 0.55;
  };
  struct Number {
    MapPoint at;
    std::string text;
    Colour colour;
    int size;
    double age = 0;
    static constexpr double life = 0.9;
  };
  /// Where somebody's chest is, on the layers.
  static std::optional<MapPoint> chestOf(i64 id) {
    // Empty for an actor who isn't known; the callers then show nothing.
    const auto who = the<SceneController>().getActorVo(id);
    if (!who) return {};
    const auto foot = MapUtil::getMapConfigData(the<SceneController>().getCurMapId()).flipped(who->getPosition());
    return MapPoint{foot.x, foot.y - 40};
  }
  // The limit holds for each list by itself: the 81st entry pushes out the one in front, which is
  // the oldest.
  template <class T> static void keep(std::vector<T>& all, T one) {
    if (all.size() >= most) all.erase(all.begin());
    all.push_back(std::move(one));
  }

  void onMap(const Event::MapChange&) { flashes.clear(), numbers.clear(); }
  void onFrame(const Event::SceneFrame& e) {
    // The test does the ageing as well. It runs once for each entry, so each grows by one delta a
    // frame.
    const auto grow = [&](auto& all) { std::erase_if(all, [&](auto& one) { return (one.age += e.delta) > one.life; }); };
    grow(flashes), grow(numbers);
  }
  void onCast(const Event::SkillCast& e) {
    constexpr Colour colours[] = {rgb(0xffd27a), rgb(0xff9a55), rgb(0x8fd0ff), rgb(0xc9a2ff), rgb(0xa6f09a)};
    const auto from = chestOf(e.role_id), to = chestOf(e.target);
    // Type 0 gets the plain colour, others go round the five: 10003 % 5 = 3 takes 0xc9a2ff.
    if (from && to) keep(flashes, {*from, *to, e.magic_type ? colours[size_t(e.magic_type) % std::size(colours)] : Skin::paper});
  }
  void onHurt(const Event::Hurt& e) {
    const auto victim = the<SceneController>().getActorVo(e.role_id);
    const auto at = chestOf(e.role_id);
    // Has to come before the first use of victim: an unknown actor leaves both empty.
    if (!at) return;
    const bool mine = victim->isMainPlayerType() || victim->isMine();
    // Healing arrives as negative damage. Small amounts stay silent: with 5000 health at most, 100
    // is shown and 99 isn't.
    if (e.type == DAMAGE_HEAL) {
      if (constexpr i64 worthTelling = 50; - e.damage * worthTelling >= victim->getMaxHp())
        keep(numbers, {*at, text("+%s", -e.damage), rgb(0x7be36a), 20});
    } else if (e.type == DAMAGE_MISS) {
      keep(numbers, {*at, "闪避", Skin::dim, 18});
    } else {
      const bool critical = e.type == DAMAGE_CRIT;
      keep(numbers, {*at, text("%s", e.damage), mine ? rgb(0xff6a55) : critical ? rgb(0xffc23d) : Skin::paper, critical ? 30 : 20});
    }
  }

  void draw(Brush& brush) const {
    for (auto& f : flashes) {
      const double gone = f.age / Flash::flight;
      const bool flies = std::hypot(f.to.x - f.from.x, f.to.y - f.from.y) > 110;
      if (flies && gone < 1) {
        const float x = float(f.from.x + (f.to.x - f.from.x) * gone), y = float(f.from.y + (f.to.y - f.from.y) * gone);
        brush.sign(Skin::Sign::Disc, f.colour, {x - 9, y - 9, 18, 18}, {.glowing = true});
        continue;
      }
      // From 0 to 1 while the ring grows and fades. Without a flight it starts at once and is done
      // at 0.33, so the rest of the flash's life is invisible.
      const double hit = std::clamp((f.age - (flies ? Flash::flight : 0)) / (Flash::life - Flash::flight), 0.0, 1.0);
      const float side = 24 + 8 * float(std::round(6 * hit));  // few sizes: each is a picture of its own
      brush.sign(Skin::Sign::Ring, f.colour.with(1 - hit), {float(f.to.x) - side / 2, float(f.to.y) - side / 2, side, side},
                 {.glowing = true});
    }
    for (auto& n : numbers) {
      // The root makes it rise fast at first: 28 of the 56 after a quarter of its life. It stays
      // opaque for 60% of its life, then fades; at 80% it is at half.
      const float up = float(std::sqrt(n.age / Number::life)) * 56, fade = float(std::min(1.0, 2.5 * (1 - n.age / Number::life)));
      brush.write(n.text, {.colour = n.colour.with(fade), .size = n.size, .align = Align::Center, .edge = Skin::ink.with(fade)},
                  {float(n.at.x) - 80, float(n.at.y) - 40 - up, 160, 36});
    }
  }
  std::vector<Flash> flashes;
  std::vector<Number> numbers;
};
const Service<BattleEffects> service{Life::Game, 151};
}  // namespace
