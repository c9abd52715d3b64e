#include "core/ui/composite.h"

#include "base/parts.h"
#include "platform/os/files.h"

namespace {
struct Layouts {
  std::map<std::string, std::unique_ptr<Widget>, std::less<>> read;
};
const Service<Layouts> service{Life::Run, 65};
}  // namespace

std::unique_ptr<Widget> loadLayout(std::string_view file) {
  auto& layout = the<Layouts>().read[std::string(file)];
  if (!layout) {
    const auto content = the<Files>().read(file);
    if (!content) throw Error(text("no layout %s", file));
    layout = parseLayout(std::string(file), *content);
  }
  return layout->clone();
}

void WidgetOwner::disableWidgetInPeriod(W w, double seconds) {
  w->setEnabled(false);
  w->runAction(Action::sequence({Action::delay(seconds), Action::call([w] { w->setEnabled(true); })}));
}
