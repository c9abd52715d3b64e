/*
 * Opens a view with the example registered under its name.
 */
#include "core/ui/sample.h"

// The first sample of that name counts; without one, null is passed.
BaseView* openSample(std::string_view view) {
  auto& all = SampleBase::inOrder();
  const auto sample = std::ranges::find(all, view, &SampleBase::view);
  constexpr BaseView* noParent = nullptr;
  return the<ViewManager>().openNow(view, noParent, sample == all.end() ? nullptr : (*sample)->how);
}
