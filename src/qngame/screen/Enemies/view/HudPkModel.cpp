#include "core/ui/view.h"
#include "qngame/screen/Enemies/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"

namespace {
/// The menu of PK modes, by which the player chooses whom their character may attack.
class HudPkModel : public BaseView {
  struct {
    std::array<W, PK_MODE_END> mode;
  } ui = bound();

 public:
  HudPkModel() {
    listen<&HudPkModel::onPlayer>();
    for (i64 n = 1; n <= PK_MODE_END; ++n) onClick<&HudPkModel::choose>(button(n), modeOf(n));
  }
  void updateView() {
    for (i64 n = 1; n <= PK_MODE_END; ++n) button(n)->child("select").setVisible(the<MainPlayData>().pkMode == modeOf(n));
  }

 private:
  W button(i64 n) const { return nth(ui.mode, n); }
  static i64 modeOf(i64 button) { return button == PK_MODE_END ? PK_MODE_PEACE : button; }  // the last button stands for peace
  void choose(i64 mode) {
    send<c2s::change_pk_mode>(mode);
    close();
  }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (e.key == ROLEATTRIB_PK_MODE) updateView();
  }
};
const View<HudPkModel> view{{.style = Style::Prop}};
}  // namespace
