#include "qngame/shared/character/Bodies.h"

#include <cmath>

#include "core/data/config.h"
#include "platform/art/steed.h"
#include "platform/draw/stride.h"
#include "platform/widget/brush.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/shared/common/StandIn.h"

namespace {
constexpr float usualScale = 1.45f;
constexpr std::string_view cart = "powers/minecart";
constexpr Colour carts[] = {rgb(0xc98a52), rgb(0xdfe6ee), rgb(0xffc94a)};  // by look: bronze, silver, gold
constexpr std::string_view giant = "enemies/minotaur";  // larger in its sheet than all others, and in a colour of its own

/// Suits come every second level, from bronze to steel and beyond.
size_t suitOf(i64 level) { return size_t(std::max<i64>(0, (level - 1) / 2)); }
/// Cloth, chain and at last plate for fighters, robes for all others, each suit in a colour of its own. Heads keep theirs: hoods and
/// helmets are painted with the face in them.
Sprite dressed(const BodyLook& b, bool hat, bool shield, Colour tint) {
  const std::string who = b.sex == Female ? "avatar/female/" : "avatar/male/";
  const auto tier = std::min<size_t>(3, suitOf(b.level)), arms = size_t(std::min<i64>(3, b.weapon / 8));
  const auto cloth = [&](std::string_view part) { return Sprite::Layer{text("%s%s", who, part), tint}; };
  const auto bare = [&](std::string_view part) { return Sprite::Layer{part.empty() ? "" : text("%s%s", who, part)}; };
  constexpr std::string_view blades[] = {"shortsword", "longsword", "greatsword", "zweihander"},
                             staffs[] = {"wand", "rod", "staff", "greatstaff"};
  const auto weapon = !b.weapon         ? std::string_view()
                      : b.job == Mage   ? staffs[arms]
                      : b.job == Taoist ? blades[std::min<size_t>(arms, 1)]
                                        : blades[arms];
  const std::string_view hair = b.sex == Female ? "head_long" : "head_short";
  if (b.job == Mage || b.job == Taoist) {
    constexpr std::string_view robes[] = {"", "_alt2", "_alt1"};
    const auto robe = robes[(tier + (b.job == Taoist ? 2 : 0)) % std::size(robes)];
    if (robe.empty() && !tint.a) tint = rgb(0x6f8fd8).with(0.85);  // undyed it looks like bare skin
    const auto part = [&](std::string_view name) { return cloth(text("mage_%s%s", name, robe)); };
    const std::string hood = hat && !robe.empty() ? text("mage_hood%s", robe) : std::string(hair);  // the plain one looks like skin, too
    return {{bare(weapon), part("boots"), part("skirt"), part("sleeves"), part("vest"), bare(hood), bare(shield ? "buckler" : "")}, true};
  }
  constexpr std::array<std::string_view, 5> suits[] = {{"cloth_sandals", "cloth_pants", "cloth_gloves", "cloth_shirt", "leather_hood"},
                                                       {"leather_boots", "chain_greaves", "chain_gloves", "chain_cuirass", "leather_hood"},
                                                       {"chain_boots", "chain_greaves", "chain_gloves", "chain_cuirass", "chain_coif"},
                                                       {"plate_boots", "plate_greaves", "plate_gauntlets", "plate_cuirass", "plate_helm"}};
  const auto& [boots, legs, gloves, chest, helmet] = suits[tier];
  return {{bare(weapon), cloth(boots), cloth(legs), cloth(gloves), cloth(chest), bare(hat ? helmet : hair), bare(shield ? "shield" : "")},
          true};
}
/// Of clothes, as the suits are called: bronze, iron, steel, dark iron, frost, flames, shadow, thunder, and so on. None is that of skin.
Colour tintOf(i64 level) {
  constexpr Colour own{255, 255, 255, 0};
  constexpr size_t first = 4;  // from here on they come again
  static constexpr Colour tints[] = {own,           rgb(0xd9964e), own,           own,           rgb(0x7f8798),
                                     rgb(0x9fd0ff), rgb(0xd83a28), rgb(0xa583d8), rgb(0x6f96ff), rgb(0xffcc1e),
                                     rgb(0x7fe0c0), rgb(0x8f8a72), rgb(0xff9ad0)};
  const size_t n = suitOf(level);
  return tints[n < first ? n : first + (n - first) % (std::size(tints) - first)].with(0.7);
}
/// From head to foot, as stone and ghosts are.
Sprite dyed(Sprite whole, Colour tint) {
  for (auto& layer : whole.layers) layer.tint = tint;
  return whole;
}
Sprite spriteOf(const BodyLook& b, std::string_view kind) {
  if (!b.being && kind.empty()) return dressed(b, suitOf(b.level) > 2 && (b.job == Warrior || b.level > 30), false, tintOf(b.level));
  if (!b.being) return {{{std::string(kind)}}};
  BodyLook own = b;
  own.level = b.look * 13 % 60, own.weapon = 10 + b.look * 7 % 50;
  if (kind == "people/witch" || kind == "people/wizard") {
    own.job = Mage, own.sex = kind == "people/witch" ? Female : Male;
    return dressed(own, false, false, b.colour.with(0.6));
  }
  if (kind == "people/ghost") {
    own.job = Mage, own.level = 5, own.weapon = 0;
    return dyed(dressed(own, true, false, {}), b.colour.mix(rgb(0x9fd8ff), 0.5).with(0.8));
  }
  if (kind == "people/statue") {
    own.level = 50;
    return dyed(dressed(own, true, true, {}), b.colour);
  }
  if (kind == "people/fighter") {
    own.job = Warrior;
    return dressed(own, true, b.look % 3 == 0, b.colour.with(0.6));
  }
  if (kind == cart) return {{{std::string(kind), carts[size_t(b.look) % std::size(carts)].with(0.75)}}};
  return {{{std::string(kind), b.colour.with(kind == giant ? 0 : 0.35)}}};
}

/// The sprite of a being, or of who stands in a town, by its look; none: beings are painted here, too, and people wear something.
struct Kinds {
  std::unordered_map<i64, std::string> byLook;
  const std::string& of(const BodyLook& b) {
    const auto [at, fresh] = byLook.try_emplace(b.look);
    if (fresh) at->second = (b.being ? standIn("body", b.being->name, b.look) : standIn("npc", text("npc%s", b.look), 0)).name;
    return at->second;
  }
};

/// As windows paint them, in the order of their looks.
constexpr Steed steeds[] = {
    {.coat = rgb(0xa88458), .mane = rgb(0x4a3a44)},
    {.coat = rgb(0x6b474c), .mane = rgb(0xb05a2c)},
    {.coat = rgb(0x76735c), .mane = rgb(0x5a4632), .build = Build::Boar, .legs = 0.66f, .girth = 1.2f},
    {.coat = rgb(0x8a8890), .mane = rgb(0x5c5a66), .build = Build::Wolf, .legs = 0.85f, .girth = 0.95f},
    {.coat = rgb(0xa07a42), .mane = rgb(0xc9a862), .build = Build::Bear, .legs = 0.68f, .girth = 1.35f},
    {.coat = rgb(0x51466e), .mane = rgb(0x4a36a8)},
    {.coat = rgb(0xc3bedd), .mane = rgb(0xe4e0f4), .face = rgb(0x8a6a58), .build = Build::Yak, .legs = 0.68f, .girth = 1.3f},
    {.coat = rgb(0x9a7a44), .mane = rgb(0x7a5c38), .face = rgb(0xe6e2d4), .build = Build::Gryphon, .legs = 0.85f},
    {.coat = rgb(0x7f9460), .mane = rgb(0x2fae98), .build = Build::SeaHorse},
    {.coat = rgb(0x55704e), .mane = rgb(0xcfc88a), .build = Build::Serpent, .legs = 0.45f, .girth = 1.1f},
    {.coat = rgb(0xa33a34), .mane = rgb(0x7c2626), .build = Build::Dragon, .legs = 0.8f, .girth = 1.1f},
};
/// That nobody rides, by what their pictures stand for. The first is what a taoist calls.
struct Wild {
  std::string_view kind;
  Steed steed;
};
constexpr Wild wild[] = {
    {"beasts/spirit",
     {.coat = rgb(0xd8def2), .mane = rgb(0x86a4ee), .build = Build::Wolf, .legs = 0.85f, .girth = 0.95f, .saddled = false}},
    {"beasts/grey-wolf",
     {.coat = rgb(0xc4c6cc), .mane = rgb(0x7d808c), .build = Build::Wolf, .legs = 0.85f, .girth = 0.95f, .saddled = false}},
    {"beasts/dark-wolf",
     {.coat = rgb(0x86798c), .mane = rgb(0x4f4858), .build = Build::Wolf, .legs = 0.85f, .girth = 0.95f, .saddled = false}},
    {"beasts/red-wolf",
     {.coat = rgb(0xd07a48), .mane = rgb(0x8a432e), .build = Build::Wolf, .legs = 0.85f, .girth = 0.95f, .saddled = false}},
    {"beasts/bear", {.coat = rgb(0xb07c46), .mane = rgb(0x7a5432), .build = Build::Bear, .legs = 0.68f, .girth = 1.35f, .saddled = false}},
    {"beasts/horse", {.coat = rgb(0xa88458), .mane = rgb(0x4a3a44), .saddled = false}},
    {"beasts/nightmare", {.coat = rgb(0x51466e), .mane = rgb(0x4a36a8), .saddled = false}},
    {"beasts/boar", {.coat = rgb(0x9c8064), .mane = rgb(0x5c4636), .build = Build::Boar, .legs = 0.66f, .girth = 1.2f, .saddled = false}},
};
const Steed& steedOf(i64 look) { return steeds[size_t(look % 100 + std::ssize(steeds) - 1) % std::size(steeds)]; }

/// What is longer than high rolls on its back; the others lie on their side, along the ground: that is seen aslant, and shows less of a
/// length than what stands. `share`: how far it has fallen.
bool drawFallen(Brush& brush, const Painting& painting, Rect at, bool flipped, bool toLeft, float share) {
  constexpr std::string_view longOnes[] = {"lion",      "tiger", "/ram", "rhino",  "badger",  "rat",
                                           "crocodile", "frog",  "_ant", "hornet", "icemonax"};
  const bool rolls = std::ranges::any_of(longOnes, [&](auto name) { return painting.name.find(name) != std::string::npos; });
  const float turned = (rolls ? 172.f : 84.f) * (toLeft ? share : -share), length = rolls ? at.width : at.width * (1 - 0.35f * share);
  const float sinks = rolls ? 0.46f : 0.36f;  // of its height
  const int pixels = int(brush.toScreen(at).width);
  const auto draw = [&] { return the<Paintings>().drawing(painting, pixels, pixels); };
  const Rect flat{at.x + (at.width - length) / 2, at.y + sinks * at.height * share, length, at.height};
  return (the<Paintings>().isHere(painting) && brush.later(text("fallen %s %s", painting.name, pixels), flat, ResourceLoader::PRIORITY_UI,
                                                           draw, {.rotation = turned, .flipped = flipped})) ||
         brush.painting(painting, at, flipped, turned);
}
/// Beasts are paintings: they turn, swing their legs as they leap along, pounce when they strike and fall on their side.
bool drawBeast(Brush& brush, const Painting& painting, float side, const ModelHow& how, bool toLeft) {
  constexpr std::string_view leftward[] = {"wolf-great", "wolf-red", "boar", "horse", "bear",  "rat", "serpent", "bull",   "rhino",
                                           "crow",       "vulture",  "owl",  "lion",  "tiger", "fox", "hornet",  "badger", "gorilla"};
  const bool looksLeft = std::ranges::any_of(leftward, [&](auto name) { return painting.name.find(name) != std::string::npos; });
  const float hop = how.action == Actions::Walk ? 4 * std::abs(std::sin(float(how.age) * 9)) : 0;
  constexpr std::string_view little[] = {"snake", "rat", "spider", "frog", "scorpion", "crow", "hornet", "mantis", "owl"};
  const bool isSmall = std::ranges::any_of(little, [&](auto name) { return painting.name.find(name) != std::string::npos; });
  const float size = side * (isSmall ? 0.64f : 0.9f), shade = size * 0.8f;
  const float leap = std::min(0.3f * size, 22.f);  // within the ring of who is large
  const float pounce = how.action == Actions::Attack ? leap * std::max(0.f, std::sin(float(how.age) * 7)) : 0;
  const MapCell ahead = cellBeside({}, how.direction);
  const float x = side / 2 + std::round(float(ahead.x) * pounce), ground = side * footLine + std::round(float(ahead.y) * pounce);
  brush.sign(Skin::Sign::Disc, Skin::ink.with(0.4), {x - shade / 2, ground - shade * 0.16f, shade, shade * 0.24f});
  constexpr double falling = 0.35;  // seconds
  const float fallen = how.action == Actions::Die ? float(std::min(1.0, how.age / falling)) : 0;
  const float sole = size * 0.07f;  // the nearer feet stand before the middle of its shadow
  const Rect at{x - size / 2, ground + sole - size - std::round(hop), size, size};
  const bool flipped = !painting.name.starts_with("drawn/") && toLeft != looksLeft;  // a flag reads the same from both sides
  constexpr double steps = 14;                                                       // a second
  if (how.action == Actions::Walk) return brush.striding(painting, at, flipped, int(how.age * steps) % strideSteps);
  return fallen > 0 ? drawFallen(brush, painting, at, flipped, toLeft, fallen * fallen) : brush.painting(painting, at, flipped);
}
}  // namespace

