#pragma once
#include "core/ui/stars.h"
#include "core/ui/view.h"
#include "qngame/contests/Arena/Arena.h"
#include "qngame/shared/tips/TipController.h"

/// The windows that both arenas have, each under names of its own.

/// A fighter as shown in windows.
struct Fighter {
  i64 look = 0;  // 0: unknown
  Written name{};
  std::string line{};           // text below the name
  std::string medal{}, rank{};  // medal: the picture of the fighter's segment; rank: the segment's name
};
constexpr i64 seasonPrizes = 1, dailyPrizes = 2;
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
  // These are called in this order when the window closes.
  Call leaveMap{};
  Call goOn{};       // opens the arena's window, unless the player chooses something else
  Call promotion{};  // celebrates a new segment, such as 青铜1阶
};
struct ArenaBuy {
  std::string_view arena = "王者争霸";
};
struct SuperKingRaceFailTip {  // says that the player has lost a place on the supreme list
  bool isViewOpen = false;     // whether the player is on the page of the contest
};
struct SuperKingRaceSJShow {
  std::string title{}, desc{};
  i64 kind = seasonPrizes;
};
struct SuperKingRaceFail {
  i64 rank = 1;
};
struct SuperKingRaceScene {
  i64 opponent = 0;
};
}  // namespace Open

/// Asks for the player's data in one of the arenas.
inline void askArena(bool across) {
  constexpr i64 topPage = 0;
  if (across)
    send<c2s::query_arena_rank_info>(topPage);
  else
    send<c2s::query_arena_info>(i64(ARENA_MINE));
}
/// Sends a request to one of the arenas. Requests don't name their arena: the server takes them for the one whose data the client has asked
/// for last. So this asks for the data first.
template <class M, class... A> void sendToArena(bool across, const A&... fields) {
  askArena(across);
  send<M>(fields...);
}
template <class How> void openAs(std::string_view view, const How& how) { the<ViewManager>().open(view, nullptr, &how); }

inline Fighter withMedal(Fighter fighter, const Arena& arena, i64 score) {
  const auto segment = arena.getDuanWeiData(score);
  fighter.medal = arena.picture(segment);
  fighter.rank = segment.title();
  return fighter;
}
inline void showPicture(W picture, std::string file, std::string_view words) {
  picture->setPictureName(std::move(file));
  picture->setText(std::string(words));
}
/// Shows the medal of a segment; with isKing, that of the supreme kings.
inline void showStanding(W picture, const Arena& arena, const Segment& segment, bool isKing = false) {
  if (isKing)
    showPicture(picture, "ui/jpg/wzzb/st_wzzb_dw6.png", "至尊王者");
  else
    showPicture(picture, arena.picture(segment), segment.title());
}
constexpr int starBurst = 79299;  // on a star that the player has just won
inline void showSegmentStars(W row, const Segment& segment) {
  updataXingXing(row, {.lit = segment.star, .count = 3, .litPicture = "wzzb_dian2_s.png", .unlitPicture = "wzzb_dian2_n.png", .side = 36});
}
void dropIntoPlace(W picture, W burst = {});  // lets the picture fall onto its place, with a burst behind it

/// One of the three best players of all servers.
struct Leader {
  W name, rankName, icon;
  void show(i64 rank);
};
