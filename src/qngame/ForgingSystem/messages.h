/*
 * Defines the data passed between server, controller and pages: s2c holds what the server reports,
 * c2s what the client requests, Event what the controller announces, and Open what a view is
 * opened with. Role and hero mostly have separate message types, so the type tells whom a message
 * concerns.
 */
#pragma once
#include "core/net/message.h"
#include "qngame/Hud/messages.h"
#include "qngame/shared/common/GameConsts.h"

namespace ChatViewTips {
constexpr HudIcon equip_lucky{2};
}

namespace s2c {
struct addition_info {
  List level;
  i64 suit_level;
};
struct hero_addition_info {
  static constexpr MsgId id{353};
  List level;
  i64 suit_level;
};
struct item_addtion_result {
  i64 result;
};
struct spirit_etc {
  i64 role_id = 0;
  List levels;
  i64 suit_level = 0;
};
struct hero_spirit_etc {
  i64 role_id = 0;
  List levels;
  i64 suit_level = 0;
};
struct item_merge_succ {};
struct user_sx_addition_info {
  static constexpr MsgId id{358};
  i64 role_id;
  // Parallel lists: levels[i] belongs to poss[i], and a missing level is read as 0.
  List poss, levels;
};
struct hero_sx_addition_info {
  static constexpr MsgId id{359};
  i64 role_id;
  List poss, levels;
};
}  // namespace s2c

namespace c2s {
struct addition_equip_level {
  // From 1 to 10, or 0 for everything worn.
  i64 part;
};
struct hero_addition_equip_level {
  i64 part;
};
struct up_addition_suit {};
struct hero_up_addition_suit {};
struct infuse_sp {
  i64 grid;
};
struct hero_infuse_sp {
  i64 grid;
};
}  // namespace c2s

namespace Event {
struct GET_SPIRIT_INOBJECTION {
  // Refers to the message being handled, so a listener that needs it later must copy it.
  const s2c::spirit_etc& record;
};
struct EnhancedLevels {
  PackageType package;
  List raised;  // the parts whose level rose
};
struct EnhancedResult {
  i64 result;  // of an attempt: 0 unchanged, 1 risen, 2 dropped
};
struct SpiritChanged {  // infusion levels
  PackageType package;
};
struct FusionDone {};
struct ZodiacJudged {};  // the zodiac red dots were computed anew
}  // namespace Event

namespace Open {
struct EnhancedSuitView {
  PackageType package = PACKAGE_TYPE_EQUIP_NORMAL;
};
}  // namespace Open
