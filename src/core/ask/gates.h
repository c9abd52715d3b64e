#pragma once
#include "core/ask/ask.h"

namespace Ask {
/// Systems, such as shops and dungeons, open with the player's level and some days after the server's opening. A gate names a system, or a
/// part of one: {39}, {5, 2, 1}.
struct isSystemClosed {
  using Answer = bool;
  std::vector<int> gate;
  bool tell = false;  // whether to show the player why it is closed
};
struct getPlayerLevel {
  using Answer = i64;
};
struct isPlayerBusy {  // the menu is open, or the player fights a boss or other people, or answers a quiz: don't interrupt without need
  using Answer = bool;
};
struct showTip {  // floats over everything for a moment
  using Answer = void;
  std::string text;
};
struct showHelp {  // explains the page that the player looks at
  using Answer = void;
  i64 language = 0;  // the number of a text of the language table
};
}  // namespace Ask
