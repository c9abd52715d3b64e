#pragma once
#include "core/net/message.h"
#include "qngame/Hud/messages.h"

constexpr HudButton MOUDLE_KFHD{2};

namespace c2s {
/// A press on a page of the hall. What the operation says is the page's own affair.
struct executeSpecialEvent {
  i64 script, index, operation;
  std::string text;
};
/// The same on a page of a festival.
struct exec_festival_event {
  i64 festival, index, operation;
};
}  // namespace c2s
