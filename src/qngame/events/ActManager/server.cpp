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
  for (auto& c : cost)  // the refusal names what is missing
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
    if (act.open) tryPage(act, [&] { run(act, stepsOf(act.view)); });
}

/// Takes the deal's price and gives its goods, if the player can have it now. Otherwise returns why they can't.
Can carryOut(Session& s, const Act& act, const Deal& deal) {
  if (!isReady(deal)) return deal.claim == Claim::Taken ? "已经领取过了" : "条件未达成";
  ActDesk desk{s, act};
  if (const Can paid = desk.pay(deal.cost); !paid) return paid;
  setModule(s, deal.module ? deal.module : act.module, deal.key, deal.value);
  if (deal.isExact)
    for (auto& [type, num] : deal.goods) Belongings(s).give(type, num);
  else
    desk.give(deal.goods, deal.forHero);
  const bool isExchange = std::ranges::any_of(deal.cost, [](auto& cost) { return !isMoney(cost.itemtype); });
  if (isExchange) countForEver(s, Exchanged);
  if (const auto sold = stepsOf(act.view).sold) sold(desk, deal);
  return {};
}
std::optional<Deal> findDeal(const Act& act, i64 operation) {
  const auto deals = ActRules::of(act.view)->deals(act);
  const auto deal = std::ranges::find(deals, operation, &Deal::operation);
  return deal == deals.end() ? std::nullopt : std::optional(*deal);
}
/// Carries out the act's deal with that operation.
Can carryOutDeal(Session& s, const Act& act, i64 operation) {
  const auto deal = findDeal(act, operation);
  return deal ? carryOut(s, act, *deal) : "没有这个奖励";
}
struct Request {
  i64 index, operation;
  std::string text{};
};
/// Whether `own` answers the request: it answers either all requests with a certain number, or one operation with the page's own number.
bool isFor(const ActAnswer& own, const Act& act, const Request& m) {
  if (const auto* number = std::get_if<RequestNumber>(&own.operationOrNumber)) return number->isIn(act) && m.index == number->of(act);
  const i64 operation = std::get<i64>(own.operationOrNumber);
  return m.index == act.index && m.operation == operation;
}
const ActAnswer* ownAnswer(const Act& act, const Request& m) {
  for (auto& own : stepsOf(act.view).answers)
    if (isFor(own, act, m)) return &own;
  return nullptr;
}
/// Finds out what the request's number means, and answers. A number may belong to a page and also to a button of another page: at
/// festivals, 4 is the mystery shop, but also the button that buys experience for the battle pass. So the page with that number comes
/// first, and buttons count only if that page has no answer.
Can answer(Session& s, const std::vector<Act>& acts, const Request& m) {
  const auto page = std::ranges::find(acts, m.index, &Act::index);
  if (page != acts.end()) {
    if (const auto* own = ownAnswer(*page, m)) return own->answer({s, *page}, m.operation, m.text);
    if (const auto deal = findDeal(*page, m.operation)) return carryOut(s, *page, *deal);
  }
  for (auto& act : acts)
    if (const auto* own = ownAnswer(act, m)) return own->answer({s, act}, m.operation, m.text);
  return page == acts.end() ? "活动未开启" : "没有这个奖励";
}
/// Answers a request to one of the open acts for which isMeant() is true.
template <class IsMeant> void answerFrom(Session& s, const Request& m, IsMeant isMeant) {
  const ServerPlayer player(s);
  auto acts = getActs(player);
  std::erase_if(acts, [&](auto& act) { return !act.open || !isMeant(act); });
  s.refuseUnless(answer(s, acts, m));
}
const Answer<c2s::executeSpecialEvent> hall{[](Session& s, const c2s::executeSpecialEvent& m) {
  answerFrom(s, {m.index, m.operation, m.text}, [&](auto& act) { return !act.festival && act.script == m.script; });
}};
const Answer<c2s::exec_festival_event> festivals{[](Session& s, const c2s::exec_festival_event& m) {
  answerFrom(s, {m.index, m.operation}, [&](auto& act) { return act.festival && act.festival == m.festival; });
}};

constexpr ModuleType emptiedAtMidnight[] = {
    MODULE_TYPE_SECOND_WEEK_EVENT_DAILY, MODULE_TYPE_THIRD_WEEK_EVENT_DAILY, MODULE_TYPE_CSZL_DAILY,
    MODULE_TYPE_FOURTH_WEEK_EVENT_DAILY, MODULE_TYPE_MERGE_SRV_PER_DAY,      MODULE_TYPE_START_SERVER};

