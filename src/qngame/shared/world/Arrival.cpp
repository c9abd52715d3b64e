#include "qngame/shared/world/Arrival.h"

#include "core/ui/view.h"
#include "qngame/shared/common/Events.h"

namespace {
class Arrival : public Owner {
 public:
  explicit Arrival(Widget&) { listen<&Arrival::onMap>(); }
  void await(BaseView& leaving) {
    constexpr double patience = 5;  // curtains and the way there take their time; a later map has another reason
    window = &leaving;
    waiting = after(patience, [] {});
  }

 private:
  void onMap(const Event::MapChange&) {
    if (waiting) window->close();
  }
  BaseView* window = nullptr;  // whose widget owns this
  Timer waiting;
};
}  // namespace

void closeOnArrival() {
  if (auto* window = the<ViewManager>().getFrontWindow()) window->root().own<Arrival>().await(*window);
}
