#include "qngame/growth/Herohuanhuo/HeroSkins.h"

#include "core/data/levels.h"
#include "qngame/shared/character/Looks.h"

static auto tableOf(bool hero) { return table<HeroSkinData>(hero ? "HeroSkinData" : "SkinData"); }
i64 ShownSkin::model(bool hero) const {
  if (look < 1) return 0;  // without reading the table: if that is faulty, players without skins can still be seen
  const auto levels = tableOf(hero).group(skin);
  if (levels.empty()) return 0;
  return valueAt(levels.back().look, size_t(look - 1));  // all levels have the same looks
}
Found<SkinData> skinOfItem(i64 item_type) {
  if (isMoney(item_type)) return nullptr;  // several skins may cost money, so money brings none in particular
  const auto all = table<SkinData>().all();
  const auto skin = std::ranges::find(all, item_type, &SkinData::req_itemtype);
  return skin == all.end() ? nullptr : &*skin;
}
ShownSkin shownOf(const List& ids, i64 type) {
  ShownSkin shown;
  for (const i64 id : ids) {  // the last one of the type counts
    const auto levels = table<HeroSkinData>().group(ShownSkin::of(id).skin);
    if (id > 0 && !levels.empty() && levels.front().type == type) shown = ShownSkin::of(id);
  }
  return shown;
}
i64 lookForJob(i64 look, i64 job) {
  constexpr i64 perJob = 1000;  // looks of weapons and clothes are numbered like 1011290, where the fourth digit is the job
  return look ? look + (job - look / perJob % 10) * perJob : 0;
}
i64 SkinData::lookFor(i64 job) const {
  const i64 first = valueAt(look, 0);
  return type == SKIN_FOOTPRINT ? first : lookForJob(first, job);
}
i64 ownSkinLook(const PlayerFacts& player, RoleSkin type) {
  const i64 look = ShownSkin::of(player.numbers(MODULE_TYPE_SKIN)[type]).model(OfPlayer);
  return type == SKIN_FOOTPRINT ? look : lookForJob(look, player.character(OfPlayer).job);
}
i64 skinLevelOf(const s2c::S2C_HERO_SKIN_INFO& known, i64 skin) {
  const auto at = std::ranges::find(known.ids, skin);
  return at == known.ids.end() ? 0 : valueAt(known.level, size_t(at - known.ids.begin()), 1);
}

std::string_view HeroSkinData::name() const { return nameOfSkin(valueAt(look, 0)); }
static HeroSkins::Skin skinAt(const Grower& who, i64 id, i64 level) {
  const auto levels = tableOf(who.hero).group(id);
  HeroSkins::Skin skin{{.place = id, .level = level}, &nth(levels, within(level, 1, std::ssize(levels)))};
  if (level) skin.attrId = skin.row->attribute_id;
  if (const auto next = rowAfter(levels, level)) {
    skin.nextAttrId = next->attribute_id;
    skin.takes(who, next->req_itemtype, next->req_num, "材料不足");
  } else {
    skin.ends("已满级");
  }
  return skin;
}
static i64 levelOf(const Grower& who, i64 skin) {
  return who.hero ? skinLevelOf(who.player.told<s2c::S2C_HERO_SKIN_INFO>(), skin) : who.player.numbers(MODULE_TYPE_SKIN)[skin];
}
static ShownSkin wornBy(const Grower& who, i64 type) {
  if (who.hero) return shownOf(who.player.told<s2c::S2C_HERO_SKIN_SHOW>().ids, type);
  return ShownSkin::of(who.player.numbers(MODULE_TYPE_SKIN)[type]);
}
HeroSkins::HeroSkins(const Grower& who, const Kind& kind) {
  for (auto& row : table<HeroSkinData>(kind.table).all()) {
    const bool isFirstLevel = row.level == 1;  // each skin is listed once
    if (!isFirstLevel || std::ranges::count(kind.types, row.type) == 0) continue;
    const i64 level = levelOf(who, row.id);
    const bool isObtainable = level || who.player.owned(row.req_itemtype);
    if (row.is_hide && !isObtainable) continue;
    Skin& skin = steps.emplace_back(skinAt(who, row.id, level));
    const ShownSkin worn = wornBy(who, row.type);
    if (worn.skin == row.id) skin.wornLook = worn.look;
    const bool isFootprint = !who.hero && row.type == SKIN_FOOTPRINT;
    if (isFootprint) skin.kills = who.player.numbers(MODULE_TYPE_SKIN)[FOOTPRINT_KILLS + row.id];
  }
  // A skin of the hero comes first once the player has a single stone for it, even if its next level takes more.
  const auto comesFirst = [&who](const Skin& skin) { return who.hero ? !skin.top && skin.cost().have > 0 : skin.isReady(); };
  std::ranges::stable_sort(steps, std::greater(), [&](auto& skin) { return std::pair(comesFirst(skin), skin.level > 0); });
  if (steps.empty()) steps.emplace_back().refuses("没有可幻化的外观");
}
