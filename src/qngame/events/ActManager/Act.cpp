#include "qngame/events/ActManager/Act.h"

#include "core/data/time.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"

static const Value& readFestivalTable(i64 festival) {
  static const Value none;
  const auto name = text("Festival%s", festival);
  if (!the<ConfigManager>().has(name, "table")) return none;
  const Value& table = the<ConfigManager>().handWrittenTable(name)[festival];
  if (!table) throw Error(text("%s.table has no entry [%s], so nobody would see that festival", name, festival));
  return table;
}
const Value& getFestivalTable(i64 festival) {
  struct Known : std::map<i64, const Value*> {};
  auto& table = derived<Known>()[festival];
  if (!table) table = &readFestivalTable(festival);
  return *table;
}

i64 Act::day() const { return i64(std::max(0., player->now() - begin) / Time::day) + 1; }
std::string Act::getTimeText() const {
  if (end == forEver) return "<font color='#00ff00'>永久</font>";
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
  if (festival && (*this)["drops"]) all += "剩余的道具可留给以后的节日。";
  return all;
}
std::vector<Goods> Act::leftovers() const {
  const Value& rest = (*this)["leftovers"];
  return rest ? table<Goods>("leftovers") : std::vector<Goods>();
}
Deal Act::prize(i64 operation, bool reached, std::vector<Goods> goods, i64 claimsKey, i64 n, ModuleType elsewhere) const {
  const Numbers& numbers = player->numbers(elsewhere ? elsewhere : module);
  return {.operation = operation,
          .claim = claimOf(reached, numbers.claimed(claimsKey, n)),
          .goods = std::move(goods),
          .isPrize = true,
          .key = claimsKey,
          .value = numbers.withClaimed(claimsKey, n, view),  // `view` only names the page in an error
          .module = elsewhere};
}
bool isReady(const Deal& deal) { return deal.claim == Claim::Ready; }
bool isTempting(const PlayerFacts& player, const Deal& deal) {
  if (!isReady(deal)) return false;
  const bool isAffordable = std::ranges::all_of(deal.cost, [&](auto& part) { return player.owned(part.itemtype) >= part.num; });
  return isAffordable && std::ranges::any_of(deal.goods, [&](auto& part) { return !isOfNoUse(player, part.itemtype); });
}

/// The festival page with this view, whether or not its festival is held now.
std::optional<Act> recallAct(const PlayerFacts& player, std::string_view view) {
  for (auto* source : ActSource::inOrder()) {
    if (!source->recall) continue;
    if (auto act = source->recall(player, view)) return act;
  }
  return {};
}
std::vector<Act> getActs(const PlayerFacts& player) {
  std::vector<Act> acts;
  for (auto* source : ActSource::inOrder()) source->add(player, acts);
  for (auto& act : acts) {
    const auto rules = ActRules::of(act.view);  // null if there is no such page
    act.open = act.open && rules && rules->isOpen(act);
  }
  return acts;
}

Found<ActRules> ActRules::of(std::string_view view) {
  auto& all = inOrder();
  const auto at = std::ranges::find(all, view, &ActRules::view);
  return at == all.end() ? nullptr : *at;
}
