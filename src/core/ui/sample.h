#pragma once
#include "core/ui/view.h"

/// An opening that has something to show, named beside the view's registration where the view is empty unless it is told what:
///   const Sample sample{Open::RankView{.type = 3}};
/// The test of all views, the gallery and the driver open it so.
struct SampleBase : Registered<SampleBase> {
  SampleBase(std::string_view view, const void* how) : Registered(0), view(view), how(how) {}
  std::string_view view;
  const void* how;
};
template <class How> struct Sample : SampleBase {
  Sample(How given) : SampleBase(reflect::typeName<How>(), &shown), shown(std::move(given)) {}
  const How shown;
};
BaseView* openSample(std::string_view view);  // or as it opens by itself; a popup does not wait for its turn
