/*
 * Draws figures and effects as marks on widgets, from pictures where there are any and from simple
 * signs elsewhere. A Model shows a single look and is painted anew when its action or direction
 * changes; a role is a stack of layers that layersOf puts in order. fit sizes the mark's square,
 * and the side it returns goes into the paint callback, so that the drawing matches the mark.
 * drawModel and drawRole can also draw straight onto a brush, without a mark.
 */
#include "qngame/services/Figures.h"

#include "platform/brush.h"
#include "platform/pictures.h"
#include "qngame/services/WorldData.h"

using Skin::Sign;

namespace {
enum class Shape { Person, Beast, Wings, Weapon, Shield, Hat, None };
/// What a look is of, by the range of its number.
Shape shapeOf(i64 look) {
  constexpr i64 wings = 3, weapons = 101, clothes = 102, people = 205, npcs = 50;
  // 1021691 / 10000 is 102, so clothes, drawn as a person. 3112 gives 0 here and 31 hundreds,
  // which matches no range and so is a beast.
  const i64 range = look / 10000;
  if (range == wings) return Shape::Wings;
  if (range == weapons) return Shape::Weapon;
  return range == clothes || range == people || look / 100 == npcs ? Shape::Person : Shape::Beast;
}
Colour clothOf(i64 look) {
  static constexpr Colour cloths[] = {rgb(0xa8795c), rgb(0x6f9a82), rgb(0x7787b5), rgb(0xb5727d),
                                      rgb(0xa89a60), rgb(0x8b76a8), rgb(0x67a0a8)};
  // The same look gets the same colour each time: look 9 takes 9 % 7 = 2, the third cloth.
  return cloths[size_t(look) % std::size(cloths)];
}

/// One layer of a figure: its picture where there is one, else a sign in its place. All layers of a figure share one square.
struct Layer {
  i64 id = 0;
  Shape shape = Shape::None;
  std::string picture{};
  float artX = 0, artY = 0, artScale = 1;  // how the picture stands in the square
  bool flipped = false;
  Actions action = Actions::Stand;
};
void draw(Brush& brush, const Layer& l, float side) {
  // Signs are placed in shares of the side and grow with the square, whereas artX and artY are
  // added to the picture's place as they are.
  const auto part = [side](float x, float y, float w, float h) { return Rect{x * side, y * side, w * side, h * side}; };
  const auto art = pictureSize(l.picture);
  // Centres the picture before it is shifted: 200 wide at scale 0.5 in a square of 160, it starts
  // at (160 - 100) / 2 = 30.
  const Rect drawn{(side - art.width * l.artScale) / 2 + l.artX, (side - art.height * l.artScale) / 2 + l.artY, art.width * l.artScale,
                   art.height * l.artScale};
  if (brush.file(l.picture, drawn, {.flipped = l.flipped})) return;
  constexpr Colour steel = rgb(0xc9ccd2);
  const Colour cloth = clothOf(l.id);
  switch (l.shape) {
    case Shape::Person:
    case Shape::Beast: {
      // A sign has no frames for its actions, so it leans to attack and lies down to die; a
      // flipped one leans the other way.
      const float tilt = l.action == Actions::Die ? 90.f : l.action == Actions::Attack ? 14.f : 0.f;
      brush.sign(Sign::Disc, rgb(0).with(0.35), part(0.24f, 0.88f, 0.52f, 0.1f));
      return brush.sign(l.shape == Shape::Person ? Sign::Figure : Sign::Beast, cloth, part(0.05f, 0.05f, 0.9f, 0.9f),
                        {.rotation = l.flipped ? -tilt : tilt});
    }
    case Shape::Wings:
      brush.sign(Sign::Wing, cloth.mix(Colour{}, 0.3), part(0.5f, 0.08f, 0.48f, 0.48f));
      return brush.sign(Sign::Wing, cloth.mix(Colour{}, 0.3), part(0.02f, 0.08f, 0.48f, 0.48f), {.flipped = true});
    case Shape::Weapon:
      return brush.sign(Sign::Sword, steel, part(l.flipped ? 0.f : 0.5f, 0.1f, 0.5f, 0.5f), {.rotation = l.flipped ? -24.f : 24.f});
    case Shape::Shield: return brush.sign(Sign::Shield, steel.mix(cloth, 0.5), part(l.flipped ? 0.58f : 0.16f, 0.36f, 0.26f, 0.26f));
    case Shape::Hat: return brush.sign(Sign::Crown, Skin::gold, part(0.4f, 0, 0.2f, 0.16f));
    case Shape::None: return;
  }
}
bool isPlace(const Widget& w) { return w.width < 4 || w.height < 4; }
/// Gives a mark a square in the middle of its widget, as large as fits; around a widget that is only a place.
float fit(Widget& mark, float x, float y, float scale) {
  constexpr float usual = 160;
  const Widget& node = *mark.parent;
  // A node 100 wide and 200 high gets a side of 140, so the square juts out by 20 on the left and
  // the right.
  const float side = isPlace(node) ? usual : std::min<float>(node.height, node.width * 1.4f);
  // The mark must not take its size from its content, or the square set next wouldn't hold.
  mark.hugsWidth = mark.hugsHeight = false;
  mark.setSize(side, side);
  mark.setPosition((node.width - side) / 2 + x, (node.height - side) / 2 + y);
  mark.scale = scale;
  return side;
}
void draw(Widget& mark, float side, std::vector<Layer> layers) {
  // The callback runs after this function has returned, so it owns the layers instead of referring
  // to them.
  mark.paint = [layers = std::move(layers), side](Brush& brush) {
    for (auto& layer : layers) draw(brush, layer, side);
  };
  somethingChanged();
}
constexpr std::string_view modelMark = "model", roleMark = "role";
constexpr std::string_view actionNames[] = {"stand", "walk", "attack", "die"};
}  // namespace

