#include "qngame/events/ActManager/server.h"

#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/dungeon.h"
#include "localserver/earned.h"
#include "localserver/goals.h"
#include "localserver/serverplayer.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Privileges/tequanController.h"

std::vector<Act> getActsOpenTo(const PlayerFacts& player) {
  auto acts = getActs(player);
  std::erase_if(
      acts, [&](auto& act) { return !act.open || !TransportUtil::is_open_sys({act.festival ? SYS_FESTIVAL_1 : SYS_ACTIVITY}, player); });
  return acts;
}

void ActDesk::give(std::span<const Goods> goods, bool forHero) { giveGoods(session, goods, forHero); }
Can ActDesk::pay(std::span<const Goods> cost) {
  for (auto& c : cost)
    if (act.player->owned(c.itemtype) < c.num) return isMoney(c.itemtype) ? Can(Money(c.itemtype)) : Can(c.itemtype);
  std::map<i64, i64> prices;
  for (auto& c : cost) prices[c.itemtype] += c.num;
  return Belongings(session).pay(prices) ? Can() : "材料不足";
}

namespace {
const ActServer::Steps& stepsOf(std::string_view view) {
  auto& all = ActServer::inOrder();
  static const ActServer::Steps none;
  const auto own = std::ranges::find_if(all, [&](auto* server) { return std::ranges::count(server->views, view) > 0; });
  return own == all.end() ? none : (*own)->steps;
}
template <class F> void eachOpen(Session& s, F run) {
  const ServerPlayer player(s);
  for (auto& act : getActs(player))
    if (act.open) run(act, stepsOf(act.view));
}

Can hand(Session& s, const Act& act, const Deal& deal) {
  if (!isReady(deal)) return deal.claim == Claim::Taken ? "已经领取过了" : "条件未达成";
  ActDesk desk{s, act};
  if (const Can paid = desk.pay(deal.cost); !paid) return paid;
  setModule(s, deal.module ? deal.module : act.module, deal.key, deal.value);
  desk.give(deal.goods, deal.forHero);
  if (std::ranges::any_of(deal.cost, [](auto& cost) { return !isMoney(cost.itemtype); })) countForEver(s, Exchanged);
  if (const auto sold = stepsOf(act.view).sold) sold(desk, deal);
  return {};
}
Can handOperation(Session& s, const Act& act, i64 operation) {
  const auto deals = ActRules::of(act.view)->deals(act);
  const auto deal = std::ranges::find(deals, operation, &Deal::operation);
  return deal == deals.end() ? "没有这个奖励" : hand(s, act, *deal);
}
struct Request {
  i64 index, operation;
  std::string text{};
};
const ActAnswer* ownAnswer(const Act& act, const Request& m) {
  for (auto& own : stepsOf(act.view).answers) {
    const auto* field = std::get_if<std::string_view>(&own.to);
    if (field ? m.index == act[*field].number(0) : m.index == act.index && m.operation == std::get<i64>(own.to)) return &own;
  }
  return nullptr;
}
Can answer(Session& s, const std::vector<Act>& acts, const Request& m) {
  for (auto& act : acts)
    if (const auto* own = ownAnswer(act, m)) return own->answer({s, act}, m.operation, m.text);
  const auto act = std::ranges::find(acts, m.index, &Act::index);
  if (act == acts.end()) return "活动未开启";
  return handOperation(s, *act, m.operation);
}
template <class IsMeant> void take(Session& s, const Request& m, IsMeant isMeant) {
  const ServerPlayer player(s);
  auto acts = getActs(player);
  std::erase_if(acts, [&](auto& act) { return !act.open || !isMeant(act); });
  s.refuse(answer(s, acts, m));
}
const Answer<c2s::executeSpecialEvent> hall{[](Session& s, const c2s::executeSpecialEvent& m) {
  take(s, {m.index, m.operation, m.text}, [&](auto& act) { return !act.festival && act.script == m.script; });
}};
const Answer<c2s::exec_festival_event> festivals{[](Session& s, const c2s::exec_festival_event& m) {
  take(s, {m.index, m.operation}, [&](auto& act) { return act.festival && act.festival == m.festival; });
}};

constexpr ModuleType ofTheDay[] = {MODULE_TYPE_SECOND_WEEK_EVENT_DAILY, MODULE_TYPE_THIRD_WEEK_EVENT_DAILY, MODULE_TYPE_CSZL_DAILY,
                                   MODULE_TYPE_FOURTH_WEEK_EVENT_DAILY, MODULE_TYPE_MERGE_SRV_PER_DAY,      MODULE_TYPE_START_SERVER};

const Act* sameStillOpen(const Act& then, const std::vector<Act>& today) {
  const auto now = std::ranges::find_if(today, [&](auto& act) { return act.open && act.badge == then.badge && act.begin == then.begin; });
  return now == today.end() ? nullptr : &*now;
}
/// Prizes that the player could take yesterday, but not today: their page has closed, or the numbers behind them were set back to 0.
std::vector<Deal> lastChances(const Act& then, const std::vector<Act>& today) {
  auto prizes = ActRules::of(then.view)->deals(then);
  std::erase_if(prizes, [](auto& deal) { return !isReady(deal) || !deal.earned || !deal.cost.empty() || deal.goods.empty(); });
  const Act* const now = sameStillOpen(then, today);
  const bool beginsAnew = then.festival && stepsOf(then.view).day;  // its step for a new day sets its numbers back to 0
  if (prizes.empty() || !now || beginsAnew) return prizes;
  const auto still = ActRules::of(now->view)->deals(*now);
  std::erase_if(prizes, [&](auto& deal) {
    return !std::ranges::count(ofTheDay, deal.module ? deal.module : then.module) &&
           std::ranges::any_of(still, [&](auto& other) { return isReady(other) && other.isSame(deal); });
  });
  return prizes;
}
bool playRest(Session& s, const Act& then, const std::vector<Act>& today) {
  const auto play = sameStillOpen(then, today) ? nullptr : stepsOf(then.view).play;
  bool any = false;
  while (play && play({s, then})) any = true;
  return any;
}
/// Before a new day begins, hands out the prizes that would be lost with the old one. One prize may make another ready, so it repeats this.
const LastMinute prizes{[](Session& s, const PlayerFacts& then) {
  const ServerPlayer player(s);
  const auto last = getActsOpenTo(then), today = getActs(player);
  bool any = false;
  for (auto& act : last) any |= playRest(s, act, today);
  bool more = true;
  while (more) {
    more = false;
    for (auto& act : last)
      for (auto& deal : lastChances(act, today))
        if (handOperation(s, act, deal.operation)) more = true;
    if (more) any = true;
  }
  return any;
}};

struct LastStages {
  std::map<i64, i64> begins;  // when the last known stage of each act began, by the act's badge
};
const Kept<LastStages> lastStages{"LastStages"};
bool isNewStage(Session& s, const Act& act) {
  const i64 begin = i64(act.begin);
  return std::exchange(s.character.part<LastStages>().begins[act.badge], begin) != begin;
}

/// Some numbers are now stored under other keys: moves them in older accounts.
const OnEnter moved{
    OnEnter::Features, [](Session& s) {
      struct Move {
        ModuleType type;
        i64 from, to;
      };
      for (auto [type, from, to] :
           {Move{MODULE_TYPE_START_SERVER_G, 21, 2}, {MODULE_TYPE_FOURTH_WEEK_EVENT, 24, 2}, {MODULE_TYPE_FOURTH_WEEK_EVENT, 25, 3}})
        if (const i64 value = moduleValue(s, type, from)) {
          setModule(s, type, to, value);
          setModule(s, type, from, 0);
        }
    }};
const OnDay newDay{OnDay::Events, [](Session& s) {
                     for (auto type : ofTheDay)
                       for (auto [key, value] : Numbers(s.character.part<Modules>().player[type])) setModule(s, type, key, 0);
                     eachOpen(s, [&](const Act& act, auto& steps) {
                       if (steps.stage && isNewStage(s, act)) steps.stage({s, act});
                       if (steps.day) steps.day({s, act});
                     });
                   }};
const OnDay closed{OnDay::Prizes, [](Session& s) {
                     const ServerPlayer player(s);
                     for (auto& act : getActs(player))
                       if (const auto close = stepsOf(act.view).closed; close && !act.open) close({s, act});
                   }};
bool sells(const Act& act, i64 recharge) {
  constexpr i64 each = 100;  // how many recharge numbers are reserved for the packs of a page
  const i64 packs = act["req_charge"].number(0);
  return packs ? packs / each == recharge / each : act["req_chongzhi"].number(0) == recharge;
}
/// Gives diamonds instead if a payment arrives after its page has closed, or during the next festival.
void giveDiamondsIfOver(Session& s, const Payment& payment) {
  const ServerPlayer player(s);
  auto acts = getActs(player);
  for (auto* page : ActRules::inOrder())
    if (auto over = recallAct(player, page->view)) acts.push_back(std::move(*over));
  std::erase_if(acts, [&](auto& act) { return !sells(act, payment.recharge); });
  if (getRecharge(payment.recharge)->diamonds || acts.empty() || std::ranges::any_of(acts, &Act::open)) return;
  giveDiamondsFor(s, payment);
}
bool deliver(Session& s, const PlayerFacts& orderer, const Payment& payment) {
  bool delivered = false;
  for (auto& act : getActs(orderer))
    if (const auto ordered = stepsOf(act.view).ordered; ordered && act.open && sells(act, payment.recharge)) {
      ordered({s, act}, payment);
      delivered = true;
    }
  return delivered;
}
const OnRecharge payment{[](Session& s, const Payment& payment) {
  eachOpen(s, [&](const Act& act, auto& steps) {
    if (steps.paid) steps.paid({s, act}, payment);
  });
  if (deliver(s, ServerPlayerAt(s, payment.ordered), payment) || deliver(s, ServerPlayer(s), payment)) return;
  giveDiamondsIfOver(s, payment);
}};
/// While a page is open, slain monsters may leave one of its `drops`, with a chance of drop_rate percent. Players who have plenty get no
/// more until they have used some. Otherwise a night of hunting would bring hundreds more than a page can use.
void leaveDrop(ActDesk desk) {
  constexpr i64 plenty = 200;
  const Value& drops = desk.act["drops"];
  if (!drops || upTo(100) > desk.act["drop_rate"].number()) return;
  const i64 item = oneOf(literal<List>(drops));
  if (desk.act.player->owned(item) < plenty) desk.give({{{item, 1}}});
}
const OnKill kill{[](Session& s, i64 monster) {
  countDone(s, ACT_GOAL_KILLS, 1);
  eachOpen(s, [&](const Act& act, auto& steps) {
    if (!steps.isDone || !steps.isDone(act)) leaveDrop({s, act});
    if (steps.killed) steps.killed({s, act}, monster);
  });
}};
const OnSpend spending{[](Session& s, Money money, i64 amount) {
  if (money == Diamond) countDone(s, ACT_GOAL_DIAMONDS, amount);
}};
}  // namespace

