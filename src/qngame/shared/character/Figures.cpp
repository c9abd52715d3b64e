#include "qngame/shared/character/Figures.h"

#include "base/texts.h"
#include "core/data/config.h"
#include "core/update/downloadextlogic.h"
#include "platform/draw/pictures.h"
#include "qngame/shared/character/Attempts.h"
#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/character/Looks.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/character/Spells.h"
#include "qngame/shared/common/StandIn.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"

using Skin::Sign;

namespace {
/// The sizes that sideOfPictures() has found, by look. They are remembered, since it has to read pictures to find them.
struct Sides : Owner {
  Sides() { listen<&Sides::onFile>(); }
  void onFile(const Event::DownloadEnd&) {  // some missing pictures may have arrived
    std::erase_if(byLook, [](auto& known) { return !known.second; });
  }
  std::unordered_map<i64, float> byLook;
};
const Service<Sides> sides{Life::Game, 144};
}  // namespace
/// How large a figure's square must be for the pictures of its look to be drawn in their own size; 0 if the look has no pictures. The feet
/// stand at `footLine`, a share of the square's height, and the pictures fill the part above it.
float sideOfPictures(i64 look) {
  const auto [known, isNew] = the<Sides>().byLook.try_emplace(look);
  float& side = known->second;
  if (!isNew) return side;
  const auto frame = getFrame(look);
  const std::string picture = frame ? the<Pictures>().frameOf(text("model/%s/stand_0", frame->resid), 0) : "";
  if (!picture.empty()) side = Looks::personOf(look) ? personSide : pictureSize(picture).height / footLine;
  return side;
}

