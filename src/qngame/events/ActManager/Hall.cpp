#include <cmath>

#include "core/data/config.h"
#include "core/data/time.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/shared/item/EquipController.h"

namespace {
/// A page of the activity hall. Its entry in ActivityConf_SCRIPT.table contains its offers and its days.
struct ActHallData {
  static constexpr std::string_view mayLack[] = {"level", "news"};
  i64 tab, id;
  std::string_view view, title;
  i64 script, row;           // row: the number of its entry in ActivityConf_SCRIPT.table
  std::optional<i64> merge;  // the number of merges after which the page is open, see isAfterMerge(); if absent, any number
  i64 module;
  std::span<const i64> keys;
  std::optional<i64> shop;
  std::optional<i64> level;  // the level that the player needs, as check_level() reads it
  std::optional<i64> news;   // 1: the page's badge is lit after each login until the player opens the page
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
/// Today, as the days of these stages are counted.
ServerDay todayFor(const std::vector<ActStage>& stages, const GameData::Calendar& dates, double now) {
  const ServerDay firstDay{dates.mergeCount, 1};
  const i64 day = i64(now - firstDay.begins(dates)) / Time::day + 1;
  const ActStage lastStage = std::ranges::max(stages, {}, &ActStage::first);
  const i64 lastMerge = lastStage.first.merges;
  if (lastMerge == 0) return {dates.mergeCount, day};  // stages for the time before merges never come again
  // If the last stages are for the second merge, they are held again after each further merge, which then counts as the second, too.
  return {std::min(lastMerge, dates.mergeCount), day};
}
/// The stage on that day. If there are several, the one that began last counts.
std::optional<ActStage> stageOn(ServerDay today, std::vector<ActStage> stages) {
  std::erase_if(stages, [today](auto& stage) { return today < stage.first || stage.last < today; });
  return stages.empty() ? std::nullopt : std::optional(std::ranges::max(stages, {}, &ActStage::first));
}
constexpr i64 firstRound = 10000;
/// Stages may repeat in rounds until the next merge. The number of a round says how many merges came before it, and which round it is since
/// the last of them, from 0. All rounds have greater numbers than the stages.
i64 numberOfRound(i64 merges, i64 round) { return (merges + 1) * firstRound + round; }
struct Round {
  i64 merges, round;  // as in numberOfRound()
};
Round roundOfNumber(i64 number) { return {.merges = number / firstRound - 1, .round = number % firstRound}; }
/// The stage that is held in the round with that number.
std::optional<ActStage> stageOfRound(i64 number, const Value& loops) {
  const auto [afterMerge, round] = roundOfNumber(number);
  const Value& loop = loops[afterMerge];
  if (!loop) return {};
  const i64 days = loop["round_days"].number();
  const auto& order = loop["round_stage"].list();
  if (order.empty()) return {};
  const i64 stage = order[size_t(round) % order.size()].number();
  const auto [merges, begin] = ServerDay::of(loop["begin_day"].number());
  const i64 firstDay = begin + round * days;
  const i64 lastDay = firstDay + days - 1;
  const i64 dayBefore = firstDay - 1;  // only makes act.begin a day early: the round itself begins on its first day
  return ActStage{stage, {merges, dayBefore}, {merges, lastDay}};
}
/// The number of the round on that day; 0 if there is none.
i64 roundOn(ServerDay today, const Value& loops) {
  const Value& loop = loops[today.merges];
  if (!loop) return 0;
  const i64 daysSinceFirstRound = today.day - ServerDay::of(loop["begin_day"].number()).day;
  if (daysSinceFirstRound < 0) return 0;
  return numberOfRound(today.merges, daysSinceFirstRound / std::max<i64>(1, loop["round_days"].number()));
}
/// The stage with that number or, from firstRound on, the stage of the round with that number. Nothing if there is none.
std::optional<ActStage> stageOfNumber(i64 number, const std::vector<ActStage>& stages, const Value& loops) {
  const auto round = number >= firstRound ? stageOfRound(number, loops) : std::nullopt;
  const auto stage = std::ranges::find(stages, round ? round->id : number, &ActStage::id);
  if (stage == stages.end()) return {};  // for example in a pause: it is a round with the id 0, which no stage has
  return round ? *round : *stage;        // a round repeats its stage on other days
}
/// The act's current stage, as the server says; 0 closes the act. Until the server has said anything, the stage depends on the day. Nothing
/// while the event pauses.
std::optional<ActStage> currentStage(const Act& act, const std::vector<ActStage>& stages, const GameData::Calendar& dates) {
  const Value& loops = act["x_round_cfg"];
  const i64 stageKey = act.module == MODULE_TYPE_RXQB_DATA ? 1 : 0;  // 1 only in the module of the treasure draw
  if (act.player->numbers(act.module).has(stageKey)) return stageOfNumber(act.number(stageKey), stages, loops);
  const ServerDay today = todayFor(stages, dates, act.player->now());
  if (const auto stage = stageOn(today, stages)) return stage;
  return stageOfNumber(roundOn(today, loops), stages, loops);
}
void setStage(Act& act, const GameData::Calendar& dates) {
  const auto stages = stagesOf(act["x_stage_cfg"]);
  if (stages.empty()) return;  // the act stays closed
  const auto now = currentStage(act, stages, dates);
  act.stage = now ? now->id : stages.front().id;  // while the act is closed, its page shows the first stage
  if (now) {
    act.begin = now->first.begins(dates);
    act.end = now->last.ends(dates);
  }
}
/// Some acts have a row of goods for each stage, which also says on which days the stage is.
bool hasRowsWithDays(const Value& conf) { return conf["awards"][1]["startDay"].isNumber(); }
void setStageByRow(Act& act, const GameData::Calendar& dates) {
  act.stage = 1;  // while the act is closed, its page shows the first row
  const Value& today = act.ofToday("awards");
  if (!today) return;
  act.stage = &today - act["awards"].list().data() + 1;
  const i64 merges = today["merge_times"].number(0) ? dates.mergeCount : 0;
  act.begin = ServerDay{merges, today["startDay"].number(0)}.begins(dates);
  const i64 daysLeft = today["endDay"].number(0) - act.dayForEnd(today) + 1;  // with today
  act.end = Time::getZoreTime(act.player->now()) + double(daysLeft) * Time::day;
}
/// The date from which an act without stages counts its days; 0 if there was no merge yet, or there is no cross server. Nothing for an act
/// that is always open.
std::optional<i64> dateToCountFrom(const Act& act, const GameData::Calendar& dates) {
  constexpr i64 opening = 1, merge = 2, crossServer = 3;
  const i64 type = act["time_type"].number(opening);
  if (type == opening) return dates.open;
  if (type == merge) return dates.merge;
  return type == crossServer ? std::optional(dates.cross) : std::nullopt;
}
/// Sets the days of an act without stages.
void setDays(Act& act, const GameData::Calendar& dates) {
  const auto since = dateToCountFrom(act, dates);
  if (!since) {
    act.end = Act::forEver;
    return;
  }
  if (!*since) return;  // the act stays closed
  const double firstMidnight = Time::getZoreTime(double(*since));
  act.begin = firstMidnight + double(act["begin_time"].number(0));
  const Value& length = act["activity_time"];
  act.end = length ? act.begin + double(length.number()) : Act::forEver;
}
Act actOf(const ActHallData& row, const PlayerFacts& player) {
  const Value& conf = confOf(row);
  Act act{.player = &player,
          .id = row.id,
          .badge = badges + row.id,
          .script = row.script,
          .index = conf["new_index"].number(row.tab),
          .view = row.view,
          .title = row.title,
          .conf = &conf,
          .module = ModuleType(row.module),
          .keys = row.keys,
          .news = row.news.value_or(0) != 0};
  if (!conf) return act;  // the owner's table has no such page, so it stays closed
  const auto dates = player.calendar();
  if (conf["x_stage_cfg"])
    setStage(act, dates);
  else if (hasRowsWithDays(conf))
    setStageByRow(act, dates);
  else
    setDays(act, dates);
  if (const Value& titles = conf["left_page_title"]) act.tag = titles[act.stage].text("");
  const bool hasLevel = !row.level || check_level(*row.level, player.character(OfPlayer));
  act.open = hasLevel && isAfterMerge(row, dates.mergeCount) && act.begin <= player.now() && player.now() < act.end;
  return act;
}

/// The beginning of the week in which the act opened. Weeks are counted from the last merge, or for earlier acts from the server's opening.
double weekOf(const Act& act) {
  const auto dates = act.player->calendar();
  const double merge = dates.merge ? Time::getZoreTime(double(dates.merge)) : Act::forEver;
  const double first = act.begin >= merge ? merge : Time::getZoreTime(double(dates.open));
  const double week = 7 * Time::day;
  return first + std::floor((act.begin - first) / week) * week;
}
/// Adds the pages in the order of their tabs: those of the latest week first, and shops behind all others.
void addPages(const PlayerFacts& player, std::vector<Act>& acts) {
  constexpr bool isEntry = true;
  for (const bool shops : {false, true}) {
    const size_t first = acts.size();
    for (auto& row : table<ActHallData>().all())
      if (row.shop.has_value() == shops)
        tryPage({0, badges + row.id, isEntry}, player.now(), row.view, [&] { acts.push_back(actOf(row, player)); });
    std::ranges::stable_sort(acts.begin() + i64(first), acts.end(), std::greater(), weekOf);
  }
}
const ActSource hall{1, addPages};

/// Adds a badge for each page. Also reports rows of the table that can't work, as all of them are read here.
void addBadges() {
  std::set<i64> known;
  for (auto& row : table<ActHallData>().all()) {
    if (!known.insert(row.id).second) {
      report(row.view, TableError(text("ActHallData has two rows with the id %s", row.id)));
      continue;
    }
    if (!ActRules::of(row.view))
      report(row.view, Error(text("row %s of ActHallData names this view, but there is no such ActView", row.id)));
    the<ActManagerController>().addBadge(badges + row.id);
  }
}
const LoadingStep badgesOfTheHall{LoadingStep::AllControllers + 1, "badges of the activity hall", addBadges};
}  // namespace

std::string placeOfTable(const PageId& page) {
  if (page.festival) return text("Festival%s.table", page.festival);
  const auto all = table<ActHallData>().all();
  const auto row = std::ranges::find(all, page.number - badges, &ActHallData::id);
  return row == all.end() ? "ActHallData.tsv" : text("ActivityConf_%s.table, entry %s", row->script, row->row);
}
const Value& confOfPage(i64 id, i64 festival) {
  if (festival)
    for (auto& page : getFestivalTable(festival)["modules"].list())
      if (page["type"].number() == id) return page;
  // a festival without such a page uses the one of the activity hall
  const auto all = table<ActHallData>().all();
  const auto row = std::ranges::find(all, id, &ActHallData::id);
  if (row == all.end()) throw Error(text("ActHallData has no page %s", id));
  return confOf(*row);
}
