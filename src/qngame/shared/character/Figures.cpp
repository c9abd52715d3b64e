#include "qngame/shared/character/Figures.h"

#include "base/texts.h"
#include "core/data/config.h"
#include "platform/draw/pictures.h"
#include "platform/widget/brush.h"
#include "qngame/shared/character/Attempts.h"
#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/character/Spells.h"
#include "qngame/shared/common/StandIn.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"

using Skin::Sign;

namespace {
/// A picture in the middle of a figure's square, or moved from there.
struct Layer {
  std::string animation{};  // a picture or a folder of them: Pictures::frameOf
  float x = 0, y = 0, scale = 1;
  bool flipped = false;
};
/// Somebody or something by its pictures, from back to front; by a stand-in while none of them is there.
struct Shape {
  std::vector<Layer> layers{};
  std::variant<std::monostate, Figure, Sign> standIn{};
  double age = 0;
  i64 painted = 0;                 // the look whose painting comes before the stand-in
  Colour wings{255, 255, 255, 0};  // behind the painting
  i64 weapon = 0;                  // the look of what is held before it
  const ModelHow* moving = nullptr;
  i64 look = 0;  // of who moves
};

constexpr i64 finger = 79389, drawnTheWrongWay = 40053;
/// Effects that are a being: god power and the martial souls.
constexpr bool isBeing(i64 effect) {
  return effect == 78972 || (effect >= 79150 && effect <= 79156) || (effect >= 79164 && effect <= 79166);
}
constexpr i64 kindOf(i64 look) { return look / 10000; }
constexpr i64 wings = 3, mounts = 4, lordsWeapon = 100, weapons = 101, clothes = 102, people = 205;
bool isPerson(i64 look) {
  constexpr i64 npcs = 50, lords = 1102;
  return kindOf(look) == clothes || kindOf(look) == people || look / 100 == npcs || look / 1000 == lords;
}
Colour clothOf(i64 number) {
  static constexpr Colour cloths[] = {rgb(0xb0714f), rgb(0x64947b), rgb(0x6b7fb8), rgb(0xb5646f),
                                      rgb(0xa8954f), rgb(0x8a6fb0), rgb(0x5a9aa6)};
  return cloths[size_t(number) % std::size(cloths)];
}
Figure::Kind kindOf(std::string_view name) {
  using enum Figure::Kind;
  static constexpr std::pair<std::string_view, Figure::Kind> words[] = {{"龙", Horned},
                                                                        {"蛇蟒蛟", Snake},
                                                                        {"蛛蝎蟹蚁蜂虫蜈螳", Insect},
                                                                        {"蝠鸟鹰雕鸦凤雀鹤蛾蝶羽", Bird},
                                                                        {"狼牛熊狮虎豹鹿豺犬猪羊象狐马蜥龟鳄猿兽", Beast},
                                                                        {"木石岩傀像甲俑", Golem},
                                                                        {"鬼魂灵魅影尸骨骷妖", Ghost},
                                                                        {"匪盗贼兵卫将帅君客剑刀师尊后", Person}};
  for (auto& [letters, kind] : words)
    for (auto letter : StringToTable(letters))
      if (name.find(letter) != name.npos) return kind;
  return Horned;
}
Colour colourOf(const MonsterTypeData& monster) {
  static constexpr std::pair<std::string_view, Colour> words[] = {
      {"灰石铁", rgb(0x8b8d90)},     {"金黄沙荒", rgb(0xc09a4a)},   {"银白雪霜冰寒", rgb(0xa9c3d4)}, {"赤红血火炎焰", rgb(0xbd5044)},
      {"黑墨幽暗影", rgb(0x5b5669)}, {"青草绿碧毒", rgb(0x5f9a5c)}, {"紫魔妖", rgb(0x8a68b0)},       {"蓝海水", rgb(0x4f86b5)}};
  for (auto& [letters, colour] : words)
    for (auto letter : StringToTable(letters))
      if (monster.name.find(letter) != monster.name.npos) return colour;
  return clothOf(monster.head ? monster.head : monster.look);
}
struct PetTypeData {
  i64 look;
  std::string_view name;
};
struct CarriageData {
  i64 look;
  std::string_view name;
};
/// Monsters look like what they are called; those that share a portrait look alike.
struct Menagerie {
  std::unordered_map<i64, Figure> byHead, byLook;
  std::unordered_map<i64, const MonsterTypeData*> first, firstWithHead;  // of those that look so
  std::unordered_map<i64, std::string_view> others;                      // pets and carts: their names, by look
  Menagerie() {
    for (auto& pet : table<PetTypeData>().all()) others[pet.look] = pet.name;
    for (auto& cart : table<CarriageData>().all()) others[cart.look] = cart.name;
    for (auto& monster : table<MonsterTypeData>().all()) {
      const auto kind = kindOf(monster.name);
      const Figure own{.kind = kind,
                       .cloth = colourOf(monster),
                       .weapon = kind == Figure::Person,
                       .wings = monster.name.find("龙") != monster.name.npos};
      first.try_emplace(monster.look, &monster);
      if (monster.head) firstWithHead.try_emplace(monster.head, &monster);
      byLook.try_emplace(monster.look, monster.head ? byHead.try_emplace(monster.head, own).first->second : own);
    }
  }
};
Figure figureOf(i64 look) {
  if (isPerson(look)) return {.kind = Figure::Person, .cloth = clothOf(look)};
  const auto& monsters = derived<Menagerie>().byLook;
  const auto monster = monsters.find(look);
  return monster == monsters.end() ? Figure{.kind = Figure::Beast, .cloth = clothOf(look)} : monster->second;  // else a mount or a pet
}
/// What the show of a look is of: somebody, or a thing to wear.
std::variant<std::monostate, Figure, Sign> thingOf(i64 look) {
  if (kindOf(look) == wings) return Sign::Wing;
  if (kindOf(look) == weapons || kindOf(look) == lordsWeapon) return Sign::Sword;
  return figureOf(look);
}
/// Who somebody is, and how good the clothes are.
struct Person {
  i64 job = 0, sex = 1, level = 0;
};
std::optional<Person> playerOf(i64 look) {
  if (kindOf(look) == clothes) return Person{.job = look / 1000 % 10, .sex = look % 10, .level = look / 10 % 100};
  if (kindOf(look) == people) return Person{.job = (look - plainBody(0)) / 100, .sex = look % 10};
  return {};
}
/// Others are nobody in particular, but always the same.
Person townsmanOf(i64 look) { return {.job = look % 3 ? Mage : Warrior, .sex = 1 + look % 2, .level = 1 + look * 7 % 60}; }
/// Each ten levels clothes have another colour.
Painting paintingOf(const Person& person) {
  constexpr std::string_view dyes[] = {"", "+jade", "+blue", "+fire", "+gold", "+white", "+dark", "+white", "+fire", "+gold"};
  Painting painting = standIn("person", text("%s%s", JOB_NAME(person.job), person.sex == Female ? "女" : "男"), 0);
  painting.name += dyes[size_t(person.level / 10) % std::size(dyes)];
  return painting;
}
/// What is held has the picture of its item.
struct Arsenal {
  std::unordered_map<i64, std::string_view> icons;  // by look
  Arsenal() {
    for (auto& item : table<ItemTypeData>().all())
      if (kindOf(item.animation) == weapons) icons.try_emplace(item.animation, item.icon);
  }
};
Painting weaponOf(i64 look) {
  const auto& icons = derived<Arsenal>().icons;
  const auto icon = icons.find(look);
  const auto emblem = icon == icons.end() ? std::nullopt : the<Emblems>().find(std::string(icon->second));
  const i64 job = look / 1000 % 10;
  return emblem ? emblem->painting : standIn("item", job == Mage ? "法杖" : job == Taoist ? "道剑" : "战刀", look / 10 % 100);
}
Painting paintingOf(i64 look) {
  if (kindOf(look) == wings) return {};  // they are drawn
  if (const auto player = playerOf(look)) return paintingOf(*player);
  if (isPerson(look)) return standIn("person", "", look);
  if (isBeing(look)) return standIn("being", "", look);
  if (kindOf(look) == mounts) return standIn("mount", "", look % 100 - 1);
  if (kindOf(look) == lordsWeapon) return standIn("item", "城主之剑", 0);
  if (kindOf(look) == weapons) return weaponOf(look);
  const auto& known = derived<Menagerie>();
  if (const auto pet = known.others.find(look); pet != known.others.end()) return standIn("pet", pet->second, look);
  const auto monster = known.first.find(look);
  return monster == known.first.end() ? standIn("beast", std::to_string(look), look) : standIn("monster", monster->second->name, look);
}
struct Gallery {
  std::unordered_map<i64, Painting> byLook;
};
const Painting& knownPainting(i64 look) {
  const auto [at, fresh] = derived<Gallery>().byLook.try_emplace(look);
  if (fresh) at->second = paintingOf(look);
  return at->second;
}
constexpr float small = 110, staged = 200;
/// Whole where there is room, else the head.
bool paint(Brush& brush, i64 look, float side) { return brush.painting({knownPainting(look).name, side < small}, {0, 0, side, side}); }
BodyLook bodyOf(i64 look, const ModelHow& how) {
  BodyLook body{.look = look, .weapon = how.weaponId > 0 ? std::max<i64>(1, how.weaponId / 10 % 100) : 0};
  if (how.wingId > 0) body.wings = clothOf(how.wingId).mix(Skin::gold, 0.3);
  body.mount = how.rideId;
  if (isPerson(look)) {
    const auto [job, sex, level] = playerOf(look).value_or(townsmanOf(look));
    body.job = job, body.sex = sex, body.level = level;
  } else {
    body.being = &knownPainting(look);
    body.colour = figureOf(look).cloth;
  }
  return body;
}
void turn(Figure& figure, const ModelHow& how) {
  const auto ahead = cellBeside({}, how.direction);
  figure.lookX = std::int8_t(ahead.x);
  figure.lookY = std::int8_t(how.direction == DIRECTION_NIL ? 1 : ahead.y);
  constexpr double steps = 5;  // a second
  const bool left = i64(how.age * steps) % 2 == 0;
  constexpr Figure::Pose poses[] = {Figure::Stand, Figure::LeftStep, Figure::Strike, Figure::Dead};
  figure.pose = how.action == Actions::Walk && !left ? Figure::RightStep : poses[size_t(how.action)];
}

void draw(Brush& brush, const Shape& shape, float side) {
  bool drawn = false;
  for (auto& l : shape.layers) {
    const std::string picture = the<Pictures>().frameOf(l.animation, shape.age);
    if (picture.empty()) continue;
    const auto size = pictureSize(picture);
    const float width = size.width * l.scale, height = size.height * l.scale;
    drawn |= brush.file(picture, {(side - width) / 2 + l.x, (side - height) / 2 + l.y, width, height}, {.flipped = l.flipped});
  }
  if (drawn) return;
  if (shape.painted) {
    if (side >= staged) brush.stage({0, 0, side, side});
    if (shape.wings.a > 0 && side >= small) brush.wings(shape.wings, {0, side * 0.08f, side, side * 0.75f});
    if (paint(brush, shape.painted, side)) {
      const Rect hand{side * 0.56f, side * 0.48f, side * 0.44f, side * 0.44f};
      if (shape.weapon && side >= small) brush.painting({knownPainting(shape.weapon).name}, hand);
      return;
    }
  }
  if (shape.moving && drawBody(brush, bodyOf(shape.look, *shape.moving), side, *shape.moving)) return;
  const bool isPainted = shape.moving || (shape.painted && !knownPainting(shape.painted).name.empty());
  if (isPainted && the<Paintings>().areHere() && the<ResourceLoader>().isBusy()) return;  // better nobody than a doll
  if (const auto* figure = std::get_if<Figure>(&shape.standIn)) brush.figure(*figure, {0, 0, side, side});
  const auto* thing = std::get_if<Sign>(&shape.standIn);
  if (thing && *thing == Sign::Wing)
    brush.wings(clothOf(shape.painted).mix(Skin::gold, 0.3), {side * 0.05f, side * 0.05f, side * 0.9f, side * 0.9f});
  else if (thing)
    brush.sign(*thing, Skin::paper, {side * 0.15f, side * 0.15f, side * 0.7f, side * 0.7f});
}

bool isPlace(const Widget& w) { return w.width < 4 || w.height < 4; }
/// Gives a mark a square in the middle of its widget, as large as fits; around a widget that is only a place.
float fit(Widget& mark, float x, float y, float scale) {
  constexpr float usual = 160;
  const Widget& node = *mark.parent;
  const float side = isPlace(node) ? usual : std::min<float>(node.height, node.width * 1.2f);
  mark.hugsWidth = mark.hugsHeight = false;
  mark.setSize(side, side);
  mark.setPosition((node.width - side) / 2 + x, (node.height - side) / 2 + y);
  mark.scale = scale;
  return side;
}
void draw(Widget& mark, float side, Shape shape) {
  mark.paint = [shape = std::move(shape), side, &mark](Brush& brush) mutable {
    if (mark.playing) shape.age = mark.playing->age;
    draw(brush, shape, side);
  };
  somethingChanged();
}
/// A hand that taps what the player should touch.
void point(Widget& mark, float side) {
  mark.paint = [side](Brush& brush) {
    if (!brush.file(the<Pictures>().frameOf(text("effect/%s", finger), 0), {0, 0, side, side}))
      brush.sign(Sign::Finger, rgb(0xffe3b8), {side * 0.45f, side * 0.5f, side, side});
  };
  if (!mark.isActing())
    mark.runAction(Action::repeatForever(Action::sequence({Action::moveBy(0.35, 8, 10).smooth(), Action::moveBy(0.35, -8, -10).smooth()})));
}
constexpr std::string_view modelMark = "model", roleMark = "role";
constexpr std::string_view actionNames[] = {"stand", "walk", "attack", "die"};
}  // namespace

