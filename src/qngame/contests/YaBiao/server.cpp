#include "localserver/belongings.h"
#include "localserver/car.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/contests/YaBiao/Escort.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"

namespace {
constexpr MapCell depot{76, 55};

/// The place of the player's cart. It stays there while the player is elsewhere.
struct CartPlace {
  MapCell at;
};
const Kept<CartPlace> cartPlace{"CartPlace"};

const KeptNumbers numbers{MODULE_TYPE_YABIAO};

void goToCart(Session& s) { World(s).enterMap(mainTown, s.character.part<CartPlace>().at); }
/// Notes where the cart stands, and puts it there again when the player is back in the town.
const OnTick carts{OnTick::Features, [](Session& s) {
                     const auto cart = Escort(ServerPlayer(s)).cart;
                     if (!cart || World(s).getMap() != mainTown) return;
                     auto& at = s.character.part<CartPlace>().at;
                     if (const auto now = Car(s).place())
                       at = *now;
                     else
                       Car(s).add(cart->look(), at);
                   }};

const Answer<c2s::start_escort> start{[](Session& s, const c2s::start_escort& m) {
  if (const Can can = Escort(ServerPlayer(s)).canTake(m.cart); !can) return s.refuse(can);
  if (World(s).refusesTravel()) return;
  countToday(s, escortsOfTheDay, table<CarriageData>().find(m.cart)->consume);
  numbers.set(s, ESCORT_CART, m.cart);
  s.character.part<CartPlace>().at = depot;
  goToCart(s);
}};
const Answer<c2s::return_to_cart> back{[](Session& s, const c2s::return_to_cart&) {
  if (Escort(ServerPlayer(s)).cart && !World(s).refusesTravel()) goToCart(s);
}};
const Answer<c2s::hand_in_cart> handIn{[](Session& s, const c2s::hand_in_cart&) {
  constexpr i64 near = 4;
  const Escort now(ServerPlayer{s});
  const auto cart = now.cart;
  const auto master = getNpc(NpcViewConst::escortMaster);
  const auto at = Car(s).place();
  if (!cart) return;
  if (!at || cellsBetween(*at, {master->posx, master->posy}) > near) return s.refuse("镖车距离太远");
  Car(s).remove();
  numbers.set(s, ESCORT_CART, 0);
  givePrizes(s, now.prizeOf(*cart));
  countGoal(s, EscortsDone);
  if (!now.left) World(s).leaveTown();  // after the last escort of the day, the player goes back to hunt
}};
}  // namespace
