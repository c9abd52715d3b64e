#pragma once
#include "core/ui/view.h"
#include "qngame/contests/Arena/Arena.h"
#include "qngame/shared/tips/TipController.h"

/// The windows that both arenas have, each under names of its own.

/// A fighter as shown in windows.
struct Fighter {
  i64 look = 0;  // 0: unknown
  Written name{};
  std::string line{};
  std::string badge{}, rank{};  // badge: the picture of the fighter's segment; rank: the text if there is no such picture
};
namespace Open {
struct ArenaMatch {  // shows the two fighters before a fight
  Fighter own{}, other{};
  bool supreme = false;
};
struct ArenaResult {
  bool won = false;
  Fighter own{}, other{};
  std::vector<Item> awards{};
  bool revenge = false;  // a revenge gives no prize
  // onLeave: leaves the map of the fight; onGone: then opens the arena's window, unless the player goes elsewhere
  Call onLeave{}, onGone{};
  Call promotion{};
};
struct ArenaBuy {  // most: how many can be bought now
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

/// Chooses the arena for the next requests. Both arenas use the same requests, and the player may have looked at the other one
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
// prizes as this player gets them: gear for their job, and some amounts grow with the level
std::vector<Item> asGiven(std::vector<Item> prizes);
inline void showBadge(W picture, std::string file, std::string_view words) {
  picture->setPictureName(std::move(file));
  picture->setText(std::string(words));
}
void popBadge(W badge, W burst = {});  // drops the badge onto its place, with a burst behind it

/// One of the three best players of all servers.
struct Leader {
  W name, rankName, icon;
  void show(i64 rank);
};
