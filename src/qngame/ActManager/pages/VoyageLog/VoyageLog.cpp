/*
 * Turns the goals table into deals, each with its progress and claim, from the lasting or the
 * nightly counters.
 */
#include "qngame/ActManager/pages/VoyageLog/VoyageLog.h"

static i64 featOf(std::string_view name) {
  // Same order as the Feat enum, because the index is added to the first feat's key: "days" reads
  // Done + 2.
  constexpr std::array<std::string_view, 3> names{"kills", "bosses", "days"};
  const auto at = std::ranges::find(names, name);
  if (at == names.end()) throw Error(text("a voyage knows no feat %s", name));
  return at - names.begin();
}

VoyageLog::VoyageLog(const Act& act) {
  for (auto& conf : act.table<Conf>("goals")) {
    const i64 done = act.number(act.keys[conf.daily ? DoneTonight : Done] + featOf(conf.feat));
    goals.push_back({act.prize(conf.id, done >= conf.need, conf.goods, act.keys[conf.daily ? TakenTonight : Taken], conf.id), &conf,
                     std::min(done, conf.need)});
  }
}