namespace {
/// A picture in the middle of the figure, or x and y away from there.
struct Layer {
  std::string animation{};  // a picture or a folder of them: Pictures::frameOf
  float x = 0, y = 0, scale = 1;
  bool flipped = false;
  enum Need { Optional, Required } need = Optional;  // without a required layer, no other is drawn: these would hang in the air
};
/// What a figure is drawn of: its pictures, from back to front; or a stand-in, if there is no picture of its body.
struct Shape {
  std::vector<Layer> layers{};
  Looks::StandIn standIn{};
  double age = 0;
  Pictures::Plays plays = Pictures::OnAndOn;
  i64 painted = 0;                   // a look, whose painting is taken rather than the stand-in
  Colour wings{255, 255, 255, 0};    // the colour of wings behind the painting
  i64 weapon = 0;                    // the look of what hangs over the shoulder
  bool flipped = false;              // whether the painting is mirrored
  const ModelHow* moving = nullptr;  // how somebody moves who was drawn by drawModel(), as on the map; null for all others
  i64 look = 0;                      // the look of somebody who moves
};

constexpr i64 finger = 79389;            // the effect that points to what the player should touch
constexpr i64 drawnTheWrongWay = 40053;  // a look whose pictures are mirrored
// the sides of the smallest squares in which a painting is whole, with wings and weapon, and in which it stands on a stage, too
constexpr float smallestWhole = 110, smallestWithStage = 200;
/// Paints a look: whole if there is room, otherwise only the head.
bool paint(Brush& brush, i64 look, float side, bool flipped) {
  return brush.painting({Looks::paintingOf(look).name, side < smallestWhole}, {0, 0, side, side}, flipped);
}
/// Looks of weapons are numbered like items, whose level stands before the last digit.
i64 levelOfWeapon(i64 look) { return std::max<i64>(1, look / 10 % 100); }
BodyLook bodyLookOf(i64 look, const ModelHow& how) {
  BodyLook body{.look = look, .weapon = how.weaponId > 0 ? levelOfWeapon(how.weaponId) : 0};
  if (how.wingId > 0) body.wings = Looks::colourOfWings(how.wingId);
  body.mount = how.rideId;
  if (const auto person = Looks::personOf(look)) {
    body.job = person->job;
    body.sex = person->sex;
    body.level = person->level;
  } else {
    body.painting = &Looks::paintingOf(look);
    body.colour = Looks::figureOf(look).cloth;
  }
  return body;
}
void setPose(Figure& figure, const ModelHow& how) {
  const auto ahead = cellBeside({}, how.direction);
  figure.lookX = std::int8_t(ahead.x);
  figure.lookY = std::int8_t(how.direction == DIRECTION_NIL ? 1 : ahead.y);
  constexpr double steps = 5;  // steps per second
  const bool isLeftStep = i64(how.age * steps) % 2 == 0;
  constexpr Figure::Pose poses[] = {Figure::Stand, Figure::LeftStep, Figure::Strike, Figure::Dead};  // by action
  figure.pose = how.action == Actions::Walk && !isLeftStep ? Figure::RightStep : poses[size_t(how.action)];
}

/// The factor for the size of a figure's pictures. largest: the greatest width or height among them.
float fitOf(const Shape& shape, float side, float largest) {
  if (!shape.moving) return side / std::max(side, largest);  // shrinks a figure that is larger than the square
  const float sideOnMap = sideOfPictures(shape.look);        // in a square with this side, the pictures keep their own size
  return sideOnMap > 0 ? side / sideOnMap : 1;
}
/// Pictures of somebody who moves are placed by the middle of their lower edge, where the feet are.
bool drawPictures(Brush& brush, const Shape& shape, float side) {
  struct Seen {
    const Layer& layer;
    std::string picture;
    Pictures::Size size;
  };
  std::vector<Seen> seen;
  float largest = 0;
  for (auto& l : shape.layers) {
    std::string picture = the<Pictures>().frameOf(l.animation, shape.age, shape.plays);
    if (picture.empty() && l.need == Layer::Required) return false;
    if (picture.empty()) continue;
    const auto size = brush.readNow(picture);
    largest = std::max({largest, size.width * l.scale, size.height * l.scale});
    seen.push_back({l, std::move(picture), size});
  }
  const float fit = fitOf(shape, side, largest);
  bool drawn = false;
  for (auto& [l, picture, size] : seen) {
    const float width = size.width * l.scale * fit;
    const float height = size.height * l.scale * fit;
    const float top = shape.moving ? side * footLine - height : (side - height) / 2;
    const bool isThere = brush.drawFile(picture, {(side - width) / 2 + l.x * fit, top + l.y * fit, width, height}, {.flipped = l.flipped});
    if (!isThere && l.need == Layer::Required) return false;
    drawn |= isThere;
  }
  return drawn;
}
/// Draws the painting of the look, in front of its wings and the weapon over its shoulder. Returns false if the painting isn't there.
bool drawPainting(Brush& brush, const Shape& shape, float side) {
  if (side >= smallestWithStage) brush.stage({0, 0, side, side});
  if (shape.wings.a > 0 && side >= smallestWhole) brush.wings(shape.wings, {0, side * 0.08f, side, side * 0.75f});
  const Rect shoulder{shape.flipped ? 0 : side * 0.53f, side * 0.22f, side * 0.47f, side * 0.47f};
  if (shape.weapon && side >= smallestWhole) {
    const bool isFigureThere = the<Paintings>().prepare(Looks::paintingOf(shape.painted));  // otherwise the weapon would hang in the air
    if (isFigureThere) brush.painting({Looks::paintingOf(shape.weapon).name}, shoulder, shape.flipped);
  }
  return paint(brush, shape.painted, side, shape.flipped);
}
void drawStandIn(Brush& brush, const Shape& shape, float side) {
  if (const auto* figure = std::get_if<Figure>(&shape.standIn)) brush.figure(*figure, {0, 0, side, side});
  const auto* thing = std::get_if<Sign>(&shape.standIn);
  if (thing && *thing == Sign::Wing)
    brush.wings(Looks::colourOfWings(shape.painted), {side * 0.05f, side * 0.05f, side * 0.9f, side * 0.9f});
  else if (thing)
    brush.sign(*thing, Skin::paper, {side * 0.15f, side * 0.15f, side * 0.7f, side * 0.7f});
}
/// Draws the first of these that is there: the look's own pictures, its painting, a body in motion, the stand-in.
void drawShape(Brush& brush, const Shape& shape, float side) {
  if (drawPictures(brush, shape, side)) return;
  if (shape.painted && drawPainting(brush, shape, side)) return;
  if (shape.moving && drawBody(brush, bodyLookOf(shape.look, *shape.moving), side, *shape.moving)) return;
  const bool mayStillCome = shape.moving || (shape.painted && !Looks::paintingOf(shape.painted).name.empty());
  if (mayStillCome && the<Paintings>().areHere() && the<ResourceLoader>().isBusy()) return;  // until the picture comes, draws nothing
  drawStandIn(brush, shape, side);
}

bool hasNoSize(const Widget& w) { return w.width < 4 || w.height < 4; }
/// Gives a mark a square in the middle of its widget. Its side is the widget's height, but at most 1.2 times the widget's width. If the
/// widget has no size, the square lies around its place. Returns the side of the square.
float fit(Widget& mark, float x, float y, float scale) {
  constexpr float usual = 160;
  const Widget& node = *mark.parent;
  const float side = hasNoSize(node) ? usual : std::min<float>(node.height, node.width * 1.2f);
  mark.autoWidth = mark.autoHeight = false;
  mark.setSize(side, side);
  mark.setPosition((node.width - side) / 2 + x, (node.height - side) / 2 + y);
  mark.scale = scale;
  return side;
}
void showShape(Widget& mark, float side, Shape shape) {
  mark.paint = [shape = std::move(shape), side, &mark](Brush& brush) mutable {
    if (mark.playing) shape.age = mark.playing->age;
    drawShape(brush, shape, side);
  };
  somethingChanged();
}
/// A hand that taps what the player should touch.
void point(Widget& mark, float side) {
  mark.paint = [side](Brush& brush) {
    if (!brush.drawFile(the<Pictures>().frameOf(text("effect/%s", finger), 0), {0, 0, side, side}))
      brush.sign(Sign::Finger, rgb(0xffe3b8), {side * 0.45f, side * 0.5f, side, side});
  };
  if (!mark.isActing())
    mark.runAction(Action::repeatForever(Action::sequence({Action::moveBy(0.35, 8, 10).smooth(), Action::moveBy(0.35, -8, -10).smooth()})));
}
constexpr std::string_view modelMark = "model", roleMark = "role";
constexpr std::string_view actionNames[] = {"stand", "walk", "attack", "die"}, riding = "ride";
}  // namespace

