#include "playing.h"

#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "qngame/shared/world/MainTown.h"

void Playing::goToTown() {
  session().character.temporary<WorldState>().drops.clear();  // otherwise the best items on the ground would come along
  World(session()).enterMap(mainTown);
  World(session()).healAll();
  step(0.1);
}
bool Playing::comes(std::string_view popup) {
  constexpr int most = 40;  // more popups than ever wait for their turn
  auto& views = the<ViewManager>();
  for (int turn = 0; turn < most && !isOpen(popup); ++turn) {
    step(0.3);
    // popups come one at a time: the awaited one gets its turn once the others have closed
    for (auto* view : std::vector(views.getTopViews()))
      if (view->isShow() && view->getRow().isPopup() && view->getName() != popup) view->close();
  }
  return isOpen(popup);
}
void Playing::closePopups() { comes("no popup of this name"); }