static Shape shapeOf(i64 look, const ModelHow& how) {
  if (!look || !getFrame(look)) return {};
  const bool mirrored = how.direction > DIRECTION_UP && how.direction != DIRECTION_NIL;  // only one side is drawn
  const int drawn = mirrored ? DIRECTION_NIL - how.direction : how.direction;
  Figure figure = figureOf(look);
  figure.weapon |= how.weaponId > 0, figure.wings |= how.wingId > 0;
  turn(figure, how);
  Shape shape{.standIn = figure, .age = how.age};
  for (const i64 part : {how.wingId, look, how.weaponId})
    if (const auto of = part > 0 ? getFrame(part) : nullptr)
      shape.layers.push_back({.animation = text("model/%s/%s_%s", of->resid, actionNames[size_t(how.action)], drawn), .flipped = mirrored});
  return shape;
}
void drawModel(Brush& brush, i64 look, float side, const ModelHow& how) {
  Shape shape = shapeOf(look, how);
  shape.moving = &how;
  shape.look = look;
  draw(brush, shape, side);
}
void Model::show(i64 shown, const ModelHow& wanted) {
  look = shown;
  how = wanted;
  if (!look || !getFrame(look)) return destroy();
  Widget& mark = node.mark(modelMark, Widget::Kind::Model);
  mark.paint = [look = look, how = how, side = fit(mark, how.x, how.y, how.scale)](Brush& brush) {
    Shape shape = shapeOf(look, how);
    shape.painted = look;
    draw(brush, shape, side);
  };
  somethingChanged();
}
void Model::act(Actions action, Direction direction) {
  if (how.action == action && how.direction == direction) return;
  how.action = action;
  how.direction = direction;
  if (look) show(look, ModelHow(how));
}
void Model::destroy() {
  look = 0;
  node.removeMark(modelMark);
}