constexpr float larger = 1.62f;  // than the square of its rider
/// Where a beast stands below its rider, or by itself.
static Rect steedPlace(float side, float size) {
  constexpr float ground = 0.86f;
  return {(side - size) / 2, side * footLine - size * ground, size, size};
}
static int steedStep(const ModelHow& how) {
  constexpr double steps = 14;  // a second
  return how.action == Actions::Walk ? int(how.age * steps) % steedSteps : steedSteps;
}
/// He sits on his mount, which hides his legs, and has legs of its own to show.
static bool drawRider(Brush& brush, const BodyLook& b, float side, const ModelHow& how, int turn) {
  constexpr float belly = 0.56f, hips = 0.32f;
  constexpr int upRight = 7;
  const Steed& steed = steedOf(b.mount);
  const float size = side * larger;
  const auto draw = [&](bool near) {
    const SteedPose pose{turn, steedStep(how), near};
    brush.made(text("steed %s %s %s %s %s", &steed - steeds, turn, pose.step, near, int(size)), steedPlace(side, size),
               [&] { return drawSteed(steed, pose, int(size)); });
  };
  draw(false);
  BodyLook rider = b;
  rider.mount = 0;
  ModelHow sits = how;
  sits.standsOut = false;  // the rim would be a line across the beast
  if (how.action == Actions::Walk) sits.action = Actions::Stand;
  if (turn == upRight && sits.action == Actions::Stand) rider.weapon = 0;  // it would hang behind the neck, and only its tip show
  Brush above = brush;
  above.clipTo({-side, -side, 3 * side, (1 + belly) * side});
  above.move(0, hips * side - seatOf(steed) * size);
  const bool drawn = drawBody(above, rider, side, sits);
  draw(true);
  return drawn;
}
/// It leaps at its enemies, and lies on its side where it falls; a spirit dissolves.
static void drawWild(Brush& brush, const Wild& beast, float side, const ModelHow& how, int turn) {
  constexpr double falling = 0.3, dissolving = 0.8;  // seconds
  constexpr int stages = 3;
  const bool dies = how.action == Actions::Die;
  const float leap = how.action == Actions::Attack ? 0.25f * side * std::max(0.f, std::sin(float(how.age) * 7)) : 0;
  const MapCell ahead = cellBeside({}, how.direction);
  Brush body = brush.faded(dies && &beast == wild ? std::max(0., 1 - how.age / dissolving) : 1);
  body.move(std::round(float(ahead.x) * leap), std::round(float(ahead.y) * leap));
  const float fallen = dies ? float(int(std::min(1., how.age / falling) * stages)) / stages : 0;
  constexpr int alike = 24;  // pixels of the screen: those of a herd share their pictures
  const float scale = brush.toScreen({0, 0, 1, 1}).width;
  const int size = int(side * larger * scale + alike / 2) / alike * alike;
  const auto draw = [&](SteedPose pose) {
    return body.later(text("%s %s %s %s %s", beast.kind, int(10 * pose.fallen), turn, pose.step, size),
                      steedPlace(side, float(size) / scale), ResourceLoader::PRIORITY_ROLE,
                      [&] { return [=, &beast] { return drawSteed(beast.steed, pose, size); }; });
  };
  if (!draw({turn, steedStep(how), false, fallen})) draw({turn});  // until a pose is drawn, it stands
}
bool drawBody(Brush& brush, const BodyLook& b, float side, const ModelHow& how) {
  if (!the<Paintings>().areHere()) return false;
  const int direction = how.direction == DIRECTION_NIL ? 6 : (int(how.direction) + 6) % 8;  // as the sheets count them
  const std::string_view kind = derived<Kinds>().of(b);
  const int turn = (direction + 4) % 8;
  const bool toLeft = direction < 2 || direction == 7;
  if (b.being && kind.empty()) return drawBeast(brush, *b.being, side, how, toLeft);
  if (b.mount && how.action != Actions::Die) return drawRider(brush, b, side, how, turn);
  if (const auto beast = std::ranges::find(wild, kind, &Wild::kind); beast != std::end(wild))
    return drawWild(brush, *beast, side, how, turn), true;
  constexpr Sprites::Act acts[] = {Sprites::Stand, Sprites::Walk, Sprites::Strike, Sprites::Die};
  const bool winged = b.wings.a > 0 && how.action != Actions::Die, turnedAway = cellBeside({}, how.direction).y < 0;
  const auto spread = [&] { brush.wings(b.wings, {0, 0, side, side * 0.9f}); };
  if (winged && !turnedAway) spread();
  Sprite sprite = spriteOf(b, kind);
  if (how.standsOut) sprite.rim = rgb(0xffe2a8).with(0.8);
  Brush seen = brush.faded(kind == "people/ghost" ? 0.7 : 1);
  const float scale = (kind == giant ? 0.85f : kind == cart ? 1.6f : 1) * usualScale * side / personSide;
  const bool drawn = seen.sprite(sprite, acts[size_t(how.action)], how.age, direction, {side / 2, side * footLine}, scale);
  if (winged && turnedAway) spread();  // they cover the back
  return drawn;
}