Can ActDesk::hand(i64 operation) { return handOperation(session, act, operation); }
void countDone(Session& s, ActGoal goal, i64 by) {
  eachOpen(s, [&](const Act& act, auto& steps) {
    if (steps.did) steps.did({s, act}, goal, by);
  });
}
void forgetGoals(Session& s, ModuleType counted) {
  for (i64 goal = ACT_GOAL_KILLS; goal < ACT_GOALS_END; ++goal) setModule(s, counted, goal, 0);
}
void beginAnew(ActDesk desk) {
  for (auto [key, value] : Numbers(desk.act.player->numbers(desk.act.module))) desk.set(key, 0);
}
Can fightBoss(Session& s, i64 map, i64 monster, double odds) {
  return enterDungeon(s, {.map = map, .foes = {{.monster = monster, .odds = odds}}, .toLoot = timeToLoot, .ended = leadBack});
}
void countHunts(Session& s, i64 times) {
  setModule(s, MODULE_TYPE_RXQB_DATA, huntsInAll, moduleValue(s, MODULE_TYPE_RXQB_DATA, huntsInAll) + times);
  countDone(s, ACT_GOAL_HUNTS, times);
}
template <class Do> static void withPage(Session& s, std::string_view view, Do run) {
  const ServerPlayer player(s);
  const auto acts = getActs(player);
  const auto act = std::ranges::find_if(acts, [&](auto& a) { return a.open && a.view == view; });
  s.refuse(act == acts.end() ? "活动未开启" : run(*act));
}
void handDeal(Session& s, std::string_view view, i64 operation) {
  withPage(s, view, [&](const Act& act) { return handOperation(s, act, operation); });
}
void answerPage(Session& s, std::string_view view, i64 operation) {
  withPage(s, view, [&](const Act& act) { return answer(s, {act}, {act.index, operation}); });
}
