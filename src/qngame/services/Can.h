#pragma once
#include "base/base.h"

/// True, or why not: a text, or an item that is lacking.
class Can {
 public:
  Can() = default;
  Can(const char* why) : why(why) {}
  Can(i64 item) : item(item) {}
  Can(bool) = delete;  // a bare false has no reason
  explicit operator bool() const { return why.empty() && !item; }
  bool operator==(const Can&) const = default;
  std::string why;
  i64 item = 0;
};
void refuse(const Can& can);  // shows it