std::string cryOf(i64 look, i64 turn) { return standIn("cry", knownPainting(look).name, turn).name; }

Widget& addEffect(W node, i64 effect, const EffectHow& how) {
  Widget& mark = node->play({.id = effect, .loops = !how.once, .ended = how.callback});
  mark.setOrder(how.z);
  const i64 look = effect % showEffectOf(0);
  mark.flipped = how.flipx || effect == showEffectOf(drawnTheWrongWay);
  if (look != effect || isBeing(effect)) {
    draw(mark, fit(mark, how.x, how.y, how.scale),
         {.layers = {{.animation = text("effect/%s", effect), .flipped = mark.flipped}}, .standIn = thingOf(look), .painted = look});
  } else if (effect == finger) {
    point(mark, fit(mark, how.x + node->width * 0.25f, how.y + node->height * 0.3f, how.scale * 0.5f));  // beside the words
  } else if (isPlace(*node)) {
    fit(mark, how.x, how.y, how.scale);
  } else {
    mark.setPosition(how.x, how.y);
    mark.scale = how.scale;
  }
  return mark;
}
/// A thing that glows on and on, by the effect's number.
static const Painting& thingThatGlows(i64 effect) {
  struct Known {
    std::unordered_map<i64, Painting> things;
  };
  const auto [at, fresh] = derived<Known>().things.try_emplace(effect);
  if (fresh) at->second = standIn("effect", std::to_string(effect), 0);
  return at->second;
}
bool drawEffect(Brush& brush, const Widget& mark) {
  const i64 effect = mark.playing->id, look = effect % showEffectOf(0);
  const float side = std::min(mark.width, mark.height);
  Brush middle = brush;
  middle.move((mark.width - side) / 2, (mark.height - side) / 2);
  if (look != effect || isBeing(effect)) return draw(middle, {.standIn = thingOf(look), .painted = look}, side), true;
  if (const i64 skill = skillOfEffect(effect)) {
    constexpr float usual = 110;
    const Brush::Place foot{side / 2, side * 0.8f}, before{foot.x + (mark.flipped ? 1.f : -1.f), foot.y};
    const Spell spell{skill, before, foot, side / usual};
    if (mark.playing->loops) return drawFlight(middle, spell, mark.playing->age), true;
    for (const auto part : {SpellSide::Below, SpellSide::Before}) drawSpell(middle, spell, mark.playing->age, part);
    return true;
  }
  if (mark.playing->loops) return middle.painting(thingThatGlows(effect), {0, 0, side, side});
  return drawAttempt(middle, *mark.playing, side);
}
void removeEffect(W node, i64 effect) {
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
Offset offsetOf(std::span<const Offset> all, i64 id) {
  const auto at = std::ranges::find(all, id, &Offset::id);
  return at == all.end() ? Offset{id, 0, 0} : *at;
}
Shape shapeOf(const RoleShow& role) {
  Shape shape;
  const auto add = [&](i64 id, bool flipped = false, Offset at = {}, float scale = 1) {
    if (id > 0) shape.layers.push_back({text("effect/%s", id), at.x, at.y, scale, flipped});
  };
  const auto look = [](i64 id) { return id > 0 && getFrame(id) ? showEffectOf(id) : 0; };
  const i64 hat = role.rexueLG > 0 ? role.rexueLG : role.dl;  // the crown is the hat, too
  auto hatAt = offsetOf(LZ_LONGDUN_EFFECT, hat), shieldAt = offsetOf(LZ_LONGDUN_EFFECT, role.dp);
  if (role.sex == 1) hatAt.y += 8;
  if (role.WeaponFlip) shieldAt.x = -shieldAt.x;
  constexpr i64 inscribed = 1401014, inscription = 78805;
  add(role.pf);
  add(role.longwenId, false, {0, 0, 385});
  add(role.rexueZQ, role.ZhanQiFlip, {0, 0, 140});
  add(look(role.wingId), false, offsetOf(WING_EFFECT_POS, role.wingId));
  add(look(role.bodyId), role.BodyFlip);
  add(look(hat), false, hatAt);
  add(look(role.weaponId), role.WeaponFlip);
  if (role.weaponId == inscribed) add(inscription, false, {0, role.WeaponFlip ? 435.f : -435.f, 160});
  add(role.dp, role.WeaponFlip, shieldAt);
  add(role.mj);
  add(role.rexueMJ);
  add(role.rexueLG, false, {0, 200, 50}, 0.5f);
  Figure figure = figureOf(role.bodyId);
  figure.kind = Figure::Person;
  figure.weapon = role.weaponId > 0, figure.wings = role.wingId > 0, figure.shield = role.dp > 0, figure.hat = hat > 0;
  if (role.bodyId > 0) shape.standIn = figure, shape.painted = wornBy(role.bodyId, role.sex, role.job);
  if (role.wingId > 0) shape.wings = clothOf(role.wingId).mix(Skin::gold, 0.3);
  shape.weapon = std::max<i64>(0, role.weaponId);
  return shape;
}
}  // namespace

