#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Item.h"

namespace ChatViewTips {
constexpr HudIcon tulongEquip{3};
}

namespace s2c {
struct dragon_inherit_succ {  // a worn dragon-slayer piece now carries another ordinary piece
  static constexpr MsgId id{10222};
  i64 item_id;
};
}  // namespace s2c
namespace c2s {
struct item_inherit {  // lets a dragon-slayer piece carry the ordinary piece new_id, which is used up
  i64 item_id, new_id;
};
struct hero_item_inherit {
  i64 item_id, new_id;
};
}  // namespace c2s

constexpr ModuleType MODULE_TYPE_DRAGON_EQUIP_DATA{70}, MODULE_TYPE_FORMULE_DATA{75};
/// Key of MODULE_TYPE_FORMULE_DATA: the places for which the hero's first pieces have been made, stored like claimed prizes.
/// MODULE_TYPE_DRAGON_EQUIP_DATA stores the last level reached in each place.
enum FormulaData : int { FORMULA_HERO_DRAGON = 2 };

namespace Open {
struct LegendTuLongCL {  // shows what a piece is made of, and makes it
  i64 item_type = 13010010;
  bool hero = true;
};
struct LegendTuLongQuickCC {  // offers to let a worn dragon-slayer piece carry this ordinary one
  Item fresh{.item_type = 1051460};
  bool operator==(const LegendTuLongQuickCC&) const = default;
};
struct LegendTuLongSuc {  // shows a dragon-slayer piece that was put on
  Item item{.item_type = 13010010};
  bool inherited = false;  // whether it was worn already, and now carries another ordinary piece
  bool hero = false;       // whether the hero wears it
};
}  // namespace Open