static Shape shapeOfModel(i64 look, const ModelHow& how) {
  if (!look || !getFrame(look)) return {};
  const bool mirrored = how.direction > DIRECTION_UP && how.direction != DIRECTION_NIL;  // pictures exist only for one side
  constexpr int directions = DIRECTION_NIL;                                              // how many there are
  const int drawn = mirrored ? directions - how.direction : how.direction;
  Figure figure = Looks::figureOf(look);
  figure.weapon |= how.weaponId > 0;
  figure.wings |= how.wingId > 0;
  setPose(figure, how);
  Shape shape{.standIn = figure, .age = how.age, .plays = how.action == Actions::Die ? Pictures::Once : Pictures::OnAndOn};
  const bool rides = how.rideId > 0 && how.action != Actions::Die;
  const std::string_view action = rides ? riding : actionNames[size_t(how.action)];
  const auto add = [&](i64 part, std::string_view does, Layer::Need need = Layer::Optional) {
    if (const auto frame = part > 0 ? getFrame(part) : nullptr)
      shape.layers.push_back({.animation = text("model/%s/%s_%s", frame->resid, does, drawn), .flipped = mirrored, .need = need});
  };
  if (rides) add(how.rideId, how.action == Actions::Walk ? "walk" : "stand", Layer::Required);
  add(how.wingId, action);
  add(look, action, Layer::Required);
  add(how.weaponId, action);
  return shape;
}
void drawModel(Brush& brush, i64 look, float side, const ModelHow& how) {
  Shape shape = shapeOfModel(look, how);
  shape.moving = &how;
  shape.look = look;
  drawShape(brush, shape, side);
}
void Model::show(i64 shown, const ModelHow& wanted) {
  look = shown;
  how = wanted;
  const auto frame = getFrame(look);
  if (!look || !frame) return destroy();
  Widget& mark = node.mark(modelMark, Widget::Kind::Model);
  const float x = how.x + float(frame->offsetX.value_or(0));
  const float y = how.y - float(frame->offsetY.value_or(0));
  mark.paint = [look = look, how = how, side = fit(mark, x, y, how.scale)](Brush& brush) {
    Shape shape = shapeOfModel(look, how);
    shape.painted = look;
    drawShape(brush, shape, side);
  };
  somethingChanged();
}
void Model::act(Actions action, Direction direction) {
  if (how.action == action && how.direction == direction) return;
  how.action = action;
  how.direction = direction;
  if (look) show(look, how);
}
void Model::destroy() {
  look = 0;
  node.removeMark(modelMark);
}

