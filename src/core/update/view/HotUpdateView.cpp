#include "core/update/messages.h"

namespace {
/// Stands before the player from the first second until the login view opens.
class HotUpdateView : public BaseView {
  struct Bar {
    W self, fill, effectNode;
  };
  struct {
    W bgImg, lblRate;
    Bar pro;
  } ui = bound();
  std::string tips = "正在获取服更新地址";
  i64 max_value = 10000, value = 0;
  Timer waiting = every(0.1, [this] { setValue(value + 100 > max_value ? 0 : value + 100); });  // nothing can be measured yet

 public:
  HotUpdateView() {
    using Me = HotUpdateView;
    listen<&Me::onStage, &Me::onCompared, &Me::onSize>();
    ui.bgImg->setPictureName("ui/loding/st_loading_bg.jpg");
    ui.lblRate->setText(tips);
  }

 private:
  void setValue(i64 now) {
    value = now;
    const double part = max_value > 0 ? double(now) / double(max_value) : 0;
    ui.pro.fill->width = ui.pro.effectNode->x = int(part * ui.pro.self->width);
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
    const auto megabytes = [](i64 bytes) {
      char shown[32];
      return std::string(shown, size_t(std::snprintf(shown, sizeof shown, "%.2fM", double(bytes) / 1048576)));
    };
    ui.lblRate->setText(tips + megabytes(size.done) + "/" + megabytes(size.total));
  }
};
const View<HotUpdateView> view{{.layout = "ui/hotUpdateView.ui", .order = 800}};
}  // namespace
