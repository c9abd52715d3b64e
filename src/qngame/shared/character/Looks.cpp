#include "qngame/shared/character/Looks.h"

#include "base/texts.h"
#include "core/data/config.h"
#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/StandIn.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"

using Looks::Person;
using Skin::Sign;

Colour Looks::clothOf(i64 number) {
  static constexpr Colour cloths[] = {rgb(0xb0714f), rgb(0x64947b), rgb(0x6b7fb8), rgb(0xb5646f),
                                      rgb(0xa8954f), rgb(0x8a6fb0), rgb(0x5a9aa6)};
  return cloths[size_t(number) % std::size(cloths)];
}

namespace {
// The looks of clothes and weapons are KKKJLLS: their kind, job, level and sex. All looks begin with a kind.
constexpr i64 kindOf(i64 look) { return look / 10000; }
constexpr i64 jobOf(i64 look) { return look / 1000 % 10; }
constexpr i64 levelOf(i64 look) { return look / 10 % 100; }
constexpr i64 sexOf(i64 look) { return look % 10; }
constexpr i64 wings = 3, mounts = 4, citySwords = 100, weapons = 101, clothes = 102, people = 205;
bool isOfficer(i64 look) { return look / 1000 == 1102; }  // an officer of a city, or its lord
bool isNpc(i64 look) { return look / 100 == 50; }         // from 5000 to 5099
bool isPerson(i64 look) { return kindOf(look) == clothes || kindOf(look) == people || isNpc(look) || isOfficer(look); }
/// Whether it is the sword of a city's lord or of one of its officers. These swords have several numbers, but look alike.
bool isCitySword(i64 look) {
  constexpr i64 ofOfficers = 1101, ofLord = 1401;
  const i64 kindAndJob = look / 1000;
  return kindOf(look) == citySwords || kindAndJob == ofOfficers || kindAndJob == ofLord;
}
Figure::Kind kindHintedBy(std::string_view name) {
  using enum Figure::Kind;
  static constexpr std::pair<std::string_view, Figure::Kind> hints[] = {{"龙", Horned},
                                                                        {"蛇蟒蛟", Snake},
                                                                        {"蛛蝎蟹蚁蜂虫蜈螳", Insect},
                                                                        {"蝠鸟鹰雕鸦凤雀鹤蛾蝶羽", Bird},
                                                                        {"狼牛熊狮虎豹鹿豺犬猪羊象狐马蜥龟鳄猿兽", Beast},
                                                                        {"木石岩傀像甲俑", Golem},
                                                                        {"鬼魂灵魅影尸骨骷妖", Ghost},
                                                                        {"匪盗贼兵卫将帅君客剑刀师尊后", Person}};
  for (auto& [letters, kind] : hints)
    for (auto letter : StringToTable(letters))
      if (name.find(letter) != name.npos) return kind;
  return Horned;  // for all other names
}
std::optional<Colour> colourHintedBy(std::string_view name) {
  static constexpr std::pair<std::string_view, Colour> hints[] = {
      {"灰石铁", rgb(0x8b8d90)},       {"金黄沙荒", rgb(0xc09a4a)},   {"银白雪霜冰寒", rgb(0xa9c3d4)}, {"赤红朱血火炎焰", rgb(0xbd5044)},
      {"黑墨玄幽暗影", rgb(0x5b5669)}, {"青草绿碧毒", rgb(0x5f9a5c)}, {"紫魔妖", rgb(0x8a68b0)},       {"蓝海水", rgb(0x4f86b5)}};
  for (auto& [letters, colour] : hints)
    for (auto letter : StringToTable(letters))
      if (name.find(letter) != name.npos) return colour;
  return {};
}
Colour colourOf(const MonsterTypeData& monster) {
  return colourHintedBy(monster.name).value_or(Looks::clothOf(monster.head ? monster.head : monster.look));
}
struct PetTypeData {
  i64 look;
  std::string_view name;
};
struct CarriageData {
  i64 level;
  std::string_view name;
};
/// How monsters look: as their names say. Monsters that share a portrait look alike.
struct Menagerie {
  std::unordered_map<i64, Figure> byHead, byLook;
  std::unordered_map<i64, const MonsterTypeData*> firstWithLook;
  std::unordered_map<i64, const MonsterTypeData*> firstWithHead;
  std::unordered_map<i64, std::string_view> others;  // pets and carts: their names, by look
  Menagerie() {
    for (auto& pet : table<PetTypeData>().all()) others[pet.look] = pet.name;
    for (auto& cart : table<CarriageData>().all()) others[lookOfCart(cart.level)] = cart.name;
    for (auto& monster : table<MonsterTypeData>().all()) {
      const auto kind = kindHintedBy(monster.name);
      const Figure own{.kind = kind,
                       .cloth = colourOf(monster),
                       .weapon = kind == Figure::Person,
                       .wings = monster.name.find("龙") != monster.name.npos};
      firstWithLook.try_emplace(monster.look, &monster);
      if (monster.head) firstWithHead.try_emplace(monster.head, &monster);
      // Monsters with the same head are drawn alike, as the first of them.
      byLook.try_emplace(monster.look, monster.head ? byHead.try_emplace(monster.head, own).first->second : own);
    }
  }
};
std::optional<Person> playerOf(i64 look) {
  if (kindOf(look) == clothes) return Person{.job = jobOf(look), .sex = sexOf(look), .level = levelOf(look)};
  if (kindOf(look) == people) return Person{.job = (look - plainBody(0)) / 100, .sex = sexOf(look)};  // the inverse of plainBody()
  return {};
}
/// People who aren't players. Job and clothes follow from their look, so that the same person always looks alike. Their sex on the map is
/// that of their painting in windows.
Person townsmanOf(i64 look) {
  const bool isWoman = Looks::paintingOf(look).name.find("female") != std::string::npos;
  return {.job = look % 3 ? Mage : Warrior, .sex = isWoman ? Female : Male, .level = 1 + look * 7 % 60};
}
/// The painting of a player. Its name ends in the colour of the clothes, such as "+gold", so that they look as on the map.
Painting choosePainting(const Person& person) {
  constexpr i64 onlyOne = 0;  // there is one painting for each job and sex
  Painting painting = standIn("person", text("%s%s", JOB_NAME(person.job), person.sex == Female ? "女" : "男"), onlyOne);
  painting.name += dyeOf(person.level);
  return painting;
}
/// Weapons are painted as their icons show them. Some weapons borrow the icon of another job's weapon, which comes earlier in the table.
/// They get no icon here, so that a mage doesn't carry a sword: weaponOf() then paints a usual weapon of the job.
struct Arsenal {
  std::unordered_map<i64, std::string_view> icons;  // by look
  Arsenal() {
    std::unordered_map<std::string_view, i64> shownJobs;  // by icon: the job whose weapon it shows
    for (auto& item : table<ItemTypeData>().all()) {
      if (kindOf(item.animation) != weapons) continue;
      const i64 job = jobOf(item.animation);
      const i64 shownJob = shownJobs.try_emplace(item.icon, job).first->second;  // that of the first weapon with this icon
      const bool isBorrowed = shownJob != job;
      if (!isBorrowed) icons.try_emplace(item.animation, item.icon);
    }
  }
};
Painting weaponOf(i64 look) {
  const auto& icons = derived<Arsenal>().icons;
  const auto icon = icons.find(look);
  const auto emblem = icon == icons.end() ? std::nullopt : the<Emblems>().find(std::string(icon->second));
  if (emblem) return emblem->painting;
  const i64 job = jobOf(look);
  const i64 level = levelOf(look);
  if (job == Mage) return standIn("item", "法杖", level);
  return standIn("item", job == Taoist ? "道剑" : "战刀", level);
}
/// The officers of a city stand side by side. With these numbers, standIn() gives each of them another face.
i64 faceOfOfficer(i64 look) { return look / 10 + 4 * look; }
/// The painting of a mount: standIn() counts the paintings from 0, and looks of mounts end in their number from 01 on.
Painting mountOf(i64 look) {
  const i64 number = look % 100;
  return standIn("mount", "", number - 1);
}
/// The painting of a pet, a cart or a monster, chosen by its name. A look without a name gets any beast.
Painting creatureOf(i64 look) {
  const auto& known = derived<Menagerie>();
  if (const auto pet = known.others.find(look); pet != known.others.end()) return standIn("pet", pet->second, look);
  if (const auto monster = known.firstWithLook.find(look); monster != known.firstWithLook.end())
    return standIn("monster", monster->second->name, look);
  return standIn("beast", std::to_string(look), look);
}
Painting choosePainting(i64 look) {
  if (kindOf(look) == wings) return {};  // wings are drawn, not painted
  if (const auto player = playerOf(look)) return choosePainting(*player);
  if (isOfficer(look)) return standIn("person", "", faceOfOfficer(look));
  if (isPerson(look)) return standIn("person", text("npc%s", look), look);
  if (Looks::showsBeing(look)) return standIn("being", "", look);
  if (kindOf(look) == mounts) return mountOf(look);
  if (isCitySword(look)) return standIn("item", "城主之剑", 0);
  if (kindOf(look) == weapons) return weaponOf(look);
  return creatureOf(look);
}
}  // namespace