/// Yesterday's act as it is today; null if it has ended, or has begun again since.
const Act* sameStillOpen(const Act& yesterdaysAct, const std::vector<Act>& todaysActs) {
  const auto same = std::ranges::find_if(
      todaysActs, [&](auto& act) { return act.open && act.badge == yesterdaysAct.badge && act.begin == yesterdaysAct.begin; });
  return same == todaysActs.end() ? nullptr : &*same;
}
std::vector<Deal> freePrizesReadyIn(const Act& act) {
  auto prizes = ActRules::of(act.view)->deals(act);
  std::erase_if(prizes, [](auto& deal) {
    const bool isFreePrize = deal.isPrize && deal.cost.empty() && !deal.goods.empty();
    return !isFreePrize || !isReady(deal);
  });
  return prizes;
}
/// Prizes that the player could take yesterday, but not today: their page has closed, or the numbers behind them were set back to 0.
std::vector<Deal> lastChances(const Act& yesterdaysAct, const std::vector<Act>& todaysActs) {
  auto prizes = freePrizesReadyIn(yesterdaysAct);
  if (prizes.empty()) return {};
  const Act* const todaysAct = sameStillOpen(yesterdaysAct, todaysActs);
  if (!todaysAct) return prizes;
  const bool beginsAnew = yesterdaysAct.festival && stepsOf(yesterdaysAct.view).day;  // its step for a new day sets numbers back to 0
  if (beginsAnew) return prizes;

  const auto todaysDeals = ActRules::of(todaysAct->view)->deals(*todaysAct);
  const auto canStillBeTaken = [&](const Deal& prize) {
    const bool isEmptied = std::ranges::count(emptiedAtMidnight, prize.module ? prize.module : yesterdaysAct.module) > 0;
    if (isEmptied) return false;
    return std::ranges::any_of(todaysDeals, [&](auto& deal) { return isReady(deal) && deal.isSame(prize); });
  };
  std::erase_if(prizes, canStillBeTaken);
  return prizes;
}
/// Uses up the spins and throws that would be lost with their page. Returns whether there were any.
bool useUpDraws(Session& s, const Act& yesterdaysAct, const std::vector<Act>& todaysActs) {
  if (sameStillOpen(yesterdaysAct, todaysActs)) return false;
  const auto play = stepsOf(yesterdaysAct.view).play;
  bool any = false;
  while (play && play({s, yesterdaysAct})) any = true;
  return any;
}
/// Before a new day begins, uses up the draws that would be lost with the old one, and then hands out the prizes. One prize may make
/// another ready, so it hands them out until none is left.
bool handOutLostPrizes(Session& s, const PlayerFacts& yesterday) {
  const ServerPlayer player(s);
  const auto yesterdaysActs = getActsOpenTo(yesterday);
  const auto todaysActs = getActs(player);
  bool any = false;
  for (auto& act : yesterdaysActs) any |= useUpDraws(s, act, todaysActs);
  bool more = true;
  while (more) {
    more = false;
    for (auto& act : yesterdaysActs)
      for (auto& deal : lastChances(act, todaysActs))
        if (carryOutDeal(s, act, deal.operation)) more = true;
    if (more) any = true;
  }
  return any;
}
const LastMinute prizes{handOutLostPrizes};

struct LastStages {
  std::map<i64, i64> begins;  // when the last known stage of each act began, by the act's badge
};
const Kept<LastStages> lastStages{"LastStages"};
/// Remembers the act's current stage. Returns whether it has begun since the last call.
bool noteStage(Session& s, const Act& act) {
  const i64 begin = i64(act.begin);
  return std::exchange(s.character.part<LastStages>().begins[act.badge], begin) != begin;
}

/// Older accounts store some numbers of these pages under other keys than today: moves them.
const OnEnter moved{OnEnter::Features, [](Session& s) {
                      struct Move {
                        ModuleType type;
                        i64 from, to;
                      };
                      constexpr Move moves[] = {{MODULE_TYPE_START_SERVER_G, 21, 2},      // 充值豪礼: the prizes taken
                                                {MODULE_TYPE_FOURTH_WEEK_EVENT, 24, 2},   // 官位擂台: the bosses beaten
                                                {MODULE_TYPE_FOURTH_WEEK_EVENT, 25, 3}};  // 官位擂台: the challenges left
                      for (auto [type, from, to] : moves)
                        if (const i64 value = moduleValue(s, type, from)) {
                          setModule(s, type, to, value);
                          setModule(s, type, from, 0);
                        }
                    }};
