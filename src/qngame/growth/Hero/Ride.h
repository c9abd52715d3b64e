#pragma once
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/growth/Step.h"

/// Mounts and wings of the player and of the hero: four rides that differ in a row each.
struct RideState {
  i64 level = 0, shown = 0;  // shown: the skin that it wears
  List skins{}, skinLevels{};
  i64 levelOf(i64 skin) const;
  i64 stage() const { return std::max<i64>((level + 9) / 10, 1); }  // ten levels each
  i64 star() const { return level ? (level - 1) % 10 + 1 : 0; }
};
struct RideKind {
  bool hero, wing;
  std::string_view levels, skins;  // tables
  i64 look;                        // without a row
  PackageType pieces;              // that it wears
  i64 material;
  RideState (*state)(const PlayerFacts&);
  void (*advance)();
  void (*raiseSkin)(i64 skin);
  void (*showSkin)(i64 skin);  // 0: none
  std::string_view owner() const { return hero ? "英雄" : "主角"; }
  std::string_view name() const { return wing ? "翅膀" : "坐骑"; }
  ItemSort sort() const { return wing ? ITEM_SORT_WINGS : ITEM_SORT_HORSE; }
};
namespace ride {
template <class M> RideState stateOf(const PlayerFacts& player) {
  const M& m = player.kept<M>();
  return {m.level, m.horse_id, m.skin_ids, m.skin_lvs};
}
template <class M> void request() { send<M>(); }
template <class M> void request(i64 skin) { send<M>(skin); }
}  // namespace ride
enum RideNo : int { HeroMount, HeroWings, RoleMount, RoleWings };
inline constexpr RideKind rides[] = {
    {true, false, "HeroHorseData", "HorseSkinData", 40001, PACKAGE_TYPE_HERO_HORSE, 60021032, ride::stateOf<s2c::hero_horse_info>,
     ride::request<c2s::hero_horse_advance>, ride::request<c2s::hero_up_horse_skin>, ride::request<c2s::hero_horse_skin_appear>},
    {true, true, "HeroWingsData", "WingsSkinData", 30001, PACKAGE_TYPE_HERO_WINGS, 60161002, ride::stateOf<s2c::hero_wings_info>,
     ride::request<c2s::hero_wings_advance>, ride::request<c2s::hero_up_wings_skin>, ride::request<c2s::hero_wings_skin_appear>},
    {false, false, "HorseData", "HorseSkinData", 40001, PACKAGE_TYPE_HORSE, 60021031, ride::stateOf<s2c::horse_info>,
     ride::request<c2s::horse_advance>, ride::request<c2s::up_horse_skin>, ride::request<c2s::horse_skin_appear>},
    {false, true, "WingsData", "WingsSkinData", 30001, PACKAGE_TYPE_WINGS, 60161001, ride::stateOf<s2c::wings_info>,
     ride::request<c2s::wings_advance>, ride::request<c2s::up_wings_skin>, ride::request<c2s::wings_skin_appear>},
};

/// The pieces that a ride wears beside its own level.
constexpr i64 assistPlaces = 5;
struct AssistOpening {
  bool open = false;
  i64 stage = 0;  // that opens it
};
AssistOpening assistEquip_checkOpen(i64 slot, i64 level);
/// A piece of the bag that would be better in that place than what is there, if its owner may wear it.
Found<Item> getCanPutOnEquip(const Grower& who, const RideKind& ride, i64 slot);
struct RideData {
  i64 level, level_up_item, level_up_nums, req_level, attribute_id, skin_id;
};

