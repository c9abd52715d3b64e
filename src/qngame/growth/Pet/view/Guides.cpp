#include "core/ui/view.h"
#include "qngame/growth/Pet/PetController.h"
#include "qngame/shared/character/Figures.h"

namespace {
/// Explains that the player's first pet comes along. Once this popup closes, the pet attacks by itself.
class guide_pet_skill : public BaseView {
  struct {
    W btn, closebtn;
  } ui = bound();

 public:
  guide_pet_skill() {
    constexpr i64 finger = 79389;
    addEffect(ui.btn, finger, {.z = 999});
    for (W button : {ui.btn, ui.closebtn}) onClick<&guide_pet_skill::end>(button);
  }

 private:
  void end() {
    close();
    send<c2s::pet_magic_experience>();                   // says that the player has closed this popup
    the<PetController>().change_hero_mode(PET_ATTACKS);  // from now on, the pet attacks by itself
  }
};
const View<guide_pet_skill> trial{{.order = UI_ORDER_TIP, .style = Style::Modal, .comes = Comes::InTurn}};
}  // namespace
