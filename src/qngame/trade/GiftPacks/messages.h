#pragma once
#include "core/ask/ask.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_BAFU_GIFT{27};

/// Packs of goods that each player may buy a few times: "@use,3,91,PAGE" opens a page of them. Ask::getBflbCount returns how many are left.
namespace Ask {
struct getBflbData {  // the packs of a kind, in their order
  using Answer = List;
  i64 kind = 0;
};
}  // namespace Ask

namespace Event {
struct GiftPackBought {  // the player has bought a pack on that page
  i64 page = 0;
  std::span<const i64> item_types{};
};
}  // namespace Event

/// Whether a link leads to a gift pack that is sold out; false for links that lead elsewhere. Two links lead to packs, each to those of one
/// kind. position: which of these is meant, from 1.
bool isPackSoldOut(i64 link, i64 position);

namespace c2s {
struct buy_gift_pack {
  i64 id;
};
}  // namespace c2s
