/*
 * Shows a message with one button and, once that button has closed the dialog, runs the action
 * that the caller gave.
 */
#include "core/ui/sample.h"
#include "core/update/messages.h"

namespace {
class HotUpdateTips : public BaseView {
  struct {
    W dest, btn2;
  } ui = bound();
  std::function<void()> onSure;

 public:
  HotUpdateTips() { onClick<&HotUpdateTips::sure>(ui.btn2); }
  void updateView(const Open::HotUpdateTips& how) {
    ui.dest->setText(how.message);
    ui.btn2->setText(how.sureName);
    onSure = how.onSure;
  }

 private:
  void sure() {
    // Copied first, so that the call doesn't depend on a member of a view that is already closed.
    const auto fn = onSure;
    close();
    if (fn) fn();
  }
};
const View<HotUpdateTips> view{{.layout = "hotUpdateTips", .order = 900}};
const Sample sample{Open::HotUpdateTips{"网络异常请重试"}};
}  // namespace
