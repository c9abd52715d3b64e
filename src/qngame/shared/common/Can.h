#pragma once
#include "qngame/shared/common/GameConsts.h"

/// Whether something can be done. If not, it holds the reason: a text, or the item or money that is lacking. A button that can't act yet is
/// grey, but a touch still shows the reason:
///   ui.btnUp->grey = !can;   after setEnabled(false) it would say nothing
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
  std::string why;
  i64 item = 0;
  std::optional<Money> money;
};
void refuse(const Can& can);  // shows the reason to the player
