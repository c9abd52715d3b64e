#include "core/update/messages.h"
#include "platform/widget/brush.h"

namespace {
/// What the player sees while the client starts, if that takes longer than a second.
class HotUpdateView : public BaseView {
  struct {
    W bgImg, lblRate, pro, effectNode;
  } ui = bound();
  std::string tips = "正在获取服更新地址";
  i64 max_value = 10000, value = 0;  // of the progress bar
  /// While nothing can be measured, the bar fills again and again.
  Timer waiting = every(0.1, [this] { setValue(value + 100 > max_value ? 0 : value + 100); });

 public:
  HotUpdateView() {
    using Me = HotUpdateView;
    listen<&Me::onStage, &Me::onCompared, &Me::onSize>();
    ui.bgImg->setPictureName("ui/loding/st_loading_bg.jpg");
    ui.lblRate->setText(tips);
    ui.effectNode->paint = drawLight;
  }

 private:
  /// A light that rides on the end of the filled bar.
  static void drawLight(Brush& brush) {
    constexpr Rect around{-17, -12, 40, 40};
    if (!brush.drawFile("update_light.png", around)) brush.pool(rgb(0xffd24a), around);
  }
  void setValue(i64 now) {
    value = now;
    const double part = max_value > 0 ? double(now) / double(max_value) : 0;
    ui.pro->setProgress(double(now), double(max_value));
    constexpr double barWidth = 1273;
    ui.effectNode->x = float(barWidth * part);
    ui.lblRate->setText(text("%s%s%%", tips, i64(part * 100)));
  }
  void onStage(const Event::UpdateStage& stage) {
    tips = stage.text;
    ui.lblRate->setText(tips);
  }
  void onCompared(const Event::UpdateCompared&) {
    waiting.stop();
    setValue(max_value);
  }
  void onSize(const Event::UpdateSize& size) {
    waiting.stop();
    max_value = size.total;
    setValue(size.done);
    constexpr double megabyte = 1048576;
    ui.lblRate->setText(text("%s%.2fM/%.2fM", tips, double(size.done) / megabyte, double(size.total) / megabyte));
  }
};
const View<HotUpdateView> view{{.layout = "hotUpdateView", .order = 800, .isSilent = [] { return true; }}};
}  // namespace
