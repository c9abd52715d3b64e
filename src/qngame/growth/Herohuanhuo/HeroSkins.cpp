#include "qngame/growth/Herohuanhuo/HeroSkins.h"

#include "core/data/levels.h"

i64 ShownSkin::model() const {
  const auto levels = table<HeroSkinData>().group(skin);
  if (levels.empty() || look < 1) return 0;
  return valueAt(levels.back().look, size_t(look - 1));  // all levels have the same looks
}
ShownSkin shownOf(const List& ids, i64 type) {
  ShownSkin shown;
  for (const i64 id : ids) {  // the last one of the type counts
    const auto levels = table<HeroSkinData>().group(ShownSkin::of(id).skin);
    if (id > 0 && !levels.empty() && levels.front().type == type) shown = ShownSkin::of(id);
  }
  return shown;
}
i64 skinLevelOf(const s2c::S2C_HERO_SKIN_INFO& known, i64 skin) {
  const auto at = std::ranges::find(known.ids, skin);
  return at == known.ids.end() ? 0 : valueAt(known.level, size_t(at - known.ids.begin()), 1);
}

static HeroSkins::Skin skinAt(const Grower& who, i64 id, i64 level) {
  const auto levels = table<HeroSkinData>().group(id);
  HeroSkins::Skin skin{{.place = id, .level = level}, &nth(levels, std::clamp<i64>(level, 1, std::ssize(levels)))};
  if (level) skin.attrId = skin.row->attribute_id;
  if (const auto next = rowAfter(levels, level)) {
    skin.nextAttrId = next->attribute_id;
    skin.takes(who, next->req_itemtype, next->req_num, "材料不足");
  } else {
    skin.ends("已满级");
  }
  return skin;
}
HeroSkins::HeroSkins(const Grower& who, const Kind&) {
  const auto& known = who.player.told<s2c::S2C_HERO_SKIN_INFO>();
  const ShownSkin shown = shownOf(who.player.told<s2c::S2C_HERO_SKIN_SHOW>().ids, clothes);
  for (auto& row : table<HeroSkinData>().all()) {
    const bool isFirstLevel = row.level == 1;  // each skin is listed once
    if (!isFirstLevel || row.type != clothes) continue;
    const i64 level = skinLevelOf(known, row.id);
    const bool isObtainable = level || who.player.owned(row.req_itemtype);
    if (row.is_hide && !isObtainable) continue;
    steps.push_back(skinAt(who, row.id, level));
    if (shown.skin == row.id) steps.back().wornLook = shown.look;
  }
  std::ranges::stable_sort(steps, std::greater(), [](auto& skin) { return std::pair(skin.isReady(), skin.level > 0); });
  if (steps.empty()) steps.emplace_back().refuses("没有可幻化的外观");
}
