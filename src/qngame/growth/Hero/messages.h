#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"

/// Messages about which hero the player has. A look is job * 10 + sex.
namespace s2c {
struct s2c_hero_look {  // replaces all earlier data of the hero; look 0: the player has none
  static constexpr MsgId id{228};
  i64 look;
};
struct s2c_hero_id {
  static constexpr MsgId id{231};
  i64 hero_id;
};
struct s2c_resel_hero_look {  // the hero has got another job or sex
  static constexpr MsgId id{275};
  i64 look;
};
struct s2c_hero_lock_state {
  static constexpr MsgId id{1010};
  i64 lock_target_id;  // the enemy that the hero fights; 0: none
};
struct active_hero_succ {};
}  // namespace s2c
namespace c2s {
struct raise_ride_star {
  i64 ride, place;  // ride: a RideNo
};
struct active_hero {
  i64 look;
};
struct resel_hero {
  i64 look;
};
}  // namespace c2s
namespace Open {
struct guide_force_hero {
  i64 look = 0;  // the look of the new hero
};
}  // namespace Open
namespace Ask {
struct stopRoute {  // pauses auto-battle while the player reads a window; among monsters, it fights on
  using Answer = void;
};
}  // namespace Ask
namespace Event {
struct HeroPageChange {};  // a page of worn equipment was chosen (HeroController::EquipPage)
}  // namespace Event

/// Mounts and wings of the player and the hero: the four records have the same fields.
namespace s2c {
struct hero_horse_info {
  static constexpr MsgId id{354};
  i64 level = 0, horse_id = 0;  // horse_id: the skin that the mount shows
  bool uplevel = false;         // whether the ride has just risen
  List skin_ids, skin_lvs;
};
struct hero_wings_info {
  static constexpr MsgId id{355};
  i64 level = 0, horse_id = 0;
  bool uplevel = false;
  List skin_ids, skin_lvs;
};
struct ride_stars {
  List stars;  // of the places where rides wear their pieces: five for each RideNo
};
struct horse_info {
  i64 level = 0, horse_id = 0;
  bool uplevel = false;
  List skin_ids, skin_lvs;
};
struct wings_info {
  i64 level = 0, horse_id = 0;
  bool uplevel = false;
  List skin_ids, skin_lvs;
};
}  // namespace s2c
namespace c2s {
struct hero_horse_advance {
  static constexpr MsgId id{10427};
};
struct hero_up_horse_skin {
  static constexpr MsgId id{10428};
  i64 skin_id;
};
struct hero_horse_skin_appear {  // skin_id 0 hides the skin
  static constexpr MsgId id{10429};
  i64 skin_id;
};
struct hero_wings_advance {
  static constexpr MsgId id{10430};
};
struct hero_up_wings_skin {
  static constexpr MsgId id{10431};
  i64 skin_id;
};
struct hero_wings_skin_appear {
  static constexpr MsgId id{10432};
  i64 skin_id;
};
struct horse_advance {};
struct up_horse_skin {
  i64 skin_id;
};
struct horse_skin_appear {
  i64 skin_id;
};
struct wings_advance {};
struct up_wings_skin {
  i64 skin_id;
};
struct wings_skin_appear {
  i64 skin_id;
};
}  // namespace c2s
namespace Open {
struct HeroAllAttrView {  // the attributes of all skins of a ride together
  int ride = 0;           // a RideNo
  i64 skin = 0;           // the chosen one, whose attributes are named while no skin is active; 0: the first
};
struct HeroJinjiSHView {  // the guards of the hero's mount or wings
  bool wing = false;
};
struct HeroSHActiveView {        // announces a complete suit of guards
  i64 suitType = 27, level = 1;  // suitType: their ItemSort
};
struct ride_huanActive {  // shows a new look of a mount, a pet or the like
  i64 look = 0;
  std::string title = "激活成功", name{};
  std::string nameImage{}, description{};  // pictures, if the owner has brought them: in place of the name, and below it
};
struct HeroAttrView {  // all attributes of a character
  bool hero = true;
};
}  // namespace Open
