/*
 * Shows footprints and warnings of blows on the map's layer for back effects, and sample
 * footprints on a widget of a window. Those on the map start from addSpot(), which turns a map
 * place into a place on the layer, and are removed by a callback when their effect or their
 * actions end. Those in a window belong to a Trail, which finds its former footprints by their
 * mark and clears them before it shows new ones.
 */
#include "qngame/world/Scene/GroundEffects.h"

#include "core/ui/gamescene.h"
#include "platform/draw/pictures.h"
#include "platform/widget/brush.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/setController.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

/// Adds a widget whose middle is at this place of the map.
static Widget& addSpot(MapPoint at, float width = 0, float height = 0) {
  const auto place = MapUtil::getMapConfigData(the<SceneController>().getCurMapId()).flipped(at);
  Widget& spot = the<GameScene>().layer(GameScene::BackEffects).add(std::make_unique<Widget>());
  spot.setSize(width, height);
  // A widget is placed by its corner, so half of its size is taken off: 531.5 and 322 pixels for a
  // warning of the default size.
  spot.setPosition(float(place.x) - width / 2, float(place.y) - height / 2);
  return spot;
}

/// Shows a footprint, which riders don't leave.
void addZuJiEffect(i64 effect, MapPoint at, const ActorVo& who) {
  constexpr double behind = 13;
  const bool onlyOwn = the<setController>().getValueByKey(SET_TYPE_SET_VIEW_SO_SHOW_ZUJI) == 1;
  const bool hidden = the<SceneController>().getSceneInfo().isHideZuJi || (onlyOwn && !who.isMainPlayerType());
  // An effect of 0 means that there is no footprint to show.
  if (!effect || hidden || who.getRide()) return;
  Widget& spot = addSpot({at.x, at.y + behind});
  addEffect({&spot}, effect, {.once = true, .callback = [&spot] { spot.removeSelf(); }});
}

namespace {
class Trail {
 public:
  explicit Trail(Widget& node) : node(node) {}
  void show(i64 effect, std::vector<MapPoint> places) {
    constexpr double pause = 0.25;
    constexpr int most = 3;
    while (node.findMark(name)) node.removeMark(name);
    // Also cuts a longer list, so that there are exactly as many places as the timer has runs.
    // With a single place given, the second and third footprint get the offset 0, 0.
    places.resize(most);  // footprints without a place appear in the middle
    // The function keeps its own copy of the places and its own count, which goes on from one call
    // of the timer to the next.
    const auto add = [this, effect, places, next = size_t()]() mutable {
      const auto [x, y] = places[next];
      ++next;
      Widget& spot = node.addMark(name, Widget::Kind::Panel);
      spot.setPosition(node.width / 2 + float(x), node.height / 2 + float(y));
      addEffect({&spot}, effect);
    };
    timer = Timer(pause, add, most);
  }

 private:
  static constexpr std::string_view name = "footprint";
  Widget& node;
  Timer timer;
};
}  // namespace
void addZuJiShowEffect(W node, i64 effect, std::vector<MapPoint> places) { node->own<Trail>().show(effect, std::move(places)); }

static Widget& addCircle(Widget& spot, double opacity) {
  Widget& circle = spot.add(std::make_unique<Widget>());
  circle.setSize(spot.width, spot.height);
  circle.opacity = float(opacity);
  // The rectangle is copied, so that painting doesn't depend on `spot`.
  circle.paint = [at = Rect{0, 0, spot.width, spot.height}](Brush& brush) {
    // The drawn ring stands in if the picture can't be drawn.
    if (!brush.drawFile("ui/jpg/skill_warn_circle.png", at)) brush.sign(Skin::Sign::Ring, rgb(0xe8402c), at);
  };
  return circle;
}
void warn(MapPoint at, const GroundWarning& how) {
  constexpr i64 glow = 79161;
  constexpr int blinks = 4;
  // With 4 blinks this is 0.125 seconds hidden and 0.125 seconds shown.
  constexpr double blink = 1.0 / blinks / 2;  // for each of its two halves, so that all blinks together take a second
  Widget& spot = addSpot(at, how.width, how.height);
  const bool hasPictures = the<Pictures>().isMoving(text("effect/%s", glow));
  if (hasPictures) addEffect({&spot}, glow);  // without pictures, a general effect would lie over the circles
  // This circle has its full size from the start and marks the whole area; the fainter one grows
  // from a tenth of that size until it fills it.
  addCircle(spot, 0.9);
  Widget& growing = addCircle(spot, 0.4);
  growing.scale = 0.1f;
  // The warning lasts how.seconds plus one second of blinking, so 2 seconds by default. Removing
  // the spot at the end takes both circles along, since they are its children.
  growing.runAction(Action::sequence(
      {Action::scaleTo(how.seconds, 1),
       Action::repeat(Action::sequence({Action::show(false), Action::delay(blink), Action::show(true), Action::delay(blink)}), blinks),
       Action::call([&spot] { spot.removeSelf(); })}));
}