void drawModel(Brush& brush, i64 look, float side, const ModelHow& how) {
  const auto frame = getFrame(look);
  if (!look || !frame) return;
  const bool mirrored = how.direction > DIRECTION_UP && how.direction != DIRECTION_NIL;  // only one side is drawn
  // A mirrored direction borrows the picture whose number is DIRECTION_NIL less its own, and the
  // flip turns it round.
  const int drawn = mirrored ? DIRECTION_NIL - how.direction : how.direction;
  draw(brush,
       {.id = look,
        .shape = shapeOf(look),
        .picture = text("model/%s/%s_%s.png", frame->resid, actionNames[size_t(how.action)], drawn),
        .flipped = mirrored,
        .action = how.action},
       side);
}
void Model::show(i64 shown, const ModelHow& wanted) {
  look = shown;
  how = wanted;
  // A look that can't be drawn removes the former figure instead of leaving it there. destroy also
  // sets look to 0, so a later act draws nothing.
  if (!look || !getFrame(look)) return destroy();
  Widget& mark = node.mark(modelMark, Widget::Kind::Model);
  // The callback holds copies of look and how, not the Model itself. A change to the fields alone
  // is therefore not seen; it has to go through show.
  mark.paint = [look = look, how = how, side = fit(mark, how.x, how.y, how.scale)](Brush& brush) { drawModel(brush, look, side, how); };
  somethingChanged();
}
void Model::act(Actions action, Direction direction) {
  if (how.action == action && how.direction == direction) return;
  how.action = action;
  how.direction = direction;
  // Passes a copy, since show assigns to how while its parameter would otherwise refer to that
  // same field.
  if (look) show(look, ModelHow(how));
}
void Model::destroy() {
  look = 0;
  node.removeMark(modelMark);
}

Widget& addEffect(W node, i64 effect, const EffectHow& how) {
  Widget& mark = node->play({.id = effect, .loops = !how.once, .ended = how.callback});
  mark.setOrder(how.z);
  mark.flipped = how.flipx;
  // The remainder differs from the effect only for numbers from showEffectOf(0) up. Those carry a
  // look and are painted as a figure in a square; smaller ones play as they are.
  const i64 look = effect % showEffectOf(0);
  if (look != effect) {
    draw(mark, fit(mark, how.x, how.y, how.scale),
         {{.id = look, .shape = shapeOf(look), .picture = text("effect/%s.png", effect), .flipped = how.flipx}});
  } else if (isPlace(*node)) {
    fit(mark, how.x, how.y, how.scale);
  } else {
    // In a widget with a real size, x and y are the effect's position; around a mere place, fit
    // centres it and adds them.
    mark.setPosition(how.x, how.y);
    mark.scale = how.scale;
  }
  return mark;
}
void removeEffect(W node, i64 effect) {
  // Removing a mark changes the list that the loop walks through, so the loop is left at once and
  // the search begins again, until no mark plays this effect.
  for (auto& mark : node->getMarks())
    if (mark->playing && mark->playing->id == effect) return mark->removeSelf(), removeEffect(node, effect);
}

