#pragma once
#include "core/ui/view.h"

struct SampleBase : Registered<SampleBase> {
  SampleBase(std::string_view view, const void* how) : Registered(0), view(view), how(how) {}
  std::string_view view;
  const void* how;
};
/// An example of what a view can show, for a view that is empty if it is opened without anything. It stands beside the view's registration:
///   const Sample sample{Open::RankView{.type = 3}};
/// The test of all views, the gallery and the driver use it.
template <class How> struct Sample : SampleBase {
  Sample(How given) : SampleBase(reflect::typeName<How>(), &shown), shown(std::move(given)) {}
  const How shown;
};
BaseView* openSample(std::string_view view);  // opens a view with its Sample, if it has one; a popup doesn't wait for its turn
