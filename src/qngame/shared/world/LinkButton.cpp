#include "qngame/shared/world/LinkButton.h"

#include "core/run/controller.h"
#include "qngame/shared/character/FactsController.h"

namespace {
/// Waits for the closed way of a grey button to open.
class ClosedWay : public Owner {
 public:
  explicit ClosedWay(Widget& button) : button(button) { listen<&ClosedWay::onFacts>(); }
  std::function<bool()> isOpen;  // empty once the way has opened: from then on, the button may be grey for another reason

 private:
  void onFacts(const Event::FactsChange&) {
    if (!isOpen || !isOpen()) return;
    isOpen = nullptr;
    button.grey = false;
  }
  Widget& button;
};
void showUntilOpen(W button, std::function<bool()> isOpen) {
  button->grey = !isOpen();
  if (button->grey)
    button->own<ClosedWay>().isOpen = std::move(isOpen);
  else
    button->disown<ClosedWay>();
}
}  // namespace

void showWay(W button, i64 link) {
  showUntilOpen(button, [link] { return canFollow(link); });
}
void showWay(W button, std::string_view command) {
  showUntilOpen(button, [command = std::string(command)] { return TransportUtil::checkCanShowGetWay(command); });
}
