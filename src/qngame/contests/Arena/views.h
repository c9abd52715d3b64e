#pragma once
#include "core/ui/view.h"
#include "qngame/contests/Arena/Arena.h"
#include "qngame/shared/tips/TipController.h"

/// What both arenas show, each in windows of its own names.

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
  bool revenge = false;      // gives no prize
  Call onLeave{}, onGone{};  // the way back to the map, and to the arena's window unless the player goes elsewhere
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
  i64 kind = 1;  // prizes of the season or of each day
};
struct SuperKingRaceFail {
  i64 rank = 1;
};
struct SuperKingRaceScene {
  i64 opponent = 0;
};
}  // namespace Open

/// To the server, before what both arenas ask for alike: the player may have looked at the other one last.
inline void turnToArena(bool across) { across ? send<c2s::query_arena_rank_info>(i64(0)) : send<c2s::query_arena_info>(i64(ARENA_MINE)); }
template <class How> void openAs(std::string_view view, const How& how) { the<ViewManager>().open(view, nullptr, &how); }

inline Fighter withBadge(Fighter fighter, const Arena& arena, i64 score) {
  const auto segment = arena.getDuanWeiData(score);
  fighter.badge = arena.picture(segment), fighter.rank = segment.title();
  return fighter;
}
std::vector<Item> asGiven(std::vector<Item> prizes);  // for the player's job, and some grow with the level
inline void showBadge(W picture, std::string file, std::string_view words) {
  picture->setPictureName(std::move(file));
  picture->setText(std::string(words));
}
void popBadge(W badge, W burst = {});  // it strikes its place, with a burst behind it

/// One of the first three of all servers.
struct Leader {
  W name, rankName, icon;
  void show(i64 rank);
};
