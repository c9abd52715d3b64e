#include "core/data/config.h"
#include "core/data/time.h"
#include "qngame/events/ActManager/ActManagerController.h"

namespace {
/// A page of the hall. Its entry in the hand-written table says from when to when it is there.
struct ActHallData {
  i64 id;
  std::string_view view, title;
  i64 script, row;           // of ActivityConf_SCRIPT.table
  std::optional<i64> merge;  // after so many merges of the server; absent: after any number
  i64 module;
  std::span<const i64> keys;
};
constexpr i64 badges = 100350000;

const Value& confOf(const ActHallData& row) { return the<ConfigManager>().literal(text("ActivityConf_%s", row.script))[row.row]; }

constexpr i64 day = 86400, merged = 1000;

i64 firstKeyOf(const Value& table) {
  const auto& all = table.entries();
  return all.list.empty() ? all.numbered.begin()->first : 1;
}
i64 stageHolding(const Value& stages, i64 today) {
  const auto holds = [today](const Value& days) { return days[1].number() <= today && today <= days[2].number(); };
  if (const Value& own = stages[today]; own && holds(own)) return today;
  const auto& all = stages.entries();
  if (const auto at = std::ranges::find_if(all.list, holds); at != all.list.end()) return at - all.list.begin() + 1;
  for (auto& [stage, days] : all.numbered)
    if (holds(days)) return stage;
  return 0;
}
/// Merges after the last one that a table tells of are like that one.
i64 mergesIn(const Value& stages, i64 merges) {
  i64 last = 0;
  const auto& all = stages.entries();
  for (auto& days : all.list) last = std::max(last, days[1].number() / merged);
  for (auto& [stage, days] : all.numbered) last = std::max(last, days[1].number() / merged);
  return last ? std::min(merges, last) : merges;
}
/// Stages that come round again and again. The server numbers their rounds from 10000 on, those of the second loop from 20000 on.
struct Round {
  static constexpr i64 first = 10000;
  i64 stage = 0, firstDay = 0, lastDay = 0;
  Round(i64 told, const Value& loops) {
    const Value& loop = loops[told / first - 1];
    const i64 round = told % first, days = loop["round_days"].number();
    stage = loop["round_stage"][round % std::ssize(loop["round_stage"].list()) + 1].number();
    lastDay = loop["begin_day"].number() + (round + 1) * days - 1, firstDay = lastDay - days;
  }
};
/// Some acts come back in stages, each with days and tables of its own. Days are told from the opening, or from the last merge with 1000
/// for each merge. The server says which stage it is; where it says nothing, it is the one of today's number, or whose days hold today.
void findStage(Act& act, const GameData::Calendar& dates) {
  const auto midnight = [](i64 moment) { return Time::getZoreTime(double(moment)); };
  const double since = midnight(dates.mergeCount ? dates.merge : dates.open);
  const i64 told = act.number(act.module == MODULE_TYPE_RXQB_DATA ? 1 : 0),
            today = mergesIn(act["x_stage_cfg"], dates.mergeCount) * merged + i64(act.player->now() - since) / day + 1;
  const auto beginOf = [&](i64 number) {
    return midnight(number > merged ? dates.merge : dates.open) + double((number % merged - 1) * day);
  };
  if (told >= Round::first) {
    const Round round(told, act["x_round_cfg"]);
    act.stage = round.stage, act.begin = beginOf(round.firstDay), act.end = beginOf(round.lastDay + 1);
    return;
  }
  constexpr i64 noEnd = 999;
  const Value& stages = act["x_stage_cfg"];
  act.stage = told ? told : stageHolding(stages, today);
  if (const Value& days = stages[act.stage]) {
    const i64 last = days[2].number();
    act.begin = beginOf(days[1].number()), act.end = last % merged == noEnd ? Act::forEver : beginOf(last + 1);
  } else
    act.stage = firstKeyOf(stages);  // closed, but there is something to look at
}
/// Others are there for a while after the opening or a merge.
void findDays(Act& act, const GameData::Calendar& dates) {
  enum TimeType { SinceOpening = 1, SinceMerge };
  const i64 type = act["time_type"].number(SinceOpening);
  const i64 since = type == SinceOpening ? dates.open : type == SinceMerge ? dates.merge : dates.cross;
  if (!since) return;
  act.begin = Time::getZoreTime(double(since)) + double(act["begin_time"].number(0));
  const Value& length = act["activity_time"];
  act.end = length ? act.begin + double(length.number()) : Act::forEver;
}
Act actOf(const ActHallData& row, const PlayerFacts& player) {
  const Value& conf = confOf(row);
  Act act{.player = &player,
          .id = row.id,
          .badge = badges + row.id,
          .script = row.script,
          .index = conf["new_index"].number(),
          .view = row.view,
          .title = row.title,
          .conf = &conf,
          .module = ModuleType(row.module),
          .keys = row.keys};
  const auto dates = player.calendar();
  (conf["x_stage_cfg"] ? findStage : findDays)(act, dates);
  act.open = (!row.merge || *row.merge == dates.mergeCount) && act.begin <= player.now() && player.now() < act.end;
  return act;
}

const ActSource hall{1, [](const PlayerFacts& player, std::vector<Act>& acts) {
                       const size_t first = acts.size();
                       for (auto& row : table<ActHallData>().all()) protect(row.view, [&] { acts.push_back(actOf(row, player)); });
                       std::ranges::stable_sort(acts.begin() + i64(first), acts.end(), std::greater(), &Act::begin);  // this week's first
                     }};
const LoadingStep badgesOfTheHall{LoadingStep::AllControllers + 1, "badges of the activity hall", [] {
                                    for (auto& row : table<ActHallData>().all()) the<ActManagerController>().addBadge(badges + row.id);
                                  }};
}  // namespace

const Value& confOfPage(i64 id, i64 festival) {
  if (festival)
    for (auto& page : getFestivalTable(festival)["modules"].list())
      if (page["type"].number() == id) return page;
  const auto all = table<ActHallData>().all();
  const auto row = std::ranges::find(all, id, &ActHallData::id);
  if (row == all.end()) throw Error(text("the activity hall has no page %s", id));
  return confOf(*row);
}