std::string cryOf(i64 look, i64 variant) { return standIn("cry", Looks::paintingOf(look).name, variant).name; }

/// The look that an effect shows (see showEffectOf); the effect's own number if it shows none.
static i64 lookOfEffect(i64 effect) { return effect % showEffectOf(0); }
static bool showsFigure(i64 effect) { return lookOfEffect(effect) != effect || Looks::showsBeing(effect); }
bool hasPictures(i64 effect) { return !the<Pictures>().frameOf(text("effect/%s", effect), 0).empty(); }
/// The figure that an effect shows.
static Shape shapeOfEffect(const Widget& mark) {
  const auto& effect = *mark.playing;
  const i64 look = lookOfEffect(effect.id);
  const bool isEntrance = effect.id > enterEffectOf(0);
  const bool lacksEntrance = isEntrance && !hasPictures(effect.id);  // then the look is shown at once as it stays
  return {.layers = {{.animation = text("effect/%s", lacksEntrance ? showEffectOf(look) : effect.id), .flipped = mark.flipped}},
          .standIn = Looks::standInOf(look),
          .age = effect.age,
          .plays = effect.loops || lacksEntrance ? Pictures::OnAndOn : Pictures::Once,
          .painted = look};
}
/// Draws a figure or the pointing finger in a square of its own (fit). Any other effect fills the widget, or such a square if the widget
/// has no size.
Widget& addEffect(W node, i64 effect, const EffectHow& how) {
  Widget& mark = node->play({.id = effect, .loops = !how.once, .ended = how.callback, .add = how.add});
  mark.setOrder(how.z);
  mark.flipped = how.flipx || effect == showEffectOf(drawnTheWrongWay);
  if (showsFigure(effect)) {
    const float side = fit(mark, how.x, how.y, how.scale);
    Shape shape = shapeOfEffect(mark);
    shape.layers.front().x = how.pictureX;
    shape.layers.front().y = how.pictureY;
    showShape(mark, side, std::move(shape));
  } else if (effect == finger) {
    // beside the text of the widget
    const float toTheRight = node->width * 0.25f;
    const float down = node->height * 0.3f;
    const float side = fit(mark, how.x + toTheRight, how.y + down, how.scale * 0.5f);
    point(mark, side);
  } else if (hasNoSize(*node)) {
    fit(mark, how.x, how.y, how.scale);
  } else {
    mark.setPosition(how.x, how.y);
    mark.scale = how.scale;
  }
  return mark;
}
/// The thing that an effect shows, by the effect's number.
static const Painting& thingThatGlows(i64 effect) {
  struct Known {
    std::unordered_map<i64, Painting> things;
  };
  const auto [at, isNew] = derived<Known>().things.try_emplace(effect);
  if (isNew) at->second = standIn("effect", std::to_string(effect), 0);
  return at->second;
}
/// Draws what a skill does to its target: what flies there, and how it strikes. An effect that plays on and on never strikes, so it only
/// shows what flies.
static void drawSkill(Brush& brush, i64 skill, const Widget& mark, float side) {
  constexpr float usual = 110;
  // Only the direction from the caster matters here, so the caster stands right beside the target.
  const Brush::Place foot{side / 2, side * 0.8f};
  const Brush::Place caster{foot.x + (mark.flipped ? 1.f : -1.f), foot.y};
  const Spell spell{.skill = skill, .from = caster, .to = foot, .size = side / usual};
  if (mark.playing->loops) return drawFlight(brush, spell, mark.playing->age);
  for (const auto part : {SpellSide::Below, SpellSide::InFront}) drawSpell(brush, spell, mark.playing->age, part);
}
bool drawEffect(Brush& brush, const Widget& mark) {
  const i64 effect = mark.playing->id;
  const float side = std::min(mark.width, mark.height);
  Brush middle = brush;
  middle.move((mark.width - side) / 2, (mark.height - side) / 2);
  if (showsFigure(effect)) {
    drawShape(middle, shapeOfEffect(mark), side);
    return true;
  }
  if (hasPictures(effect)) return false;  // the caller draws them
  if (const i64 skill = skillOfEffect(effect)) {
    drawSkill(middle, skill, mark, side);
    return true;
  }
  const Painting& thing = thingThatGlows(effect);
  if (mark.playing->loops) return middle.painting(thing, {0, 0, side, side});
  const bool isFootprint = thing.name.starts_with("drawn/footprint");
  if (isFootprint) return middle.faded(1 - mark.playing->age / Widget::Playing::burst).painting(thing, {0, 0, side, side});
  return drawAttempt(middle, *mark.playing, side);  // the blow or the failure when something is upgraded
}
void removeEffect(W node, i64 effect) {
  for (auto& mark : node->getMarks())
    if (mark->playing && mark->playing->id == effect) {
      mark->removeSelf();
      return removeEffect(node, effect);  // looks for further ones from the start, since the list of marks has changed
    }
}

