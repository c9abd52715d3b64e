#pragma once
#include "base/base.h"

/// Numbered flags as the server packs them: key 1 is the lowest bit of the first 32-bit word, key 33 that of the second.
class bitNew {
 public:
  using Changed = std::function<void(i64 key, bool on)>;
  bitNew() = default;
  explicit bitNew(Changed changed) : changed(std::move(changed)) {}
  /// Calls `changed` for each flag that changes: word by word, and in each word the highest key first. Words that are not given keep their
  /// flags.
  void setNums(const List& given);
  bool getBits(i64 key) const;

 private:
  std::vector<std::uint32_t> words;
  Changed changed;
};
