/*
 * Keeps the moment when each drop begins to jump, and turns it in draw() into a share of the jump
 * that decides whether the drop is hidden, in the air or on the ground. The drops themselves come
 * from DropController, so a drop without a noted moment simply lies there.
 */
#include "qngame/world/Scene/view/SceneLoot.h"

#include <cmath>

#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"

static constexpr double jumpTime = 0.4;  // seconds that a drop's jump takes

SceneLoot::SceneLoot(const SeenMap& seen, const SceneFigures& figures) : seen(seen), figures(figures) { listen<&SceneLoot::onDrop>(); }
void SceneLoot::onDrop(const Event::DropAppeared& e) {
  // Finished jumps can be forgotten, since jumpShareOf() returns 1 for unknown drops as well.
  std::erase_if(jumpBegins, [this](auto& known) { return seen.time - known.second > jumpTime; });
  jumpBegins[e.drop] = seen.time + the<SpellsUnderway>().fallEndsIn();  // loot that appeared at once would cover the dying monster
}
double SceneLoot::jumpShareOf(i64 drop) const {
  const auto begin = jumpBegins.find(drop);
  constexpr double onTheGround = 1;
  // For a jump that begins at 10.0, this gives -0.5 at 9.8, 0.25 at 10.1 and 1 at 10.4.
  return begin == jumpBegins.end() ? onTheGround : (seen.time - begin->second) / jumpTime;
}
bool SceneLoot::isCovered(Brush::Place at) const {
  return std::ranges::any_of(seen.actors, [&](const ActorSo* a) {
    const Rect figure = seen.figureOf(*a);
    // Leaves out an eighth of the picture's width on either side.
    const Rect body{figure.x + figure.width / 8, figure.y, 0.75f * figure.width, figure.height};
    // On the screen y grows downwards, so an actor with a greater y stands in front.
    return !figures.isLying(*a) && seen.placeOf(a->getPosition()).y >= at.y && body.has(at.x, at.y);
  });
}
void SceneLoot::draw(const GroundBrush& brush) const {
  constexpr float side = 34, jumpHigh = 46, beamWide = 64, beamHigh = 130, beamBelow = 16;
  constexpr float around = 60;  // pixels; if the icon is farther outside of the screen, its jump and its beam aren't drawn, either
  constexpr i64 rare = 4;
  for (auto& [id, drop] : the<DropController>().getDrops()) {
    const auto at = seen.placeOf(drop.at);
    const double jumpShare = jumpShareOf(id);
    const bool isMonsterFalling = jumpShare < 0;
    const bool isLying = jumpShare >= 1;
    if (isMonsterFalling) continue;
    // Half a sine wave: 0 at the start, 46 pixels halfway, and about 0 again on landing.
    const float high = isLying ? 0 : jumpHigh * float(std::sin(jumpShare * 3.14));
    const Rect icon{at.x - side / 2, at.y - side / 2 - high, side, side};
    if (!brush.sees(icon.grown(around))) continue;
    const bool wouldLieOnSomebody = brush.isOverFigures() && isCovered(at);
    if (wouldLieOnSomebody) continue;
    const i64 quality = getItemColor(drop.item_type);
    brush.lay(icon, at.y, [&](Brush& b) {
      const Rect beam{at.x - beamWide / 2, at.y - beamHigh, beamWide, beamHigh + beamBelow};
      if (quality >= rare && isLying) b.beam(Color::COLOR_ITEM[quality].with(0.7), beam);
      b.picture(getItemIcon(drop.item_type), icon);
    });
  }
}
