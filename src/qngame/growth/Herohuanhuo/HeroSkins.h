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
/// The clothes that a hero can take on. Each is raised on its own; those that can be come first.
struct HeroSkins {
  static constexpr i64 clothes = 1;
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"HerohuanhuoView", 100188000, true}}};
  struct Skin : Step {                  // its place is its id
    const HeroSkinData* row = nullptr;  // of its level, or the first
    i64 look = 0;                       // that is shown, from 1; 0: none
    bool operator==(const Skin&) const = default;
  };
  std::vector<Skin> steps;
  HeroSkins(const Grower& who, const Kind&);
  bool operator==(const HeroSkins&) const = default;
};
struct ShownSkin {
  i64 skin = 0, look = 0;
  static ShownSkin of(i64 code) { return {code / 10, code % 10}; }
  i64 code() const { return skin * 10 + look; }
  i64 model() const;  // 0: there is no such look
};
ShownSkin shownOf(const List& ids, i64 type);  // of several of a type the last
i64 skinLevelOf(const s2c::S2C_HERO_SKIN_INFO& known, i64 skin);
