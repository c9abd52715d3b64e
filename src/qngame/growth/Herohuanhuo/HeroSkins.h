#pragma once
#include "qngame/growth/Herohuanhuo/messages.h"
#include "qngame/shared/character/RoleSkin.h"
#include "qngame/shared/growth/Step.h"

/// A level of a skin: a row of HeroSkinData or, for the player, SkinData.
struct HeroSkinData {
  static constexpr std::string_view rowNumber = "level";
  i64 id, level, type, is_hide, req_itemtype, req_num;
  std::span<const i64> look;
  i64 quality, attribute_id;
  std::optional<i64> magic_type;
  std::string_view name() const;
};
/// Skins are costumes that change how the hero or the player looks; the player also has some for the weapon, and footprints. Each is raised
/// separately; those that can be raised now come first.
struct HeroSkins {
  static constexpr i64 clothes = 1;  // a type in HeroSkinData
  struct Kind : GrowthKind {
    std::string_view table;
    List types;  // which skins of the table the page lists
  };
  static inline const Kind kinds[] = {{{"HerohuanhuoView", 100188000, OfHero}, "HeroSkinData", {clothes}},
                                      {{"RoleSkinView", 101014000, OfPlayer}, "SkinData", {SKIN_WEAPON, SKIN_CLOTHES, SKIN_FOOTPRINT}}};
  struct Skin : Step {                  // `place` is the skin's id
    const HeroSkinData* row = nullptr;  // the row of the current level; before the first level, that of level 1
    i64 wornLook = 0;                   // which look of the skin is worn, from 1; 0: none
    std::optional<i64> kills{};         // only for footprints: how many kills have made it stronger
    bool operator==(const Skin&) const = default;
  };
  std::vector<Skin> steps;
  HeroSkins(const Grower& who, const Kind& kind);
  explicit HeroSkins(const Grower& who) : HeroSkins(who, kinds[who.hero ? 0 : 1]) {}
  bool operator==(const HeroSkins&) const = default;
};
struct ShownSkin {
  i64 skin = 0, look = 0;
  static ShownSkin of(i64 code) { return {code / 10, code % 10}; }
  i64 code() const { return skin * 10 + look; }
  i64 model(bool hero = true) const;  // 0 if there is no such look
};
/// A skin of the player that an item brings.
struct SkinData {
  static constexpr std::string_view mayLack[] = {"req_itemtype"};
  i64 type, req_itemtype;
  std::span<const i64> look;
  i64 lookFor(i64 job) const;  // 0 if it has none
};
Found<SkinData> skinOfItem(i64 item_type);                  // null for most items
i64 lookForJob(i64 look, i64 job);                          // the player's weapons and clothes have a look for each job
i64 ownSkinLook(const PlayerFacts& player, RoleSkin type);  // as Ask::getRoleSkin
ShownSkin shownOf(const List& ids, i64 type);               // the shown skin of that type; if there are several, the last
i64 skinLevelOf(const s2c::S2C_HERO_SKIN_INFO& known, i64 skin);