/// The page of a ride: its level, the step to the next one, and what it wears.
struct Ride {
  struct Kind : GrowthKind {
    RideNo no;
    std::string_view name, star, litStar;  // pictures
    i64 sources;                           // of pieces to wear
    const RideKind& ride() const { return rides[no]; }
  };
  static constexpr std::string_view mounts = "jinjie_horsename%s.png", wings = "jinjie_wingname%s.png";
  static constexpr Kind kinds[] = {
      {{"HeroHorseView", 100042300, true}, HeroMount, mounts, "jinjie_zm_n.png", "jinjie_zm_s.png", 10253},
      {{"HeroWingView", 100042200, true}, HeroWings, wings, "jinjie_ym_n.png", "jinjie_ym_s.png", 10252},
      {{"HorseView", 100041100}, RoleMount, mounts, "jinjie_zm_n.png", "jinjie_zm_s.png", 10253},
      {{"WingView", 100042100}, RoleWings, wings, "jinjie_ym_n.png", "jinjie_ym_s.png", 10252},
  };
  struct Place {
    i64 place = 0;
    AssistOpening opening;
    Item worn, offered;  // without a type: nothing
    bool operator==(const Place& o) const { return worn == o.worn && offered == o.offered && opening.open == o.opening.open; }
  };
  std::vector<Step> steps;  // one
  i64 look, stage, star;
  std::vector<Place> places;

  Ride(const Grower& who, const Kind& kind);
  bool operator==(const Ride&) const = default;
  bool canDress() const {
    return std::ranges::any_of(places, [](auto& p) { return p.opening.open && p.offered.item_type; });
  }
};

struct RideSkinData {
  i64 id, level, req_item, req_item_nums, attribute_id, look, magic_type, magic_level;
  std::string_view name;
};
/// The wings that the player or the hero bears: a skin, or those of their level; 0: none.
i64 wingsOf(const PlayerFacts& player, bool hero);

/// The skins of a ride, each of which is raised on its own and gives its attributes, worn or not.
struct RideSkins {
  struct Kind : GrowthKind {
    RideNo no;
    i64 sources;
    const RideKind& ride() const { return rides[no]; }
  };
  static constexpr Kind kinds[] = {
      {{"HeroHorseHuan", 0, true}, HeroMount, 10243},
      {{"HeroWingHuan", 0, true}, HeroWings, 10244},
      {{"HorseHuan", 100041300}, RoleMount, 10243},
      {{"WingHuan", 100041400}, RoleWings, 10244},
  };
  struct Skin : Step {
    i64 id = 0, look = 0, each = 0;  // each: the attributes that a level adds
    i64 magic_type = 0, magic_level = 0;
    std::string_view name{};
    bool shown = false;
    bool operator==(const Skin&) const = default;
  };
  std::vector<Skin> steps;
  RideSkins(const Grower& who, const Kind& kind);
  bool operator==(const RideSkins&) const = default;
};

/// Pieces that are made where there is none yet and then raised one by one: those of the rides, and of combined attacks.
struct AssistPieces {
  static constexpr int none = -1;
  struct Kind : GrowthKind {
    int no;  // of the ride, or none
    PackageType package;
    ItemSort sort;
    i64 help, sources;
    bool leads;  // who lacks material is led to its sources
  };
  static constexpr Kind kinds[] = {
      {{"HeroHorseEquipView", 0, true}, HeroMount, PACKAGE_TYPE_HERO_HORSE, ITEM_SORT_HORSE, 440, 10232, false},
      {{"HeroWingEquipView", 0, true}, HeroWings, PACKAGE_TYPE_HERO_WINGS, ITEM_SORT_WINGS, 441, 10233, false},
      {{"MountSynthesis"}, RoleMount, PACKAGE_TYPE_HORSE, ITEM_SORT_HORSE, 507, 10233, true},
      {{"WingSynthesis"}, RoleWings, PACKAGE_TYPE_WINGS, ITEM_SORT_WINGS, 508, 10233, true},
      {{"WingSynthesis2", 0, true}, HeroWings, PACKAGE_TYPE_HERO_WINGS, ITEM_SORT_WINGS, 514, 10233, true},
      {{"HjSynthesis"}, none, PACKAGE_TYPE_HJZB, ITEM_SORT_HJZB, 519, 10451, true},
  };
  struct Piece : Step {
    i64 item_id = 0, item_type = 0, target = 0;  // what is worn, and what comes of it
    std::string opens{};                         // "英雄翅膀2阶"
    bool isOpen = true;
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> steps;
  bool hasFull = false;  // of the combo set, whose full pieces aren't listed
  AssistPieces(const Grower& who, const Kind& kind);
  bool operator==(const AssistPieces&) const = default;
};
