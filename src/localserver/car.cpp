/*
 * Puts the player's escort cart among the beings on the map and moves it by one step for each
 * order of the client that it accepts. Orders name the cart by its id, while place() and remove()
 * go by its kind.
 */
#include "localserver/car.h"

#include "localserver/behaviour.h"
#include "localserver/population.h"
#include "localserver/worldstate.h"

static constexpr auto isCar = [](const auto& being) { return being.info.kind == ACTOR_CAR; };

i64 Car::add(i64 look, MapCell near) {
  const auto at = freeNear(near, 1);
  Population(session).add({.kind = ACTOR_CAR,
                           .name = session.character.name + "的镖车",
                           .pos_x = at.x,
                           .pos_y = at.y,
                           .hp = 1000,
                           .max_hp = 1000,
                           .look = look,
                           .owner_id = session.character.id});
  // Read at once, since whatever is added next, such as a trap, raises lastId.
  return state.lastId;
}
std::optional<MapCell> Car::place() const {
  const auto car = std::ranges::find_if(state.beings, isCar);
  return car == state.beings.end() ? std::nullopt : std::optional(car->cell());
}
void Car::remove() {
  for (auto& b : state.beings)
    if (isCar(b) && b.seen) tell(s2c::role_disappear{b.info.role_id});
  std::erase_if(state.beings, isCar);
}
void Car::move(const c2s::car_move& m) {
  constexpr double carStep = 0.4, early = 0.05;  // early: by how many seconds the next order may come too soon
  auto* car = find(m.car_id);
  if (!car || !isCar(*car) || state.now < car->actsAt) return;
  if (m.direction < 0 || m.direction >= DIRECTION_NIL) return;
  Behaviour(session).step(*car, cellBeside(car->cell(), Direction(m.direction)), carStep);
  // After a step at 10.0 the next order counts from 10.35, so one that arrives slightly early
  // isn't dropped.
  car->actsAt = state.now + carStep - early;
}
