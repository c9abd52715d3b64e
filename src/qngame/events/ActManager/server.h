#pragma once
#include "base/chance.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/common/Can.h"

/// An act together with the session of its player: with it the local server changes the player's numbers for that act.
struct ActDesk {
  Session& session;
  const Act& act;
  void set(i64 key, i64 value) { setModule(session, act.module, key, value); }
  void raise(i64 key, i64 by = 1) { set(key, act.number(key) + by); }
  void give(std::span<const Goods> goods, bool forHero = false);
  Can pay(std::span<const Goods> cost);  // all of it, or nothing
  Can hand(i64 operation);               // hands out this act's deal with that operation, if it is ready
};

/// What pages count of all that a player does. Tables name these goals by their numbers, as in req_type = 201.
enum ActGoal : int { ACT_GOAL_KILLS = 201, ACT_GOAL_HUNTS, ACT_GOAL_DIAMONDS, ACT_GOALS_END };
void countDone(Session& s, ActGoal goal, i64 by = 1);  // tells all open pages that the player has done it
void forgetGoals(Session& s, ModuleType counted);      // sets the counts of all goals in that module to 0, as on a new day

/// Answers a request that isn't for a deal: one operation of the page, or all requests whose index is the number in that field of the
/// page's table, as in {"gwc_module_id", fillCart}.
struct ActAnswer {
  std::variant<i64, std::string_view> to;
  Can (*answer)(ActDesk desk, i64 operation, const std::string& text);
};
/// The server hands out the deals of every page without further code. If a page needs more, its server.cpp says what:
///   const ActServer steps{{"ActSubType_54", "FestivalType02"}, {.paid = [](ActDesk desk, const Payment& payment) { ... }}};
struct ActServer : Registered<ActServer> {
  struct Steps {
    std::vector<ActAnswer> answers{};                        // to requests that aren't for a deal
    void (*sold)(ActDesk desk, const Deal& deal) = nullptr;  // a deal has been handed out
    void (*day)(ActDesk desk) = nullptr;                     // on each day of the page, beginning with its first
    void (*closed)(ActDesk desk) = nullptr;                  // on each day on which the page isn't open
    void (*stage)(ActDesk desk) = nullptr;                   // an act that comes back begins a new stage
    void (*paid)(ActDesk desk, const Payment& payment) = nullptr;
    void (*ordered)(ActDesk desk, const Payment& payment) = nullptr;  // the page's goods were paid for; act: as it was at the order
    Can (*play)(ActDesk desk) = nullptr;  // makes one of the earned spins or throws: called when the page closes, until none is left
    void (*killed)(ActDesk desk, i64 monster) = nullptr;
    void (*did)(ActDesk desk, ActGoal goal, i64 by) = nullptr;
    bool (*isDone)(const Act& act) = nullptr;  // whether the player needs no more of what monsters leave for the page
  };
  ActServer(std::vector<std::string_view> views, Steps steps) : Registered(0), views(std::move(views)), steps(std::move(steps)) {}
  bool serves(const Act& act) const { return std::ranges::count(views, act.view) > 0; }
  std::vector<std::string_view> views;
  Steps steps;
};

std::vector<Act> getActsOpenTo(const PlayerFacts& player);  // those that are open, in a window that is open to this player

void beginAnew(ActDesk desk);  // sets all numbers of the act's module to 0, so no other act may use that module

/// Begins a fight against a boss that stands there for this player alone. It leaves what it always leaves.
Can fightBoss(Session& s, i64 map, i64 monster, double odds = fairOdds);

void countHunts(Session& s, i64 times);  // to be called for all hunts for treasure
/// For pages with messages of their own: hands out a deal of the open page with that view.
void handDeal(Session& s, std::string_view view, i64 operation);
void answerPage(Session& s, std::string_view view, i64 operation);  // the same for any operation of the page

/// Draws that many of a shop's goods, by the numbers that goodsOf() takes. None comes twice before all have come once.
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
