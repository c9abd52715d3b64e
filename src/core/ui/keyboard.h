#pragma once

namespace Event {
struct DeveloperKey {  // a released key, heard only with the setting Debug
  int key = 0;
};
}  // namespace Event
