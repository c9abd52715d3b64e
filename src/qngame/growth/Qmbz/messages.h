#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/GameConsts.h"

constexpr HudButton BUTTON_BOSSWANTED{4};

constexpr ModuleType MODULE_TYPE_COLLECT_EQUIP{82}, MODULE_TYPE_EX_COLLECT_EQUIP{83};

/// The equipment collection. Messages name pieces by their bits, and collections by their keys (see Collection.h).
namespace s2c {
struct collection_equip_recent_names {
  static constexpr MsgId id{10235};
  i64 equip_level;
  List equip_pos;
  std::vector<Written> names;  // the last player to find each piece; empty if nobody has
  bool is_ex;
};
struct collection_suit_recent_names {
  static constexpr MsgId id{10236};
  i64 equip_level, equip_prof;
  std::vector<Written> names;
};
struct collection_info {  // the player has found this piece for the first time
  static constexpr MsgId id{10237};
  i64 itemtype;
};
}  // namespace s2c
namespace c2s {
struct query_equip_collection_user {
  i64 key;
  bool diamond, extended;
};
struct take_equip_collection_prize {
  i64 key;
  List jobs, parts;  // part n belongs to job n of the list; part 0 stands for the suit of that job
  bool extended;
};
}  // namespace c2s
