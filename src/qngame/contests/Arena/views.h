#pragma once
#include "core/ui/view.h"
#include "qngame/contests/Arena/Arena.h"
#include "qngame/shared/tips/TipController.h"

/// What both arenas show, each in windows with names of its own.

/// A fighter as windows present one.
struct Fighter {
  i64 look = 0;  // 0: unknown
  Written name{};
  std::string line{};
  std::string badge{}, rank{};  // the picture of its segment, and the words that stand in for it
};
namespace Open {
struct ArenaMatch {  // who is about to fight
  Fighter own{}, other{};
  bool supreme = false;
};
struct ArenaResult {
  bool won = false;
  Fighter own{}, other{};
  std::vector<Item> awards{};
  bool revenge = false;      // such a fight gives no prize
  Call onLeave{}, onGone{};  // onLeave: off the fight's map; onGone: then back to the arena's window, unless the player goes elsewhere
  Call promotion{};
};
struct ArenaBuy {  // most: that can be bought now
  i64 most = 1;
  std::string_view arena = "王者争霸";
};
struct SuperKingRaceFailTip {
  bool isViewOpen = false;
};
struct SuperKingRaceSJShow {
  std::string title{}, desc{};
  i64 kind = 1;  // 1: prizes of the season; 2: of each day
};
struct SuperKingRaceFail {
  i64 rank = 1;
};
struct SuperKingRaceScene {
  i64 opponent = 0;
};
}  // namespace Open

/// Tells the server which arena the next request is for. Both use the same requests, and the player may have looked at the other arena
/// last.
inline void turnToArena(bool across) {
  if (across)
    send<c2s::query_arena_rank_info>(i64(0));
  else
    send<c2s::query_arena_info>(i64(ARENA_MINE));
}
template <class How> void openAs(std::string_view view, const How& how) { the<ViewManager>().open(view, nullptr, &how); }

inline Fighter withBadge(Fighter fighter, const Arena& arena, i64 score) {
  const auto segment = arena.getDuanWeiData(score);
  fighter.badge = arena.picture(segment);
  fighter.rank = segment.title();
  return fighter;
}
std::vector<Item> asGiven(std::vector<Item> prizes);  // as the player gets them: for their job, and some grow with the level
inline void showBadge(W picture, std::string file, std::string_view words) {
  picture->setPictureName(std::move(file));
  picture->setText(std::string(words));
}
void popBadge(W badge, W burst = {});  // drops the badge onto its place, with a burst behind it

/// One of the first three of all servers.
struct Leader {
  W name, rankName, icon;
  void show(i64 rank);
};
