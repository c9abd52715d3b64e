#pragma once
#include "base/chance.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/common/Can.h"

/// An act together with its player's session. The local server uses it to change the player's numbers for that act.
struct ActDesk {
  Session& session;
  const Act& act;
  void set(i64 key, i64 value) { setModule(session, act.module, key, value); }
  void raise(i64 key, i64 by = 1) { set(key, act.number(key) + by); }
  void give(std::span<const Goods> goods, bool forHero = false);  // what a full bag has no room for waits in the storage for boss prizes
  Can pay(std::span<const Goods> cost);                           // takes all of the cost, or nothing
  Can hand(i64 operation);                                        // carries out this act's deal with that operation if it is ready
};

/// The player's actions that pages count. Tables name them by these numbers, as in req_type = 201.
enum ActGoal : int { ACT_GOAL_KILLS = 201, ACT_GOAL_HUNTS, ACT_GOAL_DIAMONDS, ACT_GOALS_END };
void countDone(Session& s, ActGoal goal, i64 by = 1);  // counts the action on all open pages
void forgetGoals(Session& s, ModuleType counted);      // sets all counts in that module to 0, as on a new day

/// Answers requests other than buying and claiming: either a single operation of the page, or all requests with a certain number.
/// RequestNumber{} is the page's own number.
struct ActAnswer {
  std::variant<i64, RequestNumber> operationOrNumber;
  Can (*answer)(ActDesk desk, i64 operation, const std::string& text);
};
/// The server hands out the deals of all pages without further code. If a page needs more, its server.cpp registers steps. Most are only
/// called while the page is open.
struct ActServer : Registered<ActServer> {
  struct Steps {
    std::vector<ActAnswer> answers{};                              // answers to requests that aren't for a deal
    void (*sold)(ActDesk desk, const Deal& deal) = nullptr;        // called after a deal was handed out
    void (*day)(ActDesk desk) = nullptr;                           // called on each day of the page, from its first day on
    void (*closed)(ActDesk desk) = nullptr;                        // called on each day on which the page is closed
    void (*stage)(ActDesk desk) = nullptr;                         // called when an act that comes back begins a new stage
    i64 usualPayment = 0;                                          // the row of RechargeConfig that the page sells if its table names none
    void (*paid)(ActDesk desk, const Payment& payment) = nullptr;  // called after each payment, no matter for what
    /// Delivers what was paid for. If the act was open when the player placed the order, `desk.act` is as it was then.
    void (*ordered)(ActDesk desk, const Payment& payment) = nullptr;
    Can (*play)(ActDesk desk) = nullptr;  // uses up one of the earned spins or throws; called when the page closes, until none is left
    void (*killed)(ActDesk desk, i64 monster) = nullptr;
    void (*did)(ActDesk desk, ActGoal goal, i64 by) = nullptr;  // called by countDone()
    bool (*isDone)(const Act& act) = nullptr;                   // whether the player needs no more of the page's items from monsters
  };
  ActServer(std::vector<std::string_view> views, Steps steps) : Registered(0), views(std::move(views)), steps(std::move(steps)) {}
  bool serves(const Act& act) const { return std::ranges::count(views, act.view) > 0; }
  std::vector<std::string_view> views;
  Steps steps;
};

std::vector<Act> getActsOpenTo(const PlayerFacts& player);  // all open acts whose window this player can open

void beginAnew(ActDesk desk);  // sets all numbers in the act's module to 0, so no other act may use that module

/// Begins a fight against a boss for this player alone. The boss drops its usual loot.
Can fightBoss(Session& s, i64 map, i64 monster, double odds = fairOdds);

void countHunts(Session& s, i64 times);  // every feature that hunts treasure must call this
/// Carries out the deal with that operation on the open page with that view: for pages that have messages of their own.
void handDeal(Session& s, std::string_view view, i64 operation);
void answerPage(Session& s, std::string_view view, i64 operation);  // carries out any operation of the open page with that view

/// Draws that many of a shop's goods, and returns their numbers for goodsOf(). None is drawn twice before all were drawn once.
template <class T> List drawGoods(const std::vector<std::vector<T>>& shelves, size_t many) {
  List all, drawn;
  for (size_t shelf = 0; shelf < shelves.size(); ++shelf)
    for (size_t place = 0; place < shelves[shelf].size(); ++place) all.push_back(i64((shelf + 1) * 100 + place + 1));
  while (drawn.size() < many && !all.empty()) {
    std::ranges::shuffle(all, dice());
    drawn.insert(drawn.end(), all.begin(), all.begin() + std::min(std::ssize(all), i64(many - drawn.size())));
  }
  return drawn;
}
