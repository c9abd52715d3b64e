#pragma once
#include "core/net/message.h"
#include "qngame/shared/growth/Step.h"

namespace c2s {
struct up_god_power_lv {};
}  // namespace c2s

struct GodPowerData {
  i64 level, req_item_type, req_item_num, req_lh_level, user_attr_id, hero_attr_id, magic_type, magic_level, add_sl_limit;
  /// Id of the attributes for that job; the columns have the ids without a job.
  i64 attributesFor(bool hero, i64 job) const { return (hero ? hero_attr_id : user_attr_id) + 10000 * job; }
};
/// God power is a level that is raised with pills. Each level needs a certain samsara level.
struct GodPower {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"PanGuShenLiView", 100630000}}};
  std::vector<Step> steps;  // always one
  i64 samsara = 0;          // the player's samsara level

  explicit GodPower(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const GodPower&) const = default;
};
