#pragma once
#include "core/ui/view.h"

namespace Open {
/// The update's one dialog. Its button is the only way on.
struct HotUpdateTips {
  std::string message;
  std::function<void()> onSure{};
  std::string sureName = "确定";
};
}  // namespace Open

namespace Event {
struct UpdateStage {  // what the update is doing now
  std::string text;
};
struct UpdateCompared {};  // the files are compared, and the size of the update is known
struct UpdateSize {
  i64 done = 0, total = 0;  // bytes
};
}  // namespace Event
