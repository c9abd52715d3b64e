#pragma once
#include "core/ui/view.h"

/// For a view that is empty unless it is told what to show: an opening that shows something. It stands beside the view's registration:
///   const Sample sample{Open::RankView{.type = 3}};
/// The test of all views, the gallery and the driver use it.
struct SampleBase : Registered<SampleBase> {
  SampleBase(std::string_view view, const void* how) : Registered(0), view(view), how(how) {}
  std::string_view view;
  const void* how;
};
template <class How> struct Sample : SampleBase {
  Sample(How given) : SampleBase(reflect::typeName<How>(), &shown), shown(std::move(given)) {}
  const How shown;
};
BaseView* openSample(std::string_view view);  // by its Sample, if it has one; a popup doesn't wait for its turn
