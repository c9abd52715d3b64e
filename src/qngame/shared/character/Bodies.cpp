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
  constexpr std::string_view blades[] = {"shortsword", "longsword", "greatsword", "zweihander"},
                             staffs[] = {"wand", "rod", "staff", "greatstaff"};
  if (!b.weapon) return "";
  constexpr i64 levelsPerGrade = 8;
  const auto grade = size_t(std::min<i64>(3, b.weapon / levelsPerGrade));
  if (b.job == Mage) return staffs[grade];
  return b.job == Taoist ? blades[std::min<size_t>(grade, 1)] : blades[grade];  // taoists carry only the two smaller ones
}
struct Extras {
  bool hat = false, shield = false;
};
/// Warriors wear cloth, then chain and at last plate; all others wear robes. `tint` is the colour of the clothes. Hoods and helmets keep
/// their own colour, since they are painted with the face in them.
Sprite dressed(const BodyLook& b, const Extras& extras, Colour tint) {
  const std::string who = b.sex == Female ? "avatar/female/" : "avatar/male/";
  const auto tier = std::min<size_t>(3, suitOf(b.level));
  const auto cloth = [&](std::string_view part) { return Sprite::Layer{text("%s%s", who, part), tint}; };
  const auto bare = [&](std::string_view part) { return Sprite::Layer{part.empty() ? "" : text("%s%s", who, part)}; };
  const auto weapon = bare(weaponOf(b));
  const std::string_view hair = b.sex == Female ? "head_long" : "head_short";
  if (b.job == Mage || b.job == Taoist) {
    constexpr std::string_view robes[] = {"", "_alt2", "_alt1"};  // from the fourth suit on, nobody wears the plain robe
    const size_t first = b.job == Taoist ? 2 : 1;                 // so that mages and taoists don't wear the same robe
    const auto robe = robes[(tier + first) % std::size(robes)];
    if (robe.empty() && !tint.a) tint = rgb(0x6f8fd8).with(0.85);  // an undyed robe looks like bare skin
    const auto part = [&](std::string_view name) { return cloth(text("mage_%s%s", name, robe)); };
    const std::string hood =
        extras.hat && !robe.empty() ? text("mage_hood%s", robe) : std::string(hair);  // the plain hood looks like skin, too
    const auto shield = bare(extras.shield ? "buckler" : "");
    return {{weapon, part("boots"), part("skirt"), part("sleeves"), part("vest"), bare(hood), shield}, true};
  }
  constexpr std::array<std::string_view, 5> suits[] = {{"cloth_sandals", "cloth_pants", "cloth_gloves", "cloth_shirt", "leather_hood"},
                                                       {"leather_boots", "chain_greaves", "chain_gloves", "chain_cuirass", "leather_hood"},
                                                       {"chain_boots", "chain_greaves", "chain_gloves", "chain_cuirass", "chain_coif"},
                                                       {"plate_boots", "plate_greaves", "plate_gauntlets", "plate_cuirass", "plate_helm"}};
  const auto& [boots, legs, gloves, chest, helmet] = suits[tier];
  const auto head = bare(extras.hat ? helmet : hair), shield = bare(extras.shield ? "shield" : "");
  return {{weapon, cloth(boots), cloth(legs), cloth(gloves), cloth(chest), head, shield}, true};
}
/// The colour of a suit, as its name says: bronze, iron, steel, dark iron, frost, flames, shadow, thunder, and so on. None looks like skin.
struct Dye {
  Colour tint;
  std::string_view name;  // the nearest colour that paintings have
};
const Dye& dyeFor(i64 level) {
  constexpr Colour own{255, 255, 255, 0};
  constexpr size_t first = 4;  // suits beyond the last colour begin again with the colour at this place
  static constexpr Dye dyes[] = {{own, ""},
                                 {rgb(0xd9964e), "+fire"},
                                 {own, ""},
                                 {own, ""},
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
Sprite spriteOf(const BodyLook& b, std::string_view kind) {
  if (!b.being && kind.empty()) {
    const bool hasHat = suitOf(b.level) > 2 && (b.job == Warrior || b.level > 30);
    return dressed(b, {.hat = hasHat}, dyeFor(b.level).tint.with(0.7));
  }
  if (!b.being) return {{{std::string(kind)}}};
  BodyLook own = b;  // clothes and weapon follow from the look, so that the same being always looks alike
  own.level = b.look * 13 % 60;
  own.weapon = 10 + b.look * 7 % 50;
  if (kind == "people/witch" || kind == "people/wizard") {
    const bool woman = kind == "people/witch";
    own.job = Mage;
    own.sex = woman ? Female : Male;
    own.level = 1 + 2 * (b.look % 2);  // levels whose robes have a hem
    Sprite sprite = dressed(own, {}, b.colour.with(0.6));
    if (woman) sprite.crown = b.colour.mix(rgb(0x9c1408), 0.75);
    return sprite;
  }
  if (kind == "people/ghost") {
    own.job = Mage;
    own.level = 3;
    own.weapon = 0;
    return dyed(dressed(own, {.hat = true}, {}), b.colour.mix(rgb(0x9fd8ff), 0.5).with(0.8));
  }
  if (kind == "people/statue") {
    own.level = 50;
    return dyed(dressed(own, {.hat = true, .shield = true}, {}), b.colour.mix(rgb(0x94846c), 0.65));
  }
  if (kind == "people/fighter") {
    own.job = Warrior;
    return dressed(own, {.hat = true, .shield = b.look % 3 == 0}, b.colour.with(0.6));
  }
  if (kind == cart) return {{{std::string(kind), carts[size_t(b.look) % std::size(carts)].with(0.75)}}};
  if (kind == giant) return {.layers = {{std::string(kind)}}, .pelt = b.colour.mix(rgb(0xa07450), 0.7)};
  if (kind == "enemies/wyvern") return {{{std::string(kind), rgb(0x34a86c).with(0.65)}}};  // windows paint the wyvern as made of jade
  return {{{std::string(kind), b.colour.with(0.35)}}};
}

/// The sprite sheet for a being or an NPC, by its look. A being without a sheet is drawn by its painting, a person by their clothes.
struct Kinds {
  std::unordered_map<i64, std::string> byLook;
  const std::string& of(const BodyLook& b) {
    const auto [at, isNew] = byLook.try_emplace(b.look);
    if (isNew) at->second = (b.being ? standIn("body", b.being->name, b.look) : standIn("npc", text("npc%s", b.look), 0)).name;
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
  BeastLook steed;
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
  const float size = side * 0.9f, shade = size * 0.8f;
  const float leap = std::min(0.3f * size, 22.f);  // limited, so that large beings stay within the ring that marks a target
  const float pounce = how.action == Actions::Attack ? leap * std::max(0.f, std::sin(float(how.age) * 7)) : 0;
  const MapCell ahead = cellBeside({}, how.direction);
  const float x = side / 2 + std::round(float(ahead.x) * pounce), ground = side * footLine + std::round(float(ahead.y) * pounce);
  brush.sign(Skin::Sign::Disc, Skin::ink.with(0.4), {x - shade / 2, ground - shade * 0.16f, shade, shade * 0.24f});
  constexpr double dying = 0.35, faintest = 0.35;  // dying: seconds; faintest: how much of a dead being stays in sight
  const double left = how.action == Actions::Die ? std::max(faintest, 1 - how.age / dying) : 1;
  const float sole = size * 0.07f;  // the lower edge of the painting stands in front of the middle of its shadow
  return brush.faded(left).painting(painting, {x - size / 2, ground + sole - size - std::round(hop), size, size});
}
}  // namespace

const BeastLook& steedOf(i64 look) {
  const i64 number = look % 100;  // from 1 on; should it be 0, the last steed is shown
  return steeds[size_t(number - 1 + std::ssize(steeds)) % std::size(steeds)];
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
  BeastLook steed;
  Rect at;
  int size;

  std::string nameOf(const BeastPose& p) const { return text("%s %s %s %s %s %s", kind, int(10 * p.fallen), p.turn, p.step, p.near, size); }
  bool show(Brush& brush, const BeastPose& pose, ResourceLoader::Priority priority = ResourceLoader::PRIORITY_ROLE) const {
    return brush.lateDrawing(nameOf(pose), at, priority,
                             [&] { return [pose, beast = steed, side = size] { return drawBeast(beast, pose, side); }; });
  }
  /// Shows the beast in that pose. Until this pose is drawn, the beast stands still, or at worst looks another way. Returns the pose that
  /// is seen. A beast of which nothing is seen yet is drawn before the further poses of others.
  std::optional<BeastPose> showLike(Brush& brush, const BeastPose& wanted) const {
    const BeastPose still{.turn = wanted.turn};
    for (const BeastPose& pose : {wanted, still})
      if (show(brush, pose)) return pose;
    for (int turn : {1, 7, 2, 6, 3, 5, 4})  // the nearest directions first
      if (const BeastPose pose{.turn = (wanted.turn + turn) % 8}; brush.drawAgain(nameOf(pose), at)) return pose;
    show(brush, still, ResourceLoader::PRIORITY_UI);
    return {};
  }
};
/// Draws a rider on a mount. The mount's nearer side comes last, since it hides the rider's legs.
static bool drawRider(Brush& brush, const BodyLook& b, float side, const ModelHow& how, int turn) {
  constexpr float belly = 0.56f, hips = 0.32f;  // how far down in the rider's square, as shares of its side
  constexpr int upRight = 7;
  const BeastLook& steed = steedOf(b.mount);
  const float size = side * mountScale;
  const BeastPicture picture{text("steed %s", &steed - steeds), steed, steedPlace(steed, side, size), int(size)};
  auto pose = picture.showLike(brush, {.turn = turn, .step = steedStep(how)});
  if (!pose) return false;
  BodyLook rider = b;
  rider.mount = 0;
  ModelHow sits = how;
  sits.standsOut = false;  // the rim would be a line across the beast
  if (how.action == Actions::Walk) sits.action = Actions::Stand;
  // Otherwise the weapon would hang behind the mount's neck, with only its tip in sight.
  if (turn == upRight && sits.action == Actions::Stand) rider.weapon = 0;
  Brush above = brush;
  above.clipTo({-side, -side, 3 * side, (1 + belly) * side});
  above.move(0, hips * side - seatOf(steed) * size);
  bool drawn = drawBody(above, rider, side, sits);
  if (!drawn && rider.weapon != b.weapon) {  // shows the weapon until the picture without it has been read
    rider.weapon = b.weapon;
    drawn = drawBody(above, rider, side, sits);
  }
  pose->near = true;
  picture.show(brush, *pose);
  return drawn;
}
/// How far a long beast is moved back, so that somebody who fights it from the next cell stands in front of its snout. At turn 2 it looks
/// down the screen.
static Brush::Place setBack(const BeastLook& beast, float size, int turn) {
  constexpr float room = 42;    // pixels that a beast may reach forward
  constexpr float flat = 0.5f;  // how much shorter ways up and down the screen look
  const float back = std::max(0.f, reachOf(beast) * size - room), angle = float(turn) * 3.1416f / 4;
  return {std::round(-back * std::cos(angle)), std::round(-back * flat * std::sin(angle))};
}
/// How far a beast has leapt at its enemy, up to 1; below 0 while it draws back first.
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
/// A wild beast leaps at its enemies, and lies where it falls; a spirit dissolves.
static void drawWild(Brush& brush, const Wild& beast, float side, const ModelHow& how, int turn) {
  constexpr double falling = 0.3, dissolving = 0.8;  // seconds
  constexpr int stages = 3;
  const bool dies = how.action == Actions::Die;
  const float leap = leapOf(how);
  const float forward = leap * std::min(0.45f * side, 60.f), up = std::max(0.f, leap) * 0.1f * side;
  const MapCell ahead = cellBeside({}, how.direction);
  Brush body = brush.faded(dies && beast.glow > 0 ? std::max(0., 1 - how.age / dissolving) : 1);
  body.move(std::round(float(ahead.x) * forward), std::round(float(ahead.y) * forward * 0.7f - up));
  const float fallen = dies ? float(int(std::min(1., how.age / falling) * stages)) / stages : 0;
  constexpr int alike = 24;  // pixels; sizes are rounded to it, so that the beasts of a herd share their pictures
  const float scale = brush.toScreen({0, 0, 1, 1}).width;
  const int size = int(side * mountScale * beast.size * scale + alike / 2) / alike * alike;
  BeastLook free = beast.steed;
  free.saddled = false;
  BeastPicture picture{std::string(beast.kind), free, steedPlace(free, side, float(size) / scale), size};
  const auto off = setBack(free, float(size) / scale, turn);
  body.move(off.x, off.y);
  const bool movesLimbs = !dies && (flies(free) || leap > 0);  // even if the beast doesn't walk
  const int step = steedStep(movesLimbs ? ModelHow{.action = Actions::Walk, .age = how.age} : how);
  const bool standsStill = step == standing && how.action == Actions::Stand;
  if (standsStill && free.build != BeastKind::Flag) picture.at = breathing(free, picture.at, how.age);
  const auto seen = picture.showLike(body, {.turn = turn, .step = step, .fallen = fallen});
  if (!seen || beast.glow <= 0) return;
  Brush light = body.asLight(beast.glow);
  picture.show(light, *seen);
}
bool drawBody(Brush& brush, const BodyLook& b, float side, const ModelHow& how) {
  if (!the<Paintings>().areHere()) return false;
  const int direction = how.direction == DIRECTION_NIL ? 6 : (int(how.direction) + 6) % 8;  // as the sprite sheets count directions
  const std::string_view kind = derived<Kinds>().of(b);
  const int turn = (direction + 4) % 8;  // as BeastPose counts directions
  if (b.being && kind.empty()) return drawPicture(brush, *b.being, side, how);
  if (b.mount && how.action != Actions::Die) return drawRider(brush, b, side, how, turn);
  if (const auto beast = std::ranges::find(wild, kind, &Wild::kind); beast != std::end(wild)) {
    drawWild(brush, *beast, side, how, turn);
    return true;
  }
  constexpr Sprites::Act acts[] = {Sprites::Stand, Sprites::Walk, Sprites::Strike, Sprites::Die};
  const bool winged = b.wings.a > 0 && how.action != Actions::Die, turnedAway = cellBeside({}, how.direction).y < 0;
  const auto spread = [&] { brush.wings(b.wings, {0, 0, side, side * 0.9f}); };
  if (winged && !turnedAway) spread();
  const float scale = sizeOf(kind) * usualScale * side / personSide;
  // Dragons fly so high in their sheets that nothing could strike them: they are drawn lower, until they have fallen to the ground.
  constexpr double falling = 0.5;  // seconds
  const float tooHigh = kind.starts_with("enemies/wyvern") ? 12 * scale : 0;
  const float lowered = how.action == Actions::Die ? tooHigh * float(std::max(0., 1 - how.age / falling)) : tooHigh;
  Sprite sprite = spriteOf(b, kind);
  if (how.standsOut) sprite.rim = rgb(0xffe2a8).with(0.8);
  Brush seen = brush.faded(kind == "people/ghost" ? 0.7 : 1);
  const Sprites::Act act = acts[size_t(how.action)];
  constexpr double blow = 0.5;  // seconds; in their sheets, giants and dragons take longer, and would break off before they hit
  const double quicker = act == Sprites::Strike ? std::max(1., the<Sprites>().durationOf(sprite, act) / blow) : 1;
  const bool drawn = seen.sprite(sprite, act, how.age * quicker, direction, {side / 2, side * footLine + std::round(lowered)}, scale);
  if (winged && turnedAway) spread();  // wings cover the back of somebody who is turned away
  return drawn;
}
