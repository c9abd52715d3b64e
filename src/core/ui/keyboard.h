#pragma once

namespace Event {
struct DeveloperKey {  // a released key. This event comes only with the setting Debug
  int key = 0;
};
}  // namespace Event
