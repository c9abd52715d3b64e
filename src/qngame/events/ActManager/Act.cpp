/*
 * Builds a player's list of acts and works out their days, texts, table rows and prizes. getActs()
 * lets the registered sources add acts, then leaves one open if its view has rules, its page
 * passes the daily trial in works(), and its rules agree. Page code runs inside tryPage(), which
 * remembers a failure by page and day, so the trial, isRed(), isOpen() and deals() share that
 * memory.
 */
#include "qngame/events/ActManager/Act.h"

#include <set>

#include "core/data/time.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"

static const Value& readFestivalTable(i64 festival) {
  static const Value none;
  const auto name = text("Festival%s", festival);
  if (!the<ConfigManager>().has(name, "table")) return none;
  const Value& table = the<ConfigManager>().handWrittenTable(name)[festival];
  if (!table) throw TableError(text("%s.table has no entry [%s], so nobody would see that festival", name, festival));
  return table;
}
const Value& getFestivalTable(i64 festival) {
  static const Value none;
  struct Known : std::map<i64, const Value*> {};
  // The entry starts as the empty value and changes only after a successful read. If the read
  // throws, the empty value stays, and later calls find it instead of reading again.
  const auto [known, isNew] = derived<Known>().try_emplace(festival, &none);
  if (isNew) protect("festivals", [&] { known->second = &readFestivalTable(festival); });
  return *known->second;
}

namespace {
// The day is part of the key, so entries of an earlier day stop matching and nothing has to clear
// the sets.
struct DayOfPage {
  PageId page;
  i64 day;
  auto operator<=>(const DayOfPage&) const = default;
};
struct TriedPages : std::set<DayOfPage> {};
struct FailedPages : std::set<DayOfPage> {};
/// Works out the page once a day, to see whether its table has all that the page needs now. Returns whether the page works.
bool works(const Act& act, const ActRules& rules) {
  const PageId page{act.festival, act.badge};
  const double now = act.player->now();
  const bool isFirstToday = derived<TriedPages>().insert({page, Time::dayNumber(now)}).second;
  // The deals themselves are dropped. What counts is that deals() goes through tryPage(), so an
  // exception ends up in FailedPages, where the next line finds it.
  if (isFirstToday) (void)rules.deals(act);
  return !hasFailed(page, now);
}
}  // namespace
bool hasFailed(const PageId& page, double now) {
  const auto& failed = derived<FailedPages>();
  return !failed.empty() && failed.contains({page, Time::dayNumber(now)});
}
void closeForToday(const PageId& page, double now, std::string_view name, const std::exception& error) {
  derived<FailedPages>().insert({page, Time::dayNumber(now)});
  report(text("%s (%s)", name, placeOfTable(page)), error);
}

