#include "core/ui/tabs.h"
#include "platform/draw/pictures.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// Opening this window removes the bubble at its button.
class LegendEquipBaseView : public TabView {
 public:
  LegendEquipBaseView() {
    ask(Ask::closeADView{.button = BUTTON_SHENZHUANG, .forGood = true});
    listen<&LegendEquipBaseView::onOpened>();
  }

 private:
  /// The owner may bring a title for the whole window. It stands there until the player turns to another tab, which has a title of its own.
  void onOpened(const Event::UIOpenEnd& e) {
    constexpr const char* titleOfWindow = "tl_title.png";
    if (e.ui == this && the<Pictures>().has(titleOfWindow)) root().lettering = titleOfWindow;
  }
};

constexpr std::string_view title = "ui/title/LegendSBView.png";

// clang-format off
const TabWindow windows[] = {
    {{.name = "LegendEquipBaseView", .sys_id = {SYS_LEGEND_EQUIP}, .red_dot = 100050000}, Frame::Window, "龙族神装", {
        {"主角", "LegendEquipRoleView", 100051000, {}, "", nullptr, title},
        {"英雄", "LegendEquipHeroView", 100052000, {SYS_HERO}, "", nullptr, title}}, madeOf<LegendEquipBaseView>},
    {{.name = "LegendEquipRoleView"}, Frame::Menu, "", {
        {"热血", "LEChildRoleRx", 100051001, {18, 1, 1, 1}},
        {"神装", "MainPlayerMenuView", 100051300, {18, 1, 2}},
        {"特戒", "MainPlayerMenuView2", 100051301, {18, 1, 3}},
        {"神器", "MainJinjieEquipPage2", 100051400, {18, 1, 4}},
        {"副装", "MainJinjieEquipPage", 100051500, {18, 1, 5}},
        {"法宝", "FabaoBaseView", 100051600, {18, 1, 6}}}},
    {{.name = "LegendEquipHeroView"}, Frame::Menu, "", {
        {"热血", "LEChildHeroRx", 100052001, {18, 2, 1, 1}},
        {"神装", "HeroMenuView3", 100052500, {18, 2, 2, 1}},
        {"特戒", "HeroMenuView", 100052320, {18, 2, 3, 1}},
        {"神器", "HeroMenuView2", 100052310, {18, 2, 4, 1}},
        {"副装", "HeroJinjieEquipPage", 100052400, {18, 2, 5, 1}}}},
};
// clang-format on
}  // namespace
