#pragma once
#include "base/chance.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/common/Can.h"

/// An act as the local server handles it: the player's own numbers, which it may change.
struct ActDesk {
  Session& session;
  const Act& act;
  void set(i64 key, i64 value) { setModule(session, act.module, key, value); }
  void raise(i64 key, i64 by = 1) { set(key, act.number(key) + by); }
  void give(std::span<const Goods> goods, bool forHero = false);
  Can pay(std::span<const Goods> cost);  // all of it, or nothing
  Can hand(i64 operation);               // a deal of this very act: another one of its kind may be there, too
};

/// What pages count of all that a player does. Goals in their tables are written so.
enum ActGoal : int { ACT_GOAL_KILLS = 201, ACT_GOAL_HUNTS, ACT_GOAL_DIAMONDS, ACT_GOALS_END };
void countDone(Session& s, ActGoal goal, i64 by = 1);  // whoever sees it done tells it here
void forgetGoals(Session& s, ModuleType counted);      // a new day: all that such a page has counted there

/// An operation of a page, or all that it sends to another number of its table: {"gwc_module_id", putIntoCart}
struct ActAnswer {
  std::variant<i64, std::string_view> to;
  Can (*answer)(ActDesk desk, i64 operation, const std::string& text);
};
/// The server hands out the deals of every page by itself. What it has to do for a page beside that stands in the page's server.cpp:
///   const ActServer steps{{"ActSubType_54", "FestivalType02"}, {.paid = [](ActDesk desk, const Payment& payment) { ... }}};
struct ActServer : Registered<ActServer> {
  struct Steps {
    std::vector<ActAnswer> answers{};                        // to what is no deal
    void (*sold)(ActDesk desk, const Deal& deal) = nullptr;  // a deal has been had
    void (*day)(ActDesk desk) = nullptr;                     // a new day, or the page's first one
    void (*closed)(ActDesk desk) = nullptr;                  // a new day on which it isn't there
    void (*stage)(ActDesk desk) = nullptr;                   // an act that comes back in stages is there again
    void (*paid)(ActDesk desk, const Payment& payment) = nullptr;
    void (*ordered)(ActDesk desk, const Payment& payment) = nullptr;  // what it sells arrives: the act is as he saw it when he ordered
    Can (*play)(ActDesk desk) = nullptr;  // one go of those that the player has earned: what is left is played when the page closes
    void (*killed)(ActDesk desk, i64 monster) = nullptr;
    void (*did)(ActDesk desk, ActGoal goal, i64 by) = nullptr;
    bool (*isDone)(const Act& act) = nullptr;  // what monsters leave for the page is of no use any more
  };
  ActServer(std::vector<std::string_view> views, Steps steps) : Registered(0), views(std::move(views)), steps(std::move(steps)) {}
  bool serves(const Act& act) const { return std::ranges::count(views, act.view) > 0; }
  std::vector<std::string_view> views;
  Steps steps;
};

std::vector<Act> getActsOpenTo(const PlayerFacts& player);  // whose window opens for that one, too

void beginAnew(ActDesk desk);  // a stage of an act that has its numbers to itself

Can fightBoss(Session& s, i64 map, i64 monster,
              double odds = fairOdds);  // for the player alone, so that it stands there; it leaves what it has

void countHunts(Session& s, i64 times);  // whoever lets the player hunt for treasure tells it here
/// For pages whose deals have a message of their own.
void handDeal(Session& s, std::string_view view, i64 operation);
void answerPage(Session& s, std::string_view view, i64 operation);  // and for what is no deal

/// So many of a shop's goods, as goodsOf() calls them: none comes again while there are others.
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
