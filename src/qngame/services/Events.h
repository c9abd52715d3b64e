/*
 * Defines plain structs that are sent as events: the type of the struct says what has happened,
 * and its fields say to which package, attribute or option.
 */
#pragma once
// clang-format off: one message a line
#include "qngame/services/Item.h"

namespace Event {
struct UpdateItemEnd {
  PackageType package_type;
  std::vector<Item> items{};
};
struct BagMoudel_SynchroEnd {
  PackageType package_type;
};
struct UpdateItemEventType {
  ItemKind type;
  Item value{};
};
struct PlayerDataUpdate {
  RoleAttribute key;
  i64 value = 0;
};
struct HeroDataUpdate {
  RoleAttribute key;
  i64 value = 0;
};
struct OPTION_SUC {
  int opt_id;
};
struct TIP_NOVIECE {
  int tip_type;
  std::optional<i64> value{};
};
}  // namespace Event