std::optional<Person> Looks::personOf(i64 look) {
  if (!isPerson(look)) return {};
  return playerOf(look).value_or(townsmanOf(look));
}
Figure Looks::figureOf(i64 look) {
  if (isPerson(look)) return {.kind = Figure::Person, .cloth = clothOf(look)};
  const auto& monsters = derived<Menagerie>().byLook;
  if (const auto monster = monsters.find(look); monster != monsters.end()) return monster->second;
  return {.kind = Figure::Beast, .cloth = clothOf(look)};  // a mount, a pet or a cart
}
Colour Looks::colourOfWings(i64 look) {
  if (const auto colour = colourHintedBy(nameOfSkin(look))) return *colour;
  static constexpr Colour grades[] = {rgb(0xd5dde6), rgb(0x58b08c), rgb(0x4f93dc), rgb(0x9a68d8), rgb(0xe07a3c),
                                      rgb(0xcf4a4a), rgb(0xe6b83c), rgb(0x3fb4c4), rgb(0xd868a8), rgb(0x5a62c8),
                                      rgb(0x8fc23c), rgb(0xa83a78), rgb(0x6b6f80), rgb(0xf08a5c), rgb(0xf6d878),
                                      rgb(0xa4e8f0), rgb(0x7e3ad0), rgb(0x2f8f5a), rgb(0xff5f6e), rgb(0xfdf6d2)};
  const i64 grade = look % 100;  // from 1
  return grades[size_t(std::max<i64>(0, grade - 1)) % std::size(grades)];
}
Looks::StandIn Looks::standInOf(i64 look) {
  if (kindOf(look) == wings) return Sign::Wing;
  if (kindOf(look) == weapons || isCitySword(look)) return Sign::Sword;
  return figureOf(look);
}
const Painting& Looks::paintingOf(i64 look) {
  struct Gallery {
    std::unordered_map<i64, Painting> byLook;
  };
  const auto [at, isNew] = derived<Gallery>().byLook.try_emplace(look);
  if (isNew) at->second = choosePainting(look);
  return at->second;
}
/// Whether the effect shows a person or a beast, as those of god power and of the martial souls do.
bool Looks::showsBeing(i64 effect) {
  constexpr i64 godPower = 78972;
  const bool isMartialSoul = (effect >= 79150 && effect <= 79156) || (effect >= 79164 && effect <= 79166);  // those of JIE_TO_MODEL
  return effect == godPower || isMartialSoul;
}

