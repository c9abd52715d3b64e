#pragma once
#include "core/ask/ask.h"

/// Guides that features begin and end. Accounts keep finished guides in one list with the system openings that were shown. An opening is
/// saved there under the number of its jump link, so no jump link may have the number of a guide below.
namespace NoviceConst {
enum Guide : i64 {
  guide_expRun = 103,  // the prize of the player's first run for experience
  guide_role_jingjie = 201,
  guide_hero_jingjie,
  guide_Pet,
  guide_PanGuShenLi,
  guide_WuHun,
  guide_cbtq,
  guide_juexue_xn,
  guide_juexue_bj,
  guide_juexue_qg,
  guide_juexue_sq,
  guide_zhuansheng,  // how to get past level 80
  guide_pk,          // striking back at another player
};
}  // namespace NoviceConst

namespace Ask {
struct startDoEvent {  // begins a guide for new players, if it is due
  using Answer = void;
  i64 guide = 0;
};
struct markNovice {  // marks the guide as done
  using Answer = void;
  i64 guide = 0;
};
}  // namespace Ask
