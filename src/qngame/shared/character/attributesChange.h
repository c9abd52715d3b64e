#pragma once

namespace Event {
struct AttributesChange {  // the attributes of the player or the hero have changed
  bool hero = false;
};
}  // namespace Event
