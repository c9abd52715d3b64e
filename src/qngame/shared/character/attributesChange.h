#pragma once

namespace Event {
struct AttributesChange {  // those that a character has now
  bool hero = false;
};
}  // namespace Event
