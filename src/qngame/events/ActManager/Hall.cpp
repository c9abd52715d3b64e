#include <cmath>

#include "core/data/config.h"
#include "core/data/time.h"
#include "qngame/events/ActManager/ActManagerController.h"

namespace {
/// A page of the activity hall. Its entry in ActivityConf_SCRIPT.table contains its offers and its days.
struct ActHallData {
  i64 id;
  std::string_view view, title;
  i64 script, row;           // row: the number of its entry in ActivityConf_SCRIPT.table
  std::optional<i64> merge;  // the number of merges after which the page is open, see isAfterMerge(); if absent, any number
  i64 module;
  std::span<const i64> keys;
  std::optional<i64> shop;
};
constexpr i64 badges = 100350000;  // the page with the id n has the badge badges + n

const Value& confOf(const ActHallData& row) {
  struct Known : std::map<i64, const Value*> {};
  auto& conf = derived<Known>()[row.id];
  if (!conf) conf = &the<ConfigManager>().handWrittenTable(text("ActivityConf_%s", row.script))[row.row];
  return *conf;
}

/// A day in the life of a server, counted from its opening or from its last merge.
struct ServerDay {
  static constexpr i64 ever = std::numeric_limits<i64>::max();
  i64 merges = 0, day = 0;
  /// Reads a day as tables write it: 12 is the server's twelfth day, 2005 the fifth day from its second merge on. 999 and 2999 never come.
  static ServerDay of(i64 written) {
    constexpr i64 merge = 1000, noEnd = 999;
    const i64 day = written % merge;
    return {written / merge, day == noEnd ? ever : day};
  }
  auto operator<=>(const ServerDay&) const = default;
  double begins(const GameData::Calendar& dates) const {
    return Time::getZoreTime(double(merges ? dates.merge : dates.open)) + double(day - 1) * Time::day;
  }
  double ends(const GameData::Calendar& dates) const { return day == ever ? Act::forEver : ServerDay{merges, day + 1}.begins(dates); }
};
/// Some acts come back in stages, each with days and tables of its own.
struct ActStage {
  i64 id;
  ServerDay first, last;
};
std::vector<ActStage> stagesOf(const Value& table) {
  std::vector<ActStage> stages;
  const auto add = [&](i64 id, const Value& days) {
    stages.push_back({id, ServerDay::of(days[1].number()), ServerDay::of(days[2].number())});
  };
  const auto& all = table.entries();
  for (auto& days : all.list) add(std::ssize(stages) + 1, days);
  for (auto& [id, days] : all.numbered) add(id, days);
  return stages;
}
/// Whether a page is open after that many merges. The pages of the last merge in the table are also open after all later merges.
bool isAfterMerge(const ActHallData& row, i64 merges) {
  i64 lastMerge = 0;
  for (auto& any : table<ActHallData>().all()) lastMerge = std::max(lastMerge, any.merge.value_or(0));
  return !row.merge || *row.merge == std::min(lastMerge, merges);
}
/// Today, as the days of these stages are counted. The stages for the last merge among them come again after each later merge, so a later
/// merge counts as that one.
ServerDay todayFor(const std::vector<ActStage>& stages, const GameData::Calendar& dates, double now) {
  const i64 lastMerge = std::ranges::max(stages, {}, &ActStage::first).first.merges;  // 0: all stages belong to the time before merges
  const ServerDay firstDay{dates.mergeCount, 1};
  const i64 merges = lastMerge ? std::min(lastMerge, dates.mergeCount) : dates.mergeCount;
  return {merges, i64(now - firstDay.begins(dates)) / Time::day + 1};
}
/// The stage on that day. If there are several, the one that began last counts.
std::optional<ActStage> stageOn(ServerDay today, std::vector<ActStage> stages) {
  std::erase_if(stages, [today](auto& stage) { return today < stage.first || stage.last < today; });
  return stages.empty() ? std::nullopt : std::optional(std::ranges::max(stages, {}, &ActStage::first));
}
/// Stages may repeat in rounds until the next merge. After m merges, round n (from 0) has the number (m + 1) * firstRound + n.
constexpr i64 firstRound = 10000;
std::optional<ActStage> stageOfRound(i64 number, const Value& loops) {
  const i64 afterMerge = number / firstRound - 1, round = number % firstRound;  // round: from 0
  const Value& loop = loops[afterMerge];
  if (!loop) return {};
  const i64 days = loop["round_days"].number();
  const Value& order = loop["round_stage"];
  const i64 stage = order[round % std::ssize(order.list()) + 1].number();
  const auto [merges, begin] = ServerDay::of(loop["begin_day"].number());
  const i64 last = begin + (round + 1) * days - 1;
  return ActStage{stage, {merges, last - days}, {merges, last}};  // the day before the round counts as its first day
}
/// The number of the round on that day; 0 if there is none.
i64 roundOn(ServerDay today, const Value& loops) {
  const Value& loop = loops[today.merges];
  if (!loop) return 0;
  const i64 passed = today.day - ServerDay::of(loop["begin_day"].number()).day;  // days since the first round began
  if (passed < 0) return 0;
  return (today.merges + 1) * firstRound + passed / loop["round_days"].number();
}
/// The act's current stage, as the server says. If the server says nothing, it depends on the day.
std::optional<ActStage> currentStage(const Act& act, const std::vector<ActStage>& stages, const GameData::Calendar& dates) {
  const Value& loops = act["x_round_cfg"];
  const i64 stageKey = act.module == MODULE_TYPE_RXQB_DATA ? 1 : 0;  // 1 only in the module of the treasure draw
  i64 number = act.number(stageKey);                                 // of a stage or, from firstRound on, of a round
  if (!number) {
    const ServerDay today = todayFor(stages, dates, act.player->now());
    if (const auto stage = stageOn(today, stages)) return stage;
    number = roundOn(today, loops);
  }
  const auto round = number < firstRound ? std::nullopt : stageOfRound(number, loops);
  const auto stage = std::ranges::find(stages, round ? round->id : number, &ActStage::id);
  if (stage == stages.end()) return {};  // also for the number 0, which means that the event pauses
  return round ? *round : *stage;
}
void findStage(Act& act, const GameData::Calendar& dates) {
  const auto stages = stagesOf(act["x_stage_cfg"]);
  const auto now = currentStage(act, stages, dates);
  act.stage = now ? now->id : stages.front().id;  // while the act is closed, its page shows the first stage
  if (now) {
    act.begin = now->first.begins(dates);
    act.end = now->last.ends(dates);
  }
}
/// Finds the days of an act without stages. They are counted from the server's opening, its last merge, or the start of its cross server.
void findDays(Act& act, const GameData::Calendar& dates) {
  enum TimeType { SinceOpening = 1, SinceMerge };
  const i64 type = act["time_type"].number(SinceOpening);
  i64 since = dates.cross;
  if (type == SinceOpening) since = dates.open;
  if (type == SinceMerge) since = dates.merge;
  if (!since) return;  // there was no merge yet, or there is no cross server: the act stays closed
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
  if (conf["x_stage_cfg"])
    findStage(act, dates);
  else
    findDays(act, dates);
  if (const Value& titles = conf["left_page_title"]) act.title = titles[act.stage].text();
  act.open = isAfterMerge(row, dates.mergeCount) && act.begin <= player.now() && player.now() < act.end;
  return act;
}

/// The beginning of the week in which the act opened. Weeks are counted from the last merge, or for earlier acts from the server's opening.
double weekOf(const Act& act) {
  const auto dates = act.player->calendar();
  const double merge = dates.merge ? Time::getZoreTime(double(dates.merge)) : Act::forEver;
  const double first = act.begin >= merge ? merge : Time::getZoreTime(double(dates.open)), week = 7 * Time::day;
  return first + std::floor((act.begin - first) / week) * week;
}
/// Adds the pages in the order of their tabs: those of the latest week first, and shops behind all others.
void addPages(const PlayerFacts& player, std::vector<Act>& acts) {
  for (const bool shops : {false, true}) {
    const size_t first = acts.size();
    for (auto& row : table<ActHallData>().all())
      if (row.shop.has_value() == shops) protect(row.view, [&] { acts.push_back(actOf(row, player)); });
    std::ranges::stable_sort(acts.begin() + i64(first), acts.end(), std::greater(), weekOf);
  }
}
const ActSource hall{1, addPages};

void addBadges() {
  std::set<i64> known;
  for (auto& row : table<ActHallData>().all()) {
    if (!known.insert(row.id).second) throw Error(text("ActHallData has two rows with the id %s", row.id));
    if (!ActRules::of(row.view))
      report(row.view, Error(text("row %s of ActHallData names this view, but there is no such ActView", row.id)));
    the<ActManagerController>().addBadge(badges + row.id);
  }
}
const LoadingStep badgesOfTheHall{LoadingStep::AllControllers + 1, "badges of the activity hall", addBadges};
}  // namespace

const Value& confOfPage(i64 id, i64 festival) {
  if (festival)
    for (auto& page : getFestivalTable(festival)["modules"].list())
      if (page["type"].number() == id) return page;
  const auto all = table<ActHallData>().all();
  const auto row = std::ranges::find(all, id, &ActHallData::id);
  if (row == all.end()) throw Error(text("ActHallData has no page %s", id));
  return confOf(*row);
}