const Value& supplyOf(i64 festival, std::string_view view) {
  static const Value none;
  const Value* pages = &none;  // without this table, the client only lacks some explanations for players
  protect("pages of events", [&] { pages = &the<ConfigManager>().handWrittenTable("PageSupply"); });
  return (*pages)[festival][view];
}
// 25 hours after `begin`, 25 / 24 is cut to 1, which makes day 2. Before `begin`, the difference
// is held at 0, so the answer is 1.
i64 Act::day() const { return i64(std::max(0., player->now() - begin) / Time::day) + 1; }
i64 Act::dayOfServer(bool fromMerge) const { return fromMerge ? player->mergeDay() : player->openDay(); }
// With start_day 3, the act's second day is day 2 + 2 = 4 of the festival. A start_day of 0 or 1
// adds nothing.
i64 Act::dayOfFestival() const { return day() + std::max<i64>(0, (*this)["start_day"].number(0) - 1); }
const Value& Act::ofStageOrLast(std::string_view name) const {
  const Value& ofStage = staged(name);
  const auto& all = (*this)[name].list();
  // If the list has two entries, stage 3 finds none and gets the second. An empty list has no last
  // entry, so the empty `ofStage` is returned.
  return ofStage || all.empty() ? ofStage : all.back();
}
std::string Act::getTimeText() const {
  // This check and the next must come first: an endless act would reach the countdown with an
  // infinite time, and an end of 0 would count as already over.
  if (end == forEver) return "<font color='#00ff00'>永久</font>";
  if (!end) return "";  // the act has no days yet, for example because it waits for the first merge
  const double now = player->now();
  if (now >= end) return "<font color='#ff0000'>已结束</font>";
  const auto left = Time::getDHMSByTime(now < begin ? begin - now : end - now);
  if (now < begin) return text("<font color='#ff0000'>%s天%s时%s分后开启</font>", left.day, left.hour, left.min);
  if (festival && !left.day) return text("<font color='#00ff00'>%s时%s分%s秒</font>", left.hour, left.min, i64(left.sec));
  return text("<font color='#00ff00'>%s天%s时%s分</font>", left.day, left.hour, left.min);
}
std::string Act::getRulesText() const {
  const Value& rules = (*this)["des"];  // a text, or a list with one
  std::string all((rules.isTable() ? rules[1] : rules).text(""));
  const auto rest = leftovers();
  if (rest.size() == 1) {
    const i64 item = rest[0].itemtype;
    const i64 yuanbaoForEach = rest[0].num;
    all += text("活动结束后，剩余的%s每个折为%s元宝。", getItemName(item), yuanbaoForEach);
  } else if (!rest.empty()) {
    all += "活动结束后，剩余的道具将折为元宝。";
  }
  if (festival && supply("drops")) all += "剩余的道具可留给以后的节日。";
  return all;
}
std::vector<Goods> Act::leftovers() const {
  const Value& rest = supply("leftovers");
  return rest ? literal<std::vector<Goods>>(rest) : std::vector<Goods>();
}
i64 Act::dayForEnd(const Value& row) const { return dayOfServer(row["merge_times"].number(0) > 0 || row["end_merge_times"].number(0) > 0); }
/// Whether today is one of the row's days. With merge_times, both its first and its last day count from the server's last merge; with
/// end_merge_times alone, only the last one does.
static bool isForToday(const Act& act, const Value& row) {
  const i64 merges = act.player->calendar().mergeCount;
  const i64 fromMerge = row["merge_times"].number(0);
  // With merge_times 1 and end_merge_times 2, a row counts after one or two merges. Missing fields
  // read as 0, so a row with neither needs a server without merges, and a row with merge_times
  // needs end_merge_times too.
  if (merges < fromMerge || merges > row["end_merge_times"].number(0)) return false;
  // Take end_merge_times 1 alone, startDay 5 and endDay 3: on day 10 since the opening and day 2
  // since the merge, 10 >= 5 and 2 <= 3, so the row counts.
  return act.dayOfServer(fromMerge > 0) >= row["startDay"].number(0) && act.dayForEnd(row) <= row["endDay"].number(0);
}
const Value& Act::ofToday(std::string_view name) const {
  static const Value none;
  const auto& rows = (*this)[name].list();
  const auto today = std::ranges::find_if(rows, [this](auto& row) { return isForToday(*this, row); });
  return today == rows.end() ? none : *today;
}
Deal Act::prize(i64 operation, bool reached, std::vector<Goods> goods, i64 claimsKey, i64 n, ModuleType elsewhere) const {
  // These numbers must belong to the module that the deal names, since `key` and `value` refer to
  // it. `value` is worked out from the present number, so the deal is outdated once another prize
  // under the same key is taken.
  const Numbers& numbers = player->numbers(elsewhere ? elsewhere : module);
  return {.operation = operation,
          .claim = claimOf(reached, numbers.claimed(claimsKey, n)),
          .goods = std::move(goods),
          .isPrize = true,
          .key = claimsKey,
          .value = numbers.withClaimed(claimsKey, n, view),  // `view` only names the page in an error
          .module = elsewhere};
}
i64 RequestNumber::of(const Act& act) const {
  if (field.empty()) return act.index;
  const Value& number = act[field];
  // The table's field wins over `usual`: {"reset_module_id", 7} gives 7 just when the field is
  // missing. With neither, no request number can be given.
  if (!number && !usual) throw TableError(text("%s is missing", field));
  return number ? number.number() : *usual;
}
bool isReady(const Deal& deal) { return deal.claim == Claim::Ready; }
Can canPay(const PlayerFacts& player, const Deal& deal) {
  const auto lacking = std::ranges::find_if(deal.cost, [&](auto& part) { return player.owned(part.itemtype) < part.num; });
  return lacking == deal.cost.end() ? Can() : Can(lacking->itemtype);
}
bool isTempting(const PlayerFacts& player, const Deal& deal) {
  return isReady(deal) && canPay(player, deal) &&
         std::ranges::any_of(deal.goods, [&](auto& part) { return !isOfNoUse(player, part.itemtype); });
}

/// The festival page with this view, whether or not its festival is held now.
std::optional<Act> recallAct(const PlayerFacts& player, std::string_view view) {
  std::optional<Act> act;
  ActSource::callEach("activities", [&](auto& source) {
    // The remaining sources are still visited after a hit, so `!act` keeps the first page found.
    // `recall` is null for sources that don't offer it.
    if (!act && source.recall) act = source.recall(player, view);
  });
  return act;
}
std::vector<Act> getActs(const PlayerFacts& player) {
  std::vector<Act> acts;
  ActSource::callEach("activities", [&](auto& source) { source.add(player, acts); });
  for (auto& act : acts) {
    // Here `open` is still what the source has set; below it becomes the final answer. An act that
    // is already closed gets null rules, so none of its page code runs.
    const auto rules = act.open ? ActRules::of(act.view) : nullptr;  // null if there is no such page
    act.failed = rules && !works(act, *rules);
    act.open = rules && !act.failed && rules->isOpen(act);
  }
  return acts;
}

Found<ActRules> ActRules::of(std::string_view view) {
  auto& all = inOrder();
  const auto at = std::ranges::find(all, view, &ActRules::view);
  return at == all.end() ? nullptr : *at;
}
bool ActRules::isRed(const Act& act) const {
  bool is = false;
  // tryPage() must stand on the left, since it runs the code that sets `is`. If that code throws,
  // the answer is false.
  return tryPage(act, [&] { is = red(act); }) && is;
}
bool ActRules::isOpen(const Act& act) const {
  bool is = false;
  return tryPage(act, [&] { is = openToday(act); }) && is;
}
std::vector<Deal> ActRules::deals(const Act& act) const {
  std::vector<Deal> all;
  tryPage(act, [&] { all = allDeals(act); });
  return all;
}