// people

namespace {
struct Offset {
  i64 id;
  float x, y;
};
constexpr Offset WING_EFFECT_POS[] = {{30006, 0, 120}, {30009, 0, 30}};
constexpr Offset LZ_LONGDUN_EFFECT[] = {{79600, 60, 120}, {79178, 6, 0},  {79586, 0, 15}, {79587, 0, 15},
                                        {79588, 0, 15},   {79589, 0, 15}, {79590, 0, 15}, {1402991, 6, 0}};
// An id that isn't listed stays in the middle, with an offset of 0, 0.
Offset offsetOf(std::span<const Offset> all, i64 id) {
  const auto at = std::ranges::find(all, id, &Offset::id);
  return at == all.end() ? Offset{id, 0, 0} : *at;
}
/// From back to front.
std::vector<Layer> layersOf(const RoleShow& role) {
  std::vector<Layer> layers;
  // With shows, the id is a look: it needs a frame, and its picture has the number from
  // showEffectOf. Otherwise the id is itself the effect's number. Ids of 0 or less add nothing, so
  // the calls below needn't check for missing parts.
  const auto add = [&](i64 id, bool shows, Shape shape, bool flipped, Offset at = {}, float scale = 1) {
    if (id <= 0 || (shows && !getFrame(id))) return;
    const i64 effect = shows ? showEffectOf(id) : id;
    layers.push_back({id, shape, text("effect/%s.png", effect), at.x, at.y, scale, flipped});
  };
  const i64 hat = role.rexueLG > 0 ? role.rexueLG : role.dl;  // the crown is the hat, too
  auto hatAt = offsetOf(LZ_LONGDUN_EFFECT, hat), shieldAt = offsetOf(LZ_LONGDUN_EFFECT, role.dp);
  if (role.sex == 1) hatAt.y += 8;
  // A flipped weapon moves the shield to the other side: an x of 60 becomes -60.
  if (role.WeaponFlip) shieldAt.x = -shieldAt.x;
  constexpr i64 inscribed = 1401014, inscription = 78805;
  const bool letters = role.weaponId == inscribed;
  // The order of these calls is the order of painting, and later layers cover earlier ones: wings
  // lie behind the body, weapon and shield in front of it.
  add(role.pf, false, Shape::None, false);
  // The braces hold id, x and y. add ignores that id, so this layer is moved by 385 in y only.
  add(role.longwenId, false, Shape::None, false, {0, 0, 385});
  add(role.rexueZQ, false, Shape::None, role.ZhanQiFlip, {0, 0, 140});
  add(role.wingId, true, Shape::Wings, false, offsetOf(WING_EFFECT_POS, role.wingId));
  add(role.bodyId, true, Shape::Person, role.BodyFlip);
  add(hat, true, Shape::Hat, false, hatAt);
  add(role.weaponId, true, Shape::Weapon, role.WeaponFlip);
  // Without the inscribed weapon the id is 0, which add skips.
  add(letters ? inscription : 0, false, Shape::None, false, {0, role.WeaponFlip ? 435.f : -435.f, 160});
  add(role.dp, false, Shape::Shield, role.WeaponFlip, shieldAt);
  add(role.mj, false, Shape::None, false);
  add(role.rexueMJ, false, Shape::None, false);
  add(role.rexueLG, false, Shape::None, false, {0, 200, 50}, 0.5f);
  return layers;
}
}  // namespace

void drawRole(Brush& brush, const RoleShow& role, float side, Actions action) {
  for (auto& layer : layersOf(role)) {
    // The action tilts only the sign that stands in for the body; a role's pictures are the same
    // for every action.
    layer.action = action;
    draw(brush, layer, side);
  }
}
void addRoleShowOnView(W node, const RoleShow& role) {
  Widget& mark = node->mark(roleMark, Widget::Kind::Model);
  // The layers are built now and kept by the mark, so a later change to the role shows only after
  // another call.
  draw(mark, fit(mark, role.offx, role.offy, role.scale), layersOf(role));
}
