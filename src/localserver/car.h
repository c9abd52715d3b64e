#pragma once
#include "localserver/worldpart.h"

namespace c2s {
struct car_move;
}  // namespace c2s

/// The player's escort cart.
class Car : WorldPart {
 public:
  using WorldPart::WorldPart;
  i64 add(i64 look, MapCell near);  // returns its id
  std::optional<MapCell> place() const;
  void move(const c2s::car_move& m);
  void remove();
};
