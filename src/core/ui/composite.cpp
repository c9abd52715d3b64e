/*
 * Finds a layout by its name, parses its file once and gives out a clone each time, so callers may
 * change what they get without touching the stored one.
 */
#include "core/ui/composite.h"

#include "base/parts.h"
#include "platform/os/files.h"
#include "platform/widget/layout.h"

namespace {
struct Layouts {
  std::map<std::string, std::string, std::less<>> files;
  std::map<std::string, std::unique_ptr<Widget>, std::less<>> read;
};
const Service<Layouts> service{Life::Run, 65};
}  // namespace

std::unique_ptr<Widget> loadLayout(std::string_view name) {
  Layouts& layouts = the<Layouts>();
  // A failed load leaves a null entry here, so the next call tries again.
  auto& layout = layouts.read[std::string(name)];
  if (!layout) {
    if (layouts.files.empty()) layouts.files = the<Files>().byName("ui", ".ui");  // only now, so that the logo needn't wait for the search
    const auto file = layouts.files.find(name);
    const auto content = file == layouts.files.end() ? std::nullopt : the<Files>().read(file->second);
    if (!content) throw Error(text("there is no layout %s.ui", name));
    layout = parseLayout(file->second, *content);
  }
  return layout->clone();
}
