#pragma once
#include "qngame/shared/common/GameConsts.h"

/// Whether something can be done. If not, it holds the reason: a text, or the item or money that is lacking. A button that can't act yet is
/// only grey, not disabled, so that a touch still shows the reason:
///   ui.btnUp->grey = !can;
class [[nodiscard]] Can {
 public:
  Can() = default;
  Can(const char* why) : why(why) {}
  Can(std::string why) : why(std::move(why)) {}
  template <std::integral N> Can(N item) : item(item) {}
  Can(Money money) : money(money) {}
  Can(bool) = delete;  // a bare false has no reason
  explicit operator bool() const { return why.empty() && !item && !money; }
  bool operator==(const Can&) const = default;
  std::string why;             // the reason; if an item is lacking, the page's own words for that, or none
  i64 item = 0;                // the item that is lacking
  std::optional<Money> money;  // the money that is lacking
};
void refuse(const Can& can);  // shows the reason to the player, and the ways to get what is lacking
