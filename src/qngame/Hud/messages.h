#pragma once
#include "core/run/ask.h"

class Widget;
namespace Ask {
/// The button of a system on the main screen, for guides and for what flies there: the one that unfolds them all while they are folded.
struct getBtnNodeById {
  using Answer = Widget*;
  i64 system = 0;
};
/// That of an offer or event along the top, as HudButton numbers them; nothing while it does not show.
struct getRSystemBtn {
  using Answer = Widget*;
  i64 button = 0;
};
struct getSkillBtnPos {  // from 1
  using Answer = Widget*;
  i64 index = 0;
};
}  // namespace Ask
