#include "qngame/growth/Herohuanhuo/HeroSkins.h"

#include "core/data/levels.h"

i64 ShownSkin::model() const {
  const auto levels = table<HeroSkinData>().group(skin);
  if (levels.empty() || look < 1) return 0;
  return valueAt(levels.back().look, size_t(look - 1));  // all levels have the same looks
}
ShownSkin shownOf(const List& ids, i64 type) {
  ShownSkin shown;
  for (const i64 id : ids) {
    const auto levels = table<HeroSkinData>().group(ShownSkin::of(id).skin);
    if (id > 0 && !levels.empty() && levels.front().type == type) shown = ShownSkin::of(id);
  }
  return shown;
}
i64 skinLevelOf(const s2c::S2C_HERO_SKIN_INFO& known, i64 skin) {
  const auto at = std::ranges::find(known.ids, skin);
  return at == known.ids.end() ? 0 : valueAt(known.level, size_t(at - known.ids.begin()), 1);
}

HeroSkins::HeroSkins(const Grower& who, const Kind&) {
  const auto& known = who.player.told<s2c::S2C_HERO_SKIN_INFO>();
  const ShownSkin shown = shownOf(who.player.told<s2c::S2C_HERO_SKIN_SHOW>().ids, clothes);
  for (auto& first : table<HeroSkinData>().all()) {
    if (first.level != 1 || first.type != clothes) continue;
    const i64 level = skinLevelOf(known, first.id);
    const bool isObtainable = level || who.player.owned(first.req_itemtype);
    if (first.is_hide && !isObtainable) continue;
    const auto levels = table<HeroSkinData>().group(first.id);
    const auto* row = &nth(levels, std::clamp<i64>(level, 1, std::ssize(levels)));
    const auto next = rowAfter(levels, level);
    Skin skin{{.place = first.id, .level = level, .attrId = level ? row->attribute_id : 0, .nextAttrId = next ? next->attribute_id : 0},
              row};
    if (next)
      skin.takes(who, next->req_itemtype, next->req_num, "材料不足");
    else
      skin.ends("已满级");
    if (shown.skin == first.id) skin.look = shown.look;
    steps.push_back(std::move(skin));
  }
  std::ranges::stable_sort(steps, std::greater(), [](auto& skin) { return std::pair(skin.isReady(), skin.level > 0); });
  if (steps.empty()) steps.emplace_back().refuses("没有可幻化的外观");
}