// ---- people ----

namespace {
struct Offset {
  float x = 0, y = 0;
};
/// A thing whose picture isn't drawn in the middle of the figure.
struct Displaced {
  i64 id;
  Offset by;
};
constexpr Displaced WING_EFFECT_POS[] = {{30006, {0, 120}}, {30009, {0, 30}}};
constexpr Displaced LZ_LONGDUN_EFFECT[] = {{79600, {60, 120}}, {79178, {6, 0}},  {79586, {0, 15}}, {79587, {0, 15}},
                                           {79588, {0, 15}},   {79589, {0, 15}}, {79590, {0, 15}}, {1402991, {6, 0}}};
Offset offsetOf(std::span<const Displaced> all, i64 id) {
  const auto at = std::ranges::find(all, id, &Displaced::id);
  return at == all.end() ? Offset() : at->by;
}
/// The pictures of a person, from back to front.
std::vector<Layer> layersOf(const RoleShow& role, i64 body) {
  std::vector<Layer> layers;
  const auto add = [&](i64 id, bool flipped = false, Offset at = {}, float scale = 1) {
    if (id <= 0) return;
    const auto need = id == showEffectOf(body) ? Layer::Required : Layer::Optional;
    layers.push_back({.animation = text("effect/%s", id), .x = at.x, .y = at.y, .scale = scale, .flipped = flipped, .need = need});
  };
  const auto effectOf = [](i64 look) { return look > 0 ? showEffectOf(look) : 0; };
  const i64 crown = role.rexueLG;
  const i64 hat = crown > 0 ? crown : role.dl;  // a crown takes the place of the hat
  const i64 shield = hasPictures(showEffectOf(role.dp)) ? showEffectOf(role.dp) : role.dp;
  const i64 face = role.mj;
  const i64 onBack = role.pf;
  const i64 dragonPattern = role.longwenId;
  const i64 banner = role.rexueZQ;
  auto hatAt = offsetOf(LZ_LONGDUN_EFFECT, hat);
  auto shieldAt = offsetOf(LZ_LONGDUN_EFFECT, role.dp);
  if (role.sex == Male) hatAt.y += 8;  // a hat sits a little lower on a man
  if (role.WeaponFlip) shieldAt.x = -shieldAt.x;
  constexpr i64 inscribed = 1401014, inscription = 78805;
  // Wings, body, hat and weapon are given by their looks, all others by their effects.
  add(onBack);
  add(dragonPattern, false, {0, 385});
  add(banner, role.ZhanQiFlip, {0, 140});
  add(effectOf(role.wingId), false, offsetOf(WING_EFFECT_POS, role.wingId));
  add(effectOf(body), role.BodyFlip);
  add(effectOf(hat), false, hatAt);
  add(effectOf(role.weaponId), role.WeaponFlip);
  if (role.weaponId == inscribed) add(inscription, false, {role.WeaponFlip ? 435.f : -435.f, 160});
  add(shield, role.WeaponFlip, shieldAt);
  add(face);
  add(role.rexueMJ);                   // the face of a hot-blood suit
  add(crown, false, {200, 50}, 0.5f);  // besides its look as a hat, a crown has an effect in front of all else
  return layers;
}
Shape shapeOfPerson(const RoleShow& role) {
  Shape shape{.weapon = std::max<i64>(0, role.weaponId), .flipped = role.BodyFlip};
  if (role.wingId > 0) shape.wings = Looks::colourOfWings(role.wingId);
  const bool hasBody = role.bodyId > 0;
  const i64 body = hasBody ? lookOfClothes(role.bodyId, role.sex, role.job) : 0;
  shape.layers = layersOf(role, body);
  if (!hasBody) return shape;
  shape.painted = body;
  Figure figure = Looks::figureOf(body);
  figure.kind = Figure::Person;
  figure.weapon = role.weaponId > 0;
  figure.wings = role.wingId > 0;
  figure.shield = role.dp > 0;
  figure.hat = role.dl > 0 || role.rexueLG > 0;
  shape.standIn = figure;
  return shape;
}
}  // namespace

