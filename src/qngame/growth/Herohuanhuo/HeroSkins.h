#pragma once
#include "qngame/growth/Herohuanhuo/messages.h"
#include "qngame/shared/growth/Step.h"

struct HeroSkinData {
  i64 id, level, type, is_hide, req_itemtype, req_num;
  std::span<const i64> look;
  i64 quality, attribute_id;
  std::optional<i64> magic_type;
  std::string_view name;
};
/// Skins are costumes that change how the hero looks. Each is raised separately; those that can be raised now come first.
struct HeroSkins {
  static constexpr i64 clothes = 1;
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"HerohuanhuoView", 100188000, OfHero}}};
  struct Skin : Step {                  // `place` is the skin's id
    const HeroSkinData* row = nullptr;  // the row of the current level; before the first level, that of level 1
    i64 wornLook = 0;                   // which look of the skin the hero wears, from 1; 0: none
    bool operator==(const Skin&) const = default;
  };
  std::vector<Skin> steps;
  explicit HeroSkins(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const HeroSkins&) const = default;
};
struct ShownSkin {
  i64 skin = 0, look = 0;
  static ShownSkin of(i64 code) { return {code / 10, code % 10}; }
  i64 code() const { return skin * 10 + look; }
  i64 model() const;  // 0 if there is no such look
};
ShownSkin shownOf(const List& ids, i64 type);  // the shown skin of that type; if there are several, the last
i64 skinLevelOf(const s2c::S2C_HERO_SKIN_INFO& known, i64 skin);
