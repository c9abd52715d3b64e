#include "qngame/shared/character/Bodies.h"

#include <cmath>

#include "core/data/config.h"
#include "platform/art/beastlook.h"
#include "platform/widget/brush.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/shared/common/StandIn.h"

namespace {
constexpr float usualScale = 1.45f;
constexpr std::string_view cart = "powers/minecart";
constexpr Colour carts[] = {rgb(0xc98a52), rgb(0xdfe6ee), rgb(0xffc94a)};  // colours by the cart's look: bronze, silver, gold
constexpr std::string_view giant = "enemies/minotaur";                     // larger than all others in its sheet, and without clothes
constexpr std::string_view orc = "enemies/goblin_elite";                   // drawn larger, since windows show a grown one

/// Suits come every second level, from bronze to steel and beyond.
size_t suitOf(i64 level) { return size_t(std::max<i64>(0, (level - 1) / 2)); }
std::string_view weaponOf(const BodyLook& b) {
  constexpr std::string_view blades[] = {"shortsword", "longsword", "greatsword", "zweihander"};
  constexpr std::string_view staffs[] = {"wand", "rod", "staff", "greatstaff"};
  if (!b.weapon) return "";
  constexpr i64 levelsPerGrade = 8;
  const auto grade = size_t(std::min<i64>(3, b.weapon / levelsPerGrade));
  if (b.job == Mage) return staffs[grade];
  return b.job == Taoist ? blades[std::min<size_t>(grade, 1)] : blades[grade];  // taoists carry only the two smaller ones
}
struct Extras {
  bool hat = false, shield = false;
};
constexpr Colour undyed{255, 255, 255, 0};
/// A part of a person's figure, such as "head_long"; "" is no part.
Sprite::Layer partOf(const BodyLook& b, std::string_view part, Colour tint = undyed) {
  if (part.empty()) return {};
  return {text("avatar/%s/%s", b.sex == Female ? "female" : "male", part), tint};
}
std::string_view hairOf(const BodyLook& b) { return b.sex == Female ? "head_long" : "head_short"; }
size_t tierOf(const BodyLook& b) { return std::min<size_t>(3, suitOf(b.level)); }

/// A mage or a taoist.
Sprite robed(const BodyLook& b, const Extras& extras, Colour tint) {
  // The robe of each tier. Mages and taoists of the same tier never wear the same one.
  constexpr std::string_view plain = "";
  constexpr std::array<std::string_view, 4> ofMages{"_alt2", "_alt1", plain, "_alt2"};
  constexpr std::array<std::string_view, 4> ofTaoists{"_alt1", plain, "_alt2", "_alt1"};
  const auto robe = (b.job == Mage ? ofMages : ofTaoists)[tierOf(b)];
  const bool isUndyed = robe == plain && !tint.a;
  if (isUndyed) tint = rgb(0x6f8fd8).with(0.85);  // it would look like bare skin
  const auto cloth = [&](std::string_view part) { return partOf(b, text("mage_%s%s", part, robe), tint); };
  const bool hasHood = extras.hat && robe != plain;  // the plain hood looks like skin, too
  const auto head = hasHood ? partOf(b, text("mage_hood%s", robe)) : partOf(b, hairOf(b));
  const auto weapon = partOf(b, weaponOf(b));
  const auto shield = partOf(b, extras.shield ? "buckler" : "");
  return {.layers = {weapon, cloth("boots"), cloth("skirt"), cloth("sleeves"), cloth("vest"), head, shield}, .person = true};
}
/// A warrior. They wear cloth, then chain and at last plate.
Sprite armoured(const BodyLook& b, const Extras& extras, Colour tint) {
  struct Suit {
    std::string_view boots, legs, gloves, chest, helmet;
  };
  constexpr Suit suits[] = {{"cloth_sandals", "cloth_pants", "cloth_gloves", "cloth_shirt", "leather_hood"},
                            {"leather_boots", "chain_greaves", "chain_gloves", "chain_cuirass", "leather_hood"},
                            {"chain_boots", "chain_greaves", "chain_gloves", "chain_cuirass", "chain_coif"},
                            {"plate_boots", "plate_greaves", "plate_gauntlets", "plate_cuirass", "plate_helm"}};
  const Suit& suit = suits[tierOf(b)];
  const auto cloth = [&](std::string_view part) { return partOf(b, part, tint); };
  const auto head = partOf(b, extras.hat ? suit.helmet : hairOf(b));
  const auto weapon = partOf(b, weaponOf(b));
  const auto shield = partOf(b, extras.shield ? "shield" : "");
  return {.layers = {weapon, cloth(suit.boots), cloth(suit.legs), cloth(suit.gloves), cloth(suit.chest), head, shield}, .person = true};
}
/// `tint` is the colour of the clothes. Hoods and helmets keep their own colour, since they are painted with the face in them.
Sprite dressed(const BodyLook& b, const Extras& extras, Colour tint) {
  return b.job == Mage || b.job == Taoist ? robed(b, extras, tint) : armoured(b, extras, tint);
}
/// The colour of a suit, as its name says: bronze, iron, steel, dark iron, frost, flames, shadow, thunder, and so on. None looks like skin.
struct Dye {
  Colour tint;
  std::string_view name;  // the nearest colour that paintings have
};
const Dye& dyeFor(i64 level) {
  constexpr size_t first = 4;  // suits beyond the last colour begin again with the colour at this place
  static constexpr Dye dyes[] = {{undyed, ""},
                                 {rgb(0xd9964e), "+fire"},
                                 {undyed, ""},
                                 {undyed, ""},
                                 {rgb(0x7f8798), "+grey"},
                                 {rgb(0x9fd0ff), "+white"},
                                 {rgb(0xd83a28), "+fire"},
                                 {rgb(0xa583d8), "+dark"},
                                 {rgb(0x6f96ff), "+blue"},
                                 {rgb(0xffcc1e), "+gold"},
                                 {rgb(0x7fe0c0), "+jade"},
                                 {rgb(0x8f8a72), "+grey"},
                                 {rgb(0xb45cd0), "+dark"}};
  const size_t n = suitOf(level);
  return dyes[n < first ? n : first + (n - first) % (std::size(dyes) - first)];
}
/// Gives a figure one colour from head to foot, as statues and ghosts have it.
Sprite dyed(Sprite whole, Colour tint) {
  for (auto& layer : whole.layers) layer.tint = tint;
  return whole;
}
Sprite fromSheet(std::string_view sheet, Colour tint = undyed) { return {.layers = {{std::string(sheet), tint}}}; }
/// How a monster or another being is drawn. kind: its sprite sheet, or what sort of person it is.
Sprite spriteOfBeing(const BodyLook& b, std::string_view kind) {
  if (kind == cart) return fromSheet(kind, carts[size_t(b.look) % std::size(carts)].with(0.75));
  if (kind == giant) return {.layers = {{std::string(kind)}}, .pelt = b.colour.mix(rgb(0xa07450), 0.7)};
  if (kind == "enemies/wyvern") return fromSheet(kind, rgb(0x34a86c).with(0.65));  // windows paint the wyvern as made of jade
  BodyLook person = b;  // clothes and weapon follow from the look, so that the same being always looks alike
  person.level = b.look * 13 % 60;
  person.weapon = 10 + b.look * 7 % 50;
  if (kind == "people/fighter") {
    person.job = Warrior;
    return dressed(person, {.hat = true, .shield = b.look % 3 == 0}, b.colour.with(0.6));
  }
  if (kind == "people/statue") {
    person.level = 50;
    return dyed(dressed(person, {.hat = true, .shield = true}, {}), b.colour.mix(rgb(0x94846c), 0.65));
  }
  if (kind == "people/ghost") {
    person.job = Mage;
    person.level = 3;
    person.weapon = 0;
    return dyed(dressed(person, {.hat = true}, {}), b.colour.mix(rgb(0x9fd8ff), 0.5).with(0.8));
  }
  const bool isWitch = kind == "people/witch";
  const bool isWizard = kind == "people/wizard";
  if (isWitch || isWizard) {
    person.job = Mage;
    person.sex = isWitch ? Female : Male;
    person.level = 1 + 2 * (b.look % 2);  // levels whose robes have a hem
    Sprite sprite = dressed(person, {}, b.colour.with(0.6));
    if (isWitch) sprite.crown = b.colour.mix(rgb(0x9c1408), 0.75);
    return sprite;
  }
  return fromSheet(kind, b.colour.with(0.35));
}
/// How somebody is drawn on the map. kind: the sprite sheet of a being or an NPC; "" for people who are drawn by their clothes.
Sprite spriteOf(const BodyLook& b, std::string_view kind) {
  if (b.isBeing()) return spriteOfBeing(b, kind);
  const bool isNpc = !kind.empty();
  if (isNpc) return fromSheet(kind);
  constexpr i64 firstWithHelmet = 7, firstWithHood = 31;  // levels of clothes; warriors wear helmets, mages and taoists hoods
  const bool hasHat = b.level >= (b.job == Warrior ? firstWithHelmet : firstWithHood);
  return dressed(b, {.hat = hasHat}, dyeFor(b.level).tint.with(0.7));
}

/// The sprite sheet for a being or an NPC, by its look. A being without a sheet is drawn by its painting, a person by their clothes.
struct Kinds {
  std::unordered_map<i64, std::string> byLook;
  const std::string& of(const BodyLook& b) {
    const auto [at, isNew] = byLook.try_emplace(b.look);
    if (isNew) at->second = (b.isBeing() ? standIn("body", b.painting->name, b.look) : standIn("npc", text("npc%s", b.look), 0)).name;
    return at->second;
  }
};

/// Mounts as windows show them, in the order of their looks.
constexpr BeastLook steeds[] = {
    {.coat = rgb(0xa88458), .mane = rgb(0x4a3a44)},
    {.coat = rgb(0x6b474c), .mane = rgb(0xb05a2c)},
    {.coat = rgb(0x76735c), .mane = rgb(0x5a4632), .build = BeastKind::Boar, .legs = 0.66f, .girth = 1.2f},
    {.coat = rgb(0x8a8890), .mane = rgb(0x5c5a66), .build = BeastKind::Wolf, .legs = 0.85f, .girth = 0.95f},
    {.coat = rgb(0xa07a42), .mane = rgb(0xc9a862), .build = BeastKind::Bear, .legs = 0.68f, .girth = 1.35f},
    {.coat = rgb(0x51466e), .mane = rgb(0x4a36a8)},
    {.coat = rgb(0xc3bedd), .mane = rgb(0xe4e0f4), .face = rgb(0x8a6a58), .build = BeastKind::Yak, .legs = 0.68f, .girth = 1.3f},
    {.coat = rgb(0x9a7a44), .mane = rgb(0x7a5c38), .face = rgb(0xe6e2d4), .build = BeastKind::Gryphon, .legs = 0.85f},
    {.coat = rgb(0x7f9460), .mane = rgb(0x2fae98), .build = BeastKind::SeaHorse},
    {.coat = rgb(0x55704e), .mane = rgb(0xcfc88a), .build = BeastKind::Serpent, .legs = 0.45f, .girth = 1.1f},
    {.coat = rgb(0xa33a34), .mane = rgb(0x7c2626), .build = BeastKind::Dragon, .legs = 0.8f, .girth = 1.1f},
    {.coat = rgb(0x3f9a70), .mane = rgb(0x246a50), .build = BeastKind::Dragon, .legs = 0.8f, .girth = 1.1f},
    {.coat = rgb(0x3f6cc0), .mane = rgb(0x284a90), .build = BeastKind::Dragon, .legs = 0.8f, .girth = 1.1f},
    {.coat = rgb(0x4a4458), .mane = rgb(0x302a40), .build = BeastKind::Dragon, .legs = 0.8f, .girth = 1.1f},
    {.coat = rgb(0xe0ac34), .mane = rgb(0xb07820), .build = BeastKind::Dragon, .legs = 0.8f, .girth = 1.1f},
    {.coat = rgb(0xe6e8ee), .mane = rgb(0xa4aec4), .build = BeastKind::Dragon, .legs = 0.8f, .girth = 1.1f},
    {.coat = rgb(0xe0ac34), .mane = rgb(0xb07820), .face = rgb(0xfff0c8), .build = BeastKind::Gryphon, .legs = 0.85f},
    {.coat = rgb(0x3f6cc0), .mane = rgb(0x9cc8ff)},
    {.coat = rgb(0x3f9a70), .mane = rgb(0xb4e8c0), .build = BeastKind::Serpent, .legs = 0.45f, .girth = 1.1f},
    {.coat = rgb(0xe0ac34), .mane = rgb(0x6c9848), .build = BeastKind::Serpent, .legs = 0.45f, .girth = 1.1f},
};
/// Beasts that nobody rides, by the names of their pictures.
struct Wild {
  std::string_view kind;
  BeastLook look;
  float size = 1;
  float glow = 0;  // the light of a spirit, such as those that taoists summon
};
constexpr Wild wild[] = {
    {"beasts/spirit", {.coat = rgb(0xd4f4ff), .mane = rgb(0x48b4ff), .build = BeastKind::Wolf, .legs = 0.85f, .girth = 1}, 1.25f, 0.75f},
    {"beasts/grey-wolf", {.coat = rgb(0xc4c6cc), .mane = rgb(0x7d808c), .build = BeastKind::Wolf, .legs = 0.85f, .girth = 0.95f}},
    {"beasts/dark-wolf", {.coat = rgb(0x86798c), .mane = rgb(0x4f4858), .build = BeastKind::Wolf, .legs = 0.85f, .girth = 0.95f}},
    {"beasts/red-wolf", {.coat = rgb(0xd07a48), .mane = rgb(0x8a432e), .build = BeastKind::Wolf, .legs = 0.85f, .girth = 0.95f}},
    {"beasts/pale-wolf", {.coat = rgb(0xe8dcc0), .mane = rgb(0xb89468), .build = BeastKind::Wolf, .legs = 0.85f, .girth = 0.95f}},
    {"beasts/bear", {.coat = rgb(0xb07c46), .mane = rgb(0x7a5432), .build = BeastKind::Bear, .legs = 0.78f, .girth = 1.3f}},
    {"beasts/horse", {.coat = rgb(0xa88458), .mane = rgb(0x4a3a44)}},
    {"beasts/nightmare", {.coat = rgb(0x51466e), .mane = rgb(0x4a36a8)}},
    {"beasts/boar", {.coat = rgb(0x9c8064), .mane = rgb(0x5c4636), .build = BeastKind::Boar, .legs = 0.66f, .girth = 1.2f}},
    {"beasts/stallion", {.coat = rgb(0x7c5450), .mane = rgb(0xc8602c)}},
    {"beasts/white-stallion", {.coat = rgb(0xf0f2fa), .mane = rgb(0x9cc0f0)}},
    {"beasts/deer", {.coat = rgb(0xe0b050), .mane = rgb(0xa07830), .build = BeastKind::Deer, .girth = 0.85f}},
    {"beasts/stoat", {.coat = rgb(0xf4ecdc), .mane = rgb(0xc8a070), .build = BeastKind::Wolf, .legs = 0.5f, .girth = 0.8f}, 0.8f},
    {"beasts/bull", {.coat = rgb(0x7c4c3c), .mane = rgb(0x3a2620), .build = BeastKind::Bull, .legs = 0.74f, .girth = 1.3f}},
    {"beasts/rhino", {.coat = rgb(0x848a94), .mane = rgb(0x646a76), .build = BeastKind::Rhino, .legs = 0.62f, .girth = 1.45f}},
    {"beasts/tiger", {.coat = rgb(0xff9a30), .mane = rgb(0x14100e), .build = BeastKind::Tiger, .legs = 0.76f, .girth = 1.08f}},
    {"beasts/white-tiger", {.coat = rgb(0xf8fafe), .mane = rgb(0x2a2e3a), .build = BeastKind::Tiger, .legs = 0.76f, .girth = 1.08f}},
    {"beasts/panther", {.coat = rgb(0x4c4458), .mane = rgb(0xd8602c), .build = BeastKind::Tiger, .legs = 0.78f}},
    {"beasts/lion", {.coat = rgb(0xf8b848), .mane = rgb(0xc04c1c), .build = BeastKind::Lion, .legs = 0.76f, .girth = 1.08f}},
    {"beasts/rat", {.coat = rgb(0x7c7478), .mane = rgb(0xf0a898), .build = BeastKind::Rat, .legs = 0.46f, .girth = 1.2f}, 0.85f},
    {"beasts/ape", {.coat = rgb(0x64545c), .mane = rgb(0xc0b8bc), .build = BeastKind::Ape, .legs = 0.86f, .girth = 1.1f}, 1.15f},
    {"beasts/troll", {.coat = rgb(0x7c9894), .mane = rgb(0x9cb4ac), .build = BeastKind::Ape, .legs = 0.95f, .girth = 1.1f}, 1.25f},
    {"beasts/yeti", {.coat = rgb(0xf0f2f6), .mane = rgb(0xa8c0d8), .build = BeastKind::Ape, .legs = 0.95f, .girth = 1.15f}, 1.25f},
    {"beasts/lizard", {.coat = rgb(0x68a83c), .mane = rgb(0xe05c2c), .build = BeastKind::Lizard, .girth = 1.25f}},
    {"beasts/stone-lizard", {.coat = rgb(0x7c6c58), .mane = rgb(0xb4ac9c), .build = BeastKind::StoneLizard, .girth = 1.35f}},
    {"beasts/crocodile", {.coat = rgb(0x64744c), .mane = rgb(0x3c4830), .build = BeastKind::Lizard, .girth = 1.4f}},
    {"beasts/tortoise", {.coat = rgb(0x94704c), .mane = rgb(0xb8b0dc), .build = BeastKind::Tortoise}, 1.15f},
    {"beasts/scorpion", {.coat = rgb(0x3c98a0), .mane = rgb(0xd0703c), .build = BeastKind::Scorpion}},
    {"beasts/crab", {.coat = rgb(0xc89488), .mane = rgb(0xf0dcc8), .build = BeastKind::Crab}},
    {"beasts/spider", {.coat = rgb(0x7c5838), .mane = rgb(0xd06038), .build = BeastKind::Spider}},
    {"beasts/toad", {.coat = rgb(0xb0b048), .mane = rgb(0x78702c), .build = BeastKind::Toad}, 0.9f},
    {"beasts/snake", {.coat = rgb(0xb8e838), .mane = rgb(0x38702c), .build = BeastKind::Adder}},
    {"beasts/serpent", {.coat = rgb(0x3c8c64), .mane = rgb(0xd8c060), .build = BeastKind::Serpent, .legs = 0.45f, .girth = 1.1f}},
    {"beasts/golden-serpent", {.coat = rgb(0xe8b03c), .mane = rgb(0xb04c2c), .build = BeastKind::Serpent, .legs = 0.45f, .girth = 1.1f}},
    {"beasts/gryphon", {.coat = rgb(0x9a7a44), .mane = rgb(0x6c5040), .face = rgb(0xf0ece0), .build = BeastKind::Gryphon, .legs = 0.85f}},
    {"beasts/falcon", {.coat = rgb(0x8c98ac), .mane = rgb(0x74706c), .build = BeastKind::Bird, .legs = 0.5f}},
    {"beasts/crow", {.coat = rgb(0x3c3c50), .mane = rgb(0x34344c), .build = BeastKind::Bird, .legs = 0.5f}},
    {"beasts/golden-crow", {.coat = rgb(0xe89c28), .mane = rgb(0xd05420), .build = BeastKind::Bird, .legs = 0.5f}},
    {"beasts/owl", {.coat = rgb(0x9894a4), .mane = rgb(0x5c5870), .face = rgb(0xdcd8e0), .build = BeastKind::Owl, .legs = 0.5f}},
    {"beasts/crane",
     {.coat = rgb(0xf4f6fc), .mane = rgb(0x8c94a8), .face = rgb(0xd84030), .build = BeastKind::Bird, .legs = 1.15f, .girth = 0.8f}},
    {"beasts/phoenix",
     {.coat = rgb(0xff7a24), .mane = rgb(0xffb42c), .face = rgb(0xffd050), .build = BeastKind::Bird, .legs = 0.8f, .girth = 1.1f}},
    {"beasts/hornet", {.coat = rgb(0xf8c030), .mane = rgb(0x4c3420), .build = BeastKind::Hornet}, 0.7f},
    {"beasts/bat", {.coat = rgb(0x6c5668), .mane = rgb(0xa84c50), .build = BeastKind::Bat}, 1.12f},
    {"beasts/treeman", {.coat = rgb(0xb88850), .mane = rgb(0x74b83c), .build = BeastKind::Treeman}, 0.85f},
    {"beasts/merman", {.coat = rgb(0x78b0c4), .mane = rgb(0x2c8c7c), .build = BeastKind::Merman}},
    {"beasts/red-flag", {.coat = rgb(0xe83028), .mane = rgb(0xffc840), .build = BeastKind::Flag}, 0.76f},
    {"beasts/golden-flag", {.coat = rgb(0xf0b020), .mane = rgb(0xc03020), .build = BeastKind::Flag}, 0.76f},
    {"beasts/blue-flag", {.coat = rgb(0x2c6ce8), .mane = rgb(0xffc840), .build = BeastKind::Flag}, 0.76f},
};

/// How large a kind is drawn, compared with people: in some sheets, beings are larger or smaller than they should be.
float sizeOf(std::string_view kind) {
  if (kind == giant) return 0.85f;
  if (kind == cart) return 1.6f;
  return kind == orc ? 1.5f : 1;
}
/// Draws a being that has only a painting, as flames do: it hops along, leaps when it strikes, and fades as it dies.
bool drawPicture(Brush& brush, const Painting& painting, float side, const ModelHow& how) {
  const float hop = how.action == Actions::Walk ? 4 * std::abs(std::sin(float(how.age) * 9)) : 0;
  const float size = side * 0.9f;
  const float shade = size * 0.8f;
  const float leap = std::min(0.3f * size, 22.f);  // limited, so that large beings stay within the ring that marks a target
  const float pounce = how.action == Actions::Attack ? leap * std::max(0.f, std::sin(float(how.age) * 7)) : 0;
  const MapCell ahead = cellBeside({}, how.direction);
  const float x = side / 2 + std::round(float(ahead.x) * pounce);
  const float ground = side * footLine + std::round(float(ahead.y) * pounce);
  brush.sign(Skin::Sign::Disc, Skin::ink.with(0.4), {x - shade / 2, ground - shade * 0.16f, shade, shade * 0.24f});
  constexpr double dying = 0.35, faintest = 0.35;  // dying: seconds; faintest: how much of a dead being stays in sight
  const double left = how.action == Actions::Die ? std::max(faintest, 1 - how.age / dying) : 1;
  const float sole = size * 0.07f;  // the lower edge of the painting stands in front of the middle of its shadow
  return brush.faded(left).painting(painting, {x - size / 2, ground + sole - size - std::round(hop), size, size});
}
}  // namespace

