#pragma once
#include "core/ask/ask.h"

/// Guides that features begin and end. Their tags stand among those of system openings, which go by the numbers of jump links; no link has
/// one of these.
namespace NoviceConst {
enum Guide : i64 {
  guide_expRun = 103,  // the prize of a run of experience that the server made the guide's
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
  guide_zhuansheng,  // the way past level 80
  guide_pk,          // striking back
};
}  // namespace NoviceConst

namespace Ask {
struct startDoEvent {  // a guide of the new player begins if it is due
  using Answer = void;
  i64 guide = 0;
};
struct markNovice {  // and is done
  using Answer = void;
  i64 guide = 0;
};
}  // namespace Ask
