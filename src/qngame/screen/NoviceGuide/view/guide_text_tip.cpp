#include "core/ui/sample.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
/// A line of text with the player's next step, or with a monster's last words.
class guide_text_tip : public BaseView {
  struct {
    W txtBG, s_guideTxt;
  } ui = bound();
  const float usual = ui.txtBG->y;
  Timer end;

 public:
  void updateView(const Open::guide_text_tip& how) {
    if (how.text.empty()) return close();
    ui.txtBG->y = how.y.value_or(usual);
    ui.s_guideTxt->setText(how.text);
    end = after(how.seconds, [this] { close(); });
  }
};
const View<guide_text_tip> view{
    {.order = UI_ORDER_MAIN + 1, .style = Style::None, .comes = Comes::Beside, .allwayAlive = true, .isSilent = silent}};
const Sample sample{Open::guide_text_tip{"前方有BOSS出没，小心应战", 4, {}}};
}  // namespace
