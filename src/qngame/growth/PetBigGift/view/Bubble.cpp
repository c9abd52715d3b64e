#include "core/ui/view.h"
#include "qngame/growth/Pet/PetDemo.h"
#include "qngame/growth/PetBigGift/PetBigGiftController.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// A bubble at the button of the gifts, which demonstrates the skill from one of them.
class guide_petYD_view : public BaseView {
  struct {
    W tipNode1, fightContainer, damage_show, skillName;
  } ui = bound();
  PetDemo demo{PetDemoStages::bubble, ui.fightContainer, ui.damage_show, ui.skillName};

 public:
  guide_petYD_view() {
    ui.tipNode1->scale = 0.5f;  // its layout is twice as large as the bubble
    ui.tipNode1->clicked = [] { TransportUtil::go(SYS_PET_GIFT, 2); };
  }
  void onShow() override {
    constexpr i64 roar = 2010006;
    demo.play(roar);
  }
};
const View<guide_petYD_view> bubble{{.order = UI_ORDER_MAIN + 1,
                                     .style = Style::None,
                                     .comes = Comes::Beside,
                                     .stays = offerStays,
                                     .allwayAlive = true,
                                     .isSilent = silent}};
const Promotion gift{BUTTON_PET_BIG_GIFT, "guide_petYD_view", 3,
                     [] { return TransportUtil::is_open_sys(SYS_PET_GIFT) && !the<PetBigGiftController>().isSellOut(); }};
}  // namespace