const OnDay newDay{OnDay::Events, [](Session& s) {
                     for (auto type : emptiedAtMidnight) {
                       const Numbers numbers = s.character.part<Modules>().player[type];  // a copy, since setModule() changes them
                       for (auto [key, value] : numbers) setModule(s, type, key, 0);
                     }
                     eachOpen(s, [&](const Act& act, auto& steps) {
                       if (steps.stage && noteStage(s, act)) steps.stage({s, act});
                       if (steps.day) steps.day({s, act});
                     });
                   }};
/// Each day, calls `closed` for every page that is closed, even if it closed long ago.
const OnDay closed{OnDay::Prizes, [](Session& s) {
                     const ServerPlayer player(s);
                     for (auto& act : getActs(player))
                       if (const auto close = stepsOf(act.view).closed; close && !act.open && !act.failed)
                         tryPage(act, [&] { close({s, act}); });
                   }};
/// Whether the page sells what that row of RechargeConfig pays for.
bool sells(const Act& act, i64 recharge) {
  constexpr i64 perPage = 100;  // how many of these rows are reserved for the packs of a page
  const i64 packsFrom = act["req_charge"].number(0);
  if (packsFrom) return packsFrom / perPage == recharge / perPage;
  return act["req_chongzhi"].number(stepsOf(act.view).usualPayment) == recharge;
}
/// The pages that sell what was paid for, also those that have closed, or that belonged to the last festival.
std::vector<Act> sellersOf(const PlayerFacts& player, const Payment& payment) {
  auto acts = getActs(player);
  for (auto* page : ActRules::inOrder())
    if (auto over = recallAct(player, page->view)) acts.push_back(std::move(*over));
  std::erase_if(acts, [&](auto& act) { return !sells(act, payment.recharge); });
  return acts;
}
/// For a payment that arrives too late, when no page sells these goods any more: gives diamonds instead.
void giveDiamondsIfOver(Session& s, const Payment& payment) {
  const ServerPlayer player(s);
  const auto sellers = sellersOf(player, payment);
  const bool isOver = !sellers.empty() && std::ranges::none_of(sellers, &Act::open);
  if (isOver) giveDiamondsFor(s, payment);
}
/// Delivers what was paid for, if a page that is open for `orderer` sells it. Returns whether there is such a page.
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
  if (deliver(s, ServerPlayerAt(s, payment.ordered), payment)) return;  // by the pages that were open when the player ordered
  if (deliver(s, ServerPlayer(s), payment)) return;
  giveDiamondsIfOver(s, payment);
}};
/// While a page is open, slain monsters may drop one of its `drops`, with a chance of drop_rate percent. Players who have plenty get no
/// more until they have used some. Otherwise a night of hunting would bring hundreds more than a page can use.
void leaveDrop(ActDesk desk) {
  constexpr i64 plenty = 200;
  const Value& drops = desk.act.supply("drops");
  if (!drops) return;
  const bool isLucky = upTo(100) <= desk.act.supply("drop_rate").number();
  if (!isLucky) return;
  const i64 item = oneOf(literal<List>(drops));
  if (desk.act.player->owned(item) < plenty) desk.give({{{item, 1}}});
}
const OnKill kill{[](Session& s, i64 monster) {
  countDone(s, ACT_GOAL_KILLS, 1);
  eachOpen(s, [&](const Act& act, auto& steps) {
    const bool needsNoDrops = steps.isDone && steps.isDone(act);
    if (!needsNoDrops) leaveDrop({s, act});
    if (steps.killed) steps.killed({s, act}, monster);
  });
}};
const OnSpend spending{[](Session& s, Money money, i64 amount) {
  if (money == Diamond) countDone(s, ACT_GOAL_DIAMONDS, amount);
}};
}  // namespace

Can ActDesk::hand(i64 operation) { return carryOutDeal(session, act, operation); }
void countDone(Session& s, ActGoal goal, i64 by) {
  eachOpen(s, [&](const Act& act, auto& steps) {
    if (steps.did) steps.did({s, act}, goal, by);
  });
}
void forgetGoals(Session& s, ModuleType counted) {
  for (i64 goal = ACT_GOAL_KILLS; goal < ACT_GOALS_END; ++goal) setModule(s, counted, goal, 0);
}
void beginAnew(ActDesk desk) {
  const Numbers numbers = desk.act.player->numbers(desk.act.module);  // a copy, since set() changes them
  for (auto [key, value] : numbers) desk.set(key, 0);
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
  s.refuseUnless(act == acts.end() ? "活动未开启" : run(*act));
}
void handDeal(Session& s, std::string_view view, i64 operation) {
  withPage(s, view, [&](const Act& act) { return carryOutDeal(s, act, operation); });
}
void answerPage(Session& s, std::string_view view, i64 operation) {
  withPage(s, view, [&](const Act& act) { return answer(s, {act}, {act.index, operation}); });
}