static Emblem headOf(const Figure& face, Painting whole) {
  whole.head = true;
  return {.face = face, .painting = std::move(whole)};
}
static Emblem headOf(i64 look) { return headOf(Looks::figureOf(look), choosePainting(look)); }
std::optional<Emblem> portraitOf(const std::string& picture) {
  int series = 0, number = 0;
  if (std::sscanf(picture.c_str(), "main_head_%d.png", &number) == 1)
    return headOf(Figure{}, choosePainting(Person{.job = number / 10, .sex = number % 10}));
  for (const char* form : {"pet_icon_%d.png", "pet_%d.png"}) {
    if (std::sscanf(picture.c_str(), form, &number) != 1) continue;
    if (const auto pet = table<PetTypeData>().find(number)) return headOf(pet->look);
  }
  const auto& monsters = derived<Menagerie>();
  for (const char* form : {"ui/boss_icon/%d_%d_head.png", "ui/bossHead/%d_%d_head.png"}) {
    if (std::sscanf(picture.c_str(), form, &series, &number) != 2) continue;
    const i64 head = series * 100 + number;
    const auto figure = monsters.byHead.find(head);
    if (figure != monsters.byHead.end()) return headOf(figure->second, choosePainting(monsters.firstWithHead.at(head)->look));
  }
  if (std::sscanf(picture.c_str(), "ui/boss_name/boss_head_%d.png", &number) != 1) return {};
  const auto monster = table<MonsterTypeData>().find(number);
  return monster ? std::optional(headOf(monster->look)) : std::nullopt;
}
std::string_view nameOfSkin(i64 look) {
  struct SkinNames {
    i64 look;
    std::string_view name;
  };
  const auto row = table<SkinNames>().find(look);
  return row ? row->name : "";
}