/// A mount's look ends in its number, from 01 on. The number 00 stands for the last steed; behind that one, they begin anew.
const BeastLook& steedOf(i64 look) {
  const i64 number = look % 100;
  return number ? steeds[size_t(number - 1) % std::size(steeds)] : *std::rbegin(steeds);
}
std::string_view dyeOf(i64 level) { return dyeFor(level).name; }
constexpr float mountScale = 1.62f;  // how many times larger a mount's square is than its rider's
/// Where a beast stands below its rider, or by itself.
static Rect steedPlace(const BeastLook& steed, float side, float size) {
  return {(side - size) / 2, side * footLine - size * groundOf(steed), size, size};
}
constexpr int standing = beastSteps;  // the picture behind those of the walk
static int steedStep(const ModelHow& how) {
  constexpr double steps = 14;  // steps per second
  return how.action == Actions::Walk ? int(how.age * steps) % beastSteps : standing;
}
/// The picture of a beast, which another thread draws.
struct BeastPicture {
  std::string kind;
  BeastLook look;
  Rect at;
  int size;

  std::string nameOf(const BeastPose& p) const { return text("%s %s %s %s %s %s", kind, int(10 * p.fallen), p.turn, p.step, p.near, size); }
  bool show(Brush& brush, const BeastPose& pose, ResourceLoader::Priority priority = ResourceLoader::PRIORITY_ROLE) const {
    // The brush calls this only if the picture isn't there yet. What it returns runs later, on another thread, so it has copies of its own.
    const auto prepare = [&] { return [pose, beast = look, side = size] { return drawBeast(beast, pose, side); }; };
    return brush.drawOnceMade(nameOf(pose), at, priority, prepare);
  }
  /// Shows the beast in that pose. Until this pose is drawn, the beast stands still, or at worst looks another way. Returns the pose that
  /// is shown, if any.
  std::optional<BeastPose> showLike(Brush& brush, const BeastPose& wanted) const {
    const BeastPose still{.turn = wanted.turn};
    for (const BeastPose& pose : {wanted, still})
      if (show(brush, pose)) return pose;
    for (int turn : {1, 7, 2, 6, 3, 5, 4})  // the nearest directions first
      if (const BeastPose pose{.turn = (wanted.turn + turn) % 8}; brush.drawAgain(nameOf(pose), at)) return pose;
    show(brush, still, ResourceLoader::PRIORITY_UI);  // has it drawn before the further poses of beasts that are in sight already
    return {};
  }
};
/// Draws a person as far as they are seen above a mount: they stand with their hips at its saddle, and end at its belly.
static bool drawSitting(Brush above, BodyLook rider, float side, ModelHow how, int turn) {
  constexpr float belly = 0.56f, hips = 0.32f;  // how far down in the square, as shares of its side
  constexpr int upRight = 7;
  above.clipTo({-side, -side, 3 * side, (1 + belly) * side});
  const float sizeOfMount = side * mountScale;
  above.move(0, hips * side - seatOf(steedOf(rider.mount)) * sizeOfMount);
  rider.mount = 0;
  how.standsOut = false;  // the rim would be a line across the beast
  if (how.action == Actions::Walk) how.action = Actions::Stand;
  // A rider who rests and looks up to the right would hold the weapon behind the mount's neck, with only its tip in sight.
  const bool hidesWeapon = rider.weapon && turn == upRight && how.action == Actions::Stand;
  if (hidesWeapon) {
    BodyLook unarmed = rider;
    unarmed.weapon = 0;
    if (drawBody(above, unarmed, side, how)) return true;  // false until that picture has been read
  }
  return drawBody(above, rider, side, how);
}
static bool drawRider(Brush& brush, const BodyLook& b, float side, const ModelHow& how, int turn) {
  const BeastLook& steed = steedOf(b.mount);
  const float size = side * mountScale;
  const BeastPicture mount{text("steed %s", &steed - steeds), steed, steedPlace(steed, side, size), int(size)};
  auto pose = mount.showLike(brush, {.turn = turn, .step = steedStep(how)});
  if (!pose) return false;
  const bool isRiderDrawn = drawSitting(brush, b, side, how, turn);
  pose->near = true;
  mount.show(brush, *pose);  // only the mount's nearer side, which hides the rider's legs
  return isRiderDrawn;
}
/// How far a long beast is moved back, so that somebody who fights it from the next cell stands in front of its snout. At turn 2 it looks
/// down the screen.
static Brush::Place shiftForSnout(const BeastLook& beast, float size, int turn) {
  constexpr float room = 42;    // pixels that a beast may reach forward
  constexpr float flat = 0.5f;  // how much shorter ways up and down the screen look
  const float back = std::max(0.f, reachOf(beast) * size - room);
  const float angle = float(turn) * 3.1416f / 4;
  return {std::round(-back * std::cos(angle)), std::round(-back * flat * std::sin(angle))};
}
/// How far a beast has leapt at its enemy, from 0 to 1; below 0 while it draws back first.
static float leapOf(const ModelHow& how) {
  constexpr double crouching = 0.08, leaping = 0.4;  // seconds
  if (how.action != Actions::Attack || how.age > crouching + leaping) return 0;
  return how.age < crouching ? -0.2f * float(how.age / crouching) : std::sin(3.1416f * float((how.age - crouching) / leaping));
}
/// At rest a beast's back rises and sinks, and its feet stay where they are.
static Rect breathing(const BeastLook& beast, Rect at, double age) {
  constexpr float depth = 0.03f, rate = 2.4f;
  const float more = at.height * depth * std::sin(float(std::fmod(age * rate, 6.28318)));
  return {at.x, at.y - more * groundOf(beast), at.width, at.height + more};
}
/// How far from its place a leap has brought the beast.
static Brush::Place leapFrom(const ModelHow& how, float side) {
  const float leap = leapOf(how);
  const float forward = leap * std::min(0.45f * side, 60.f);
  const float up = std::max(0.f, leap) * 0.1f * side;
  const MapCell ahead = cellBeside({}, how.direction);
  return {std::round(float(ahead.x) * forward), std::round(float(ahead.y) * forward * 0.7f - up)};
}
static BeastPose poseOf(const BeastLook& beast, const ModelHow& how, int turn) {
  if (how.action == Actions::Die) {
    constexpr double falling = 0.3;  // seconds
    constexpr int stages = 3;        // how many pictures show the fall
    return {.turn = turn, .fallen = float(int(std::min(1., how.age / falling) * stages)) / stages};
  }
  const bool movesLimbs = flies(beast) || leapOf(how) > 0;  // even if the beast doesn't walk
  return {.turn = turn, .step = steedStep(movesLimbs ? ModelHow{.action = Actions::Walk, .age = how.age} : how)};
}
static BeastPicture pictureOf(const Wild& beast, float side, const Brush& brush) {
  BeastLook look = beast.look;
  look.saddled = false;
  constexpr int alike = 24;  // pixels; sizes are rounded to it, so that the beasts of a herd share their pictures
  const float scale = brush.toScreen({0, 0, 1, 1}).width;
  const int size = int(side * mountScale * beast.size * scale + alike / 2) / alike * alike;
  return {std::string(beast.kind), look, steedPlace(look, side, float(size) / scale), size};
}
/// A wild beast leaps at its enemies, and lies where it falls; a spirit dissolves.
static void drawWild(Brush& brush, const Wild& beast, float side, const ModelHow& how, int turn) {
  BeastPicture picture = pictureOf(beast, side, brush);
  const BeastLook& look = picture.look;
  const BeastPose pose = poseOf(look, how, turn);
  const bool standsStill = how.action == Actions::Stand && pose.step == standing;
  const bool breathes = look.build != BeastKind::Flag;  // some monsters are flags
  if (standsStill && breathes) picture.at = breathing(look, picture.at, how.age);

  constexpr double dissolving = 0.8;  // seconds
  const bool isSpirit = beast.glow > 0;
  const bool dissolves = isSpirit && how.action == Actions::Die;
  Brush body = brush.faded(dissolves ? std::max(0., 1 - how.age / dissolving) : 1);
  const Brush::Place leap = leapFrom(how, side);
  const Brush::Place shift = shiftForSnout(look, picture.at.width, turn);
  body.move(leap.x, leap.y);
  body.move(shift.x, shift.y);
  const auto drawnPose = picture.showLike(body, pose);
  if (!drawnPose || !isSpirit) return;
  Brush light = body.asLight(beast.glow);  // a spirit shines: the same picture once more, as light
  picture.show(light, *drawnPose);
}
/// By how many pixels a figure is drawn lower than its sheet shows it. In their sheets, dragons fly so high that nothing could strike them.
/// Once a dragon has fallen to the ground, it needn't be lowered any more.
static float loweredBy(std::string_view kind, float scale, const ModelHow& how) {
  const bool isDragon = kind.starts_with("enemies/wyvern");
  if (!isDragon) return 0;
  constexpr double falling = 0.5;  // seconds
  const float whileFlying = 12 * scale;
  return how.action == Actions::Die ? whileFlying * float(std::max(0., 1 - how.age / falling)) : whileFlying;
}
/// How many times as fast as in its sheet a figure moves. The blows of giants and dragons take too long there, and would break off before
/// they hit.
static double paceOf(const Sprite& sprite, Sprites::Act act) {
  constexpr double longestBlow = 0.5;  // seconds
  return act == Sprites::Strike ? std::max(1., the<Sprites>().durationOf(sprite, act) / longestBlow) : 1;
}
/// Draws a figure from its sprite sheets.
static bool drawSprite(Brush& brush, const BodyLook& b, std::string_view kind, float side, const ModelHow& how, Direction looksTo) {
  constexpr Sprites::Act acts[] = {Sprites::Stand, Sprites::Walk, Sprites::Strike, Sprites::Die};  // by how.action
  const Sprites::Act act = acts[size_t(how.action)];
  const float scale = sizeOf(kind) * usualScale * side / personSide;
  Sprite sprite = spriteOf(b, kind);
  if (how.standsOut) sprite.rim = rgb(0xffe2a8).with(0.8);
  Brush seen = brush.faded(kind == "people/ghost" ? 0.7 : 1);
  const Brush::Place feet{side / 2, side * footLine + std::round(loweredBy(kind, scale, how))};
  const int direction = (int(looksTo) + 6) % 8;  // as the sheets count directions
  return seen.sprite(sprite, act, how.age * paceOf(sprite, act), direction, feet, scale);
}
/// Draws a figure with wings. They cover the back of a figure that looks away, and are behind any other.
static bool drawWinged(Brush& brush, const BodyLook& b, std::string_view kind, float side, const ModelHow& how, Direction looksTo) {
  const bool isTurnedAway = cellBeside({}, how.direction).y < 0;
  const Rect placeOfWings{0, 0, side, side * 0.9f};
  if (!isTurnedAway) brush.wings(b.wings, placeOfWings);
  const bool drawn = drawSprite(brush, b, kind, side, how, looksTo);
  if (isTurnedAway) brush.wings(b.wings, placeOfWings);
  return drawn;
}
bool drawBody(Brush& brush, const BodyLook& b, float side, const ModelHow& how) {
  if (!the<Paintings>().areHere()) return false;
  const bool isDying = how.action == Actions::Die;
  const Direction looksTo = how.direction == DIRECTION_NIL ? DIRECTION_DOWN : how.direction;
  const int turn = (int(looksTo) + 2) % 8;  // as BeastPose counts directions
  const std::string_view kind = derived<Kinds>().of(b);
  const bool hasOnlyPainting = b.isBeing() && kind.empty();
  if (hasOnlyPainting) return drawPicture(brush, *b.painting, side, how);
  if (b.mount && !isDying) return drawRider(brush, b, side, how, turn);
  if (const auto beast = std::ranges::find(wild, kind, &Wild::kind); beast != std::end(wild)) {
    drawWild(brush, *beast, side, how, turn);
    return true;
  }
  const bool hasWings = b.wings.a > 0 && !isDying;
  return hasWings ? drawWinged(brush, b, kind, side, how, looksTo) : drawSprite(brush, b, kind, side, how, looksTo);
}