namespace {
struct LastShow {
  explicit LastShow(Widget&) {}
  i64 look = 0;
};
}  // namespace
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
  draw(mark, fit(mark, role.offx, role.offy, role.scale), shapeOf(role));
}
void showRole(W node, i64 playerId, float scale) {
  const auto look = the<RoleController>().dealTheNeedViewData(playerId);
  if (!look) return node->removeMark(roleMark);
  addRoleShowOnView(node, {.bodyId = look->bodyId ? look->bodyId : plainBody(look->job * 10 + look->sex),
                           .weaponId = look->weaponId,
                           .wingId = look->wingId,
                           .dl = look->douliId,
                           .dp = look->longdunId,
                           .longwenId = look->longwenId,
                           .sex = look->sex,
                           .scale = scale});
}

std::optional<Emblem> portraitOf(const std::string& picture) {
  int series = 0, number = 0;
  const auto head = [](Painting whole) {
    whole.head = true;
    return whole;
  };
  if (std::sscanf(picture.c_str(), "main_head_%d.png", &number) == 1)
    return Emblem{.face = Figure{}, .painting = head(paintingOf(Person{.job = number / 10, .sex = number % 10}))};
  const auto& heads = derived<Menagerie>().byHead;
  const auto headOf = [&](const auto& being) { return head(paintingOf(being.look)); };
  for (const char* form : {"pet_icon_%d.png", "pet_%d.png"})
    if (std::sscanf(picture.c_str(), form, &number) == 1)
      if (const auto pet = table<PetTypeData>().find(number)) return Emblem{.face = figureOf(pet->look), .painting = headOf(*pet)};
  for (const char* form : {"ui/boss_icon/%d_%d_head.png", "ui/bossHead/%d_%d_head.png"})
    if (std::sscanf(picture.c_str(), form, &series, &number) == 2)
      if (const auto monster = heads.find(series * 100 + number); monster != heads.end())
        return Emblem{.face = monster->second, .painting = headOf(*derived<Menagerie>().firstWithHead.at(series * 100 + number))};
  if (std::sscanf(picture.c_str(), "ui/boss_name/boss_head_%d.png", &number) != 1) return {};
  const auto monster = table<MonsterTypeData>().find(number);
  return monster ? std::optional(Emblem{.face = figureOf(monster->look), .painting = headOf(*monster)}) : std::nullopt;
}