namespace {
struct LastShow {
  explicit LastShow(Widget&) {}
  i64 look = 0;
};
}  // namespace
/// Plays the entrance of the look once, and then shows the look on and on.
void addShowTimeAct(W node, i64 look, const EffectHow& how) {
  i64& last = node->own<LastShow>().look;
  for (i64 effect : {enterEffectOf(last), showEffectOf(last)}) removeEffect(node, effect);
  last = look;
  if (!look) return;
  EffectHow entrance = how;
  entrance.once = true;
  entrance.callback = [node, look, how] { addMountShow(node, look, how); };
  addEffect(node, enterEffectOf(look), entrance);
}

namespace {
struct avatar {
  i64 id;
  std::string_view photo;
};
}  // namespace
void setAvatar(W picture, i64 id) {
  const auto row = table<avatar>().find(id);
  picture->setPictureName(row ? text("icons/avatar/%s.png", row->photo) : "");
}

void addRoleShowOnView(W node, const RoleShow& role) {
  Widget& mark = node->mark(roleMark, Widget::Kind::Model);
  showShape(mark, fit(mark, role.offx, role.offy, role.scale), shapeOfPerson(role));
}
RoleShow roleShowOf(i64 playerId) {
  const auto look = the<RoleController>().dealTheNeedViewData(playerId);
  if (!look) return {};
  return {.bodyId = bodyOf(*look),
          .weaponId = look->weaponId,
          .wingId = look->wingId,
          .dl = look->douliId,
          .dp = look->longdunId,
          .longwenId = look->longwenId,
          .sex = look->sex,
          .job = look->job};
}
void showRole(W node, i64 playerId, float scale) {
  RoleShow who = roleShowOf(playerId);
  if (!who.bodyId) return node->removeMark(roleMark);
  who.scale = scale;
  addRoleShowOnView(node, who);
}
/// The layer in which a piece is drawn, by the piece's position. Most hot-blood pieces have layers that are named after other things.
static i64 RoleShow::* layerOf(i64 item_type) {
  if (checkTheEquipIsFitByType(item_type, ITEM_SORT_LWZB)) return &RoleShow::longwenId;
  switch (getEquipPosByItemType(item_type)) {
    case POSITION_WEAPON: return &RoleShow::weaponId;
    case POSITION_ARMOR: return &RoleShow::bodyId;
    case 11: return &RoleShow::dp;
    case 12: return &RoleShow::mj;
    case 13: return &RoleShow::rexueLG;
    case 14: return &RoleShow::rexueMJ;
    case 15: return &RoleShow::rexueZQ;
    default: return nullptr;
  }
}
i64 effectOfWorn(i64 item_type, i64 sex) {
  const auto row = getItemData(item_type);
  return row && row->animation ? showEffectOf(lookOfClothes(row->animation, sex)) : 0;
}
void putOn(RoleShow& who, i64 item_type) {
  const auto row = getItemData(item_type);
  const auto layer = row ? layerOf(item_type) : nullptr;
  if (layer) who.*layer = who.job ? wornLook(item_type, who.job) : row->animation;
}
