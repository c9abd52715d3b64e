#include "core/ui/view.h"
#include "platform/widget/brush.h"
#include "qngame/growth/JingJie/JingJieController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/Scene/HeadTitle.h"

namespace {
/// The realm's new title flies to its place above the player's head, while everything else is dimmed.
class TitleFlyView : public BaseView {
  struct {
    W imgTitle;
  } ui = bound();

 public:
  TitleFlyView() {
    root().paint = [this](Brush& brush) { dim(brush); };
    listen<&TitleFlyView::onOther>();
  }
  void updateView() {
    const auto place = the<HeadTitle>().getJingJieTitlePos();
    if (!place || the<HeadTitle>().getWords().empty()) return close();
    the<HeadTitle>().switchJingJieTitleState(false);  // hides the title above the head until this view closes
    const Rect screen = root().getWorldRect();
    const float x = float(place->x) - screen.x - ui.imgTitle->width / 2;
    const float y = float(place->y) - screen.y;
    ui.imgTitle->setPictureName(JingJieController::getJingJieTitleImgByType(the<MainPlayData>().jingJieLevel));
    ui.imgTitle->setText(the<HeadTitle>().getRealm());
    ui.imgTitle->setPosition(x, ui.imgTitle->y);
    ui.imgTitle->runAction(Action::sequence({Action::moveTo(1, x, y), Action::call([this] { close(); })}));
  }
  void onClose() override { the<HeadTitle>().switchJingJieTitleState(true); }

 private:
  void onOther(const Event::UIShow& e) {
    if (e.ui != this && e.row.isWindow()) close();
  }
  /// Rounds the place to whole pixels of the screen. Otherwise a bright line could remain between two dark rectangles.
  static Rect onPixels(const Brush& brush, Rect place) {
    const Rect at = brush.toScreen(place);
    constexpr float slack = 0.25f;  // keeps later inexact sums from falling below the whole number
    return brush.fromScreen(
        {std::floor(at.x) + slack, std::floor(at.y) + slack, std::floor(at.width) + slack, std::floor(at.height) + slack});
  }
  /// Darkens everything around the title.
  void dim(Brush& brush) const {
    constexpr float lower = 4;  // how much lower than the title the bright rectangle is
    const Colour shade = rgb(0).with(150.0 / 255);
    const Widget& all = widgets;
    const Widget& title = *ui.imgTitle;
    const Rect hole = onPixels(brush, {title.x, title.y + lower, title.width, title.height});
    brush.fill({0, 0, all.width, hole.y}, shade);
    brush.fill({0, hole.y, hole.x, hole.height}, shade);
    brush.fill({hole.x + hole.width, hole.y, all.width - hole.x - hole.width, hole.height}, shade);
    brush.fill({0, hole.y + hole.height, all.width, all.height - hole.y - hole.height}, shade);
  }
};
const View<TitleFlyView> view{{.order = UI_ORDER_TIP, .style = Style::None}};
}  // namespace
