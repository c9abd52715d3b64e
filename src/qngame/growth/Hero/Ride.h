#pragma once
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/growth/Step.h"

/// A ride is a mount or a pair of wings. The player and the hero have one of each, and the four differ only in a row of `rides`.
struct RideState {
  i64 level = 0, shown = 0;  // shown: the skin that the ride wears
  List skins{}, skinLevels{};
  i64 levelOf(i64 skin) const;
  i64 stage() const { return std::max<i64>((level + 9) / 10, 1); }  // a stage has ten levels
  i64 star() const { return level ? (level - 1) % 10 + 1 : 0; }
};
/// A ride's state, as the server has sent it, and the requests about the ride.
struct RideMessages {
  RideState (*state)(const PlayerFacts&);
  void (*advance)();
  void (*raiseSkin)(i64 skin);
  void (*showSkin)(i64 skin);  // 0 hides the skin
};
template <class Info, class Advance, class RaiseSkin, class ShowSkin>
constexpr RideMessages rideMessages{
    .state = [](const PlayerFacts& player) -> RideState {
      const Info& ride = player.told<Info>();
      return {ride.level, ride.horse_id, ride.skin_ids, ride.skin_lvs};
    },
    .advance = [] { send<Advance>(); },
    .raiseSkin = [](i64 skin) { send<RaiseSkin>(skin); },
    .showSkin = [](i64 skin) { send<ShowSkin>(skin); },
};
struct RideKind {
  bool hero, wing;
  std::string_view levels;  // the name of a table
  PackageType pieces;       // where the ride's pieces are worn
  i64 material;
  RideMessages messages;
  RideState state(const PlayerFacts& player) const { return messages.state(player); }
  std::string_view skins() const { return wing ? "WingsSkinData" : "HorseSkinData"; }  // the name of a table
  i64 plainLook() const { return wing ? 30001 : 40001; }
  std::string_view owner() const { return hero ? "英雄" : "主角"; }
  std::string_view name() const { return wing ? "翅膀" : "坐骑"; }
  ItemSort sort() const { return wing ? ITEM_SORT_WINGS : ITEM_SORT_HORSE; }
  ItemSort guards() const { return wing ? ITEM_SORT_WARD_WINGS : ITEM_SORT_WARD_HORSE; }
};
enum RideNo : int { HeroMount, HeroWings, RoleMount, RoleWings };
inline constexpr RideKind rides[] = {
    {.hero = true,
     .wing = false,
     .levels = "HeroHorseData",
     .pieces = PACKAGE_TYPE_HERO_HORSE,
     .material = 60021032,
     .messages = rideMessages<s2c::hero_horse_info, c2s::hero_horse_advance, c2s::hero_up_horse_skin, c2s::hero_horse_skin_appear>},
    {.hero = true,
     .wing = true,
     .levels = "HeroWingsData",
     .pieces = PACKAGE_TYPE_HERO_WINGS,
     .material = 60161002,
     .messages = rideMessages<s2c::hero_wings_info, c2s::hero_wings_advance, c2s::hero_up_wings_skin, c2s::hero_wings_skin_appear>},
    {.hero = false,
     .wing = false,
     .levels = "HorseData",
     .pieces = PACKAGE_TYPE_HORSE,
     .material = 60021031,
     .messages = rideMessages<s2c::horse_info, c2s::horse_advance, c2s::up_horse_skin, c2s::horse_skin_appear>},
    {.hero = false,
     .wing = true,
     .levels = "WingsData",
     .pieces = PACKAGE_TYPE_WINGS,
     .material = 60161001,
     .messages = rideMessages<s2c::wings_info, c2s::wings_advance, c2s::up_wings_skin, c2s::wings_skin_appear>},
};

/// The number of pieces that a ride can wear.
constexpr i64 assistPlaces = 5;
struct AssistOpening {
  bool open = false;
  i64 stage = 0;  // the ride needs this stage to open the place
};
AssistOpening assistEquip_checkOpen(i64 slot, i64 level);
/// The best piece in the bag for that place; nothing if it is no better than the worn one.
Found<Item> getCanPutOnEquip(const Grower& who, const RideKind& ride, i64 slot);
struct RideData {
  i64 level, level_up_item, level_up_nums, req_level, attribute_id;
  i64 skin_id;  // a look, not one of the skins
};

/// By how many percent a full suit of guards raises the attributes of the hero's ride, for each stage of the suit.
constexpr std::array<i64, 10> guardShares{3, 6, 10, 15, 20, 26, 32, 40, 50, 60};
inline i64 guardShareOf(i64 stage) { return stage >= 1 ? valueAt(guardShares, size_t(stage - 1)) : 0; }

/// The page of a ride: its level, its next step, and the pieces that it wears.
struct Ride {
  struct Kind : GrowthKind {
    RideNo no;
    const RideKind& ride() const { return rides[no]; }
  };
  static constexpr Kind kinds[] = {
      {{"HeroHorseView", 100042300, OfHero}, HeroMount},
      {{"HeroWingView", 100042200, OfHero}, HeroWings},
      {{"HorseView", 100041100}, RoleMount},
      {{"WingView", 100042100}, RoleWings},
  };
  struct Place {
    i64 place = 0;
    AssistOpening opening;
    Item worn;     // without an item_type if the place is empty
    Item offered;  // a better piece in the bag; without an item_type if there is none
    bool operator==(const Place& o) const { return worn == o.worn && offered == o.offered && opening.open == o.opening.open; }
    bool isSame(const Place& o) const { return place == o.place; }
  };
  std::vector<Step> steps;  // always one
  i64 look, stage, star;
  std::vector<Place> places;

  Ride(const Grower& who, const Kind& kind);
  bool operator==(const Ride&) const = default;
  bool canDress() const {
    return std::ranges::any_of(places, [](auto& p) { return p.opening.open && p.offered.item_type; });
  }
};

struct RideSkinData {
  static constexpr std::string_view rowNumber = "level";
  i64 id, level, req_item, req_item_nums, attribute_id, look, magic_type, magic_level;
  i64 explain_color;  // in a skin's first row: 6 marks a special one
};
/// The model of the mount or wings that others see: that of the shown skin, otherwise that of the ride's level. 0 without a ride.
i64 rideLookOf(const PlayerFacts& player, RideNo no);
inline i64 wingsOf(const PlayerFacts& player, bool hero) { return rideLookOf(player, hero ? HeroWings : RoleWings); }

/// The skins of a ride. Each is raised separately, and gives its attributes even if it isn't shown.
struct RideSkins {
  struct Kind : GrowthKind {
    RideNo no;
    const RideKind& ride() const { return rides[no]; }
  };
  static constexpr Kind kinds[] = {
      {{"HeroHorseHuan", 100042400, OfHero}, HeroMount},
      {{"HeroWingHuan", 100042500, OfHero}, HeroWings},
      {{"HorseHuan", 100041300}, RoleMount},
      {{"WingHuan", 100041400}, RoleWings},
  };
  struct Skin : Step {
    i64 id = 0;
    i64 look = 0;         // at the skin's level
    i64 pictures = 0;     // the number in the names of the skin's pictures: its look at the first level
    i64 levelAttrId = 0;  // id of the attributes that each level adds
    i64 magic_type = 0, magic_level = 0;
    std::string_view name{};
    bool shown = false, special = false;
    bool operator==(const Skin&) const = default;
  };
  std::vector<Skin> steps;
  RideSkins(const Grower& who, const Kind& kind);
  bool operator==(const RideSkins&) const = default;
};
