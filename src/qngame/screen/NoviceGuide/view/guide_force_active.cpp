#include "core/data/gamedata.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// An event of the day has begun; a button leads there. It goes by itself, after some seconds or with the event.
class guide_force_active : public BaseView {
  struct {
    W btn, img_icon, img_word, lab_word;
  } ui = bound();
  enum State : i64 { CountsDown = 1, StaysToTheEnd };
  std::optional<Activity> activity;
  i64 left = 30;
  Timer second;

 public:
  guide_force_active() {
    constexpr i64 glow = 79244;
    onClick<&guide_force_active::go>(ui.btn);
    addEffect(ui.btn, glow, {.z = 8});
  }
  void updateView(const Open::guide_force_active& how) {
    if (activity && (*activity)->id == how.activity) return;
    activity = getActivityShowDataById(how.activity);
    if (!activity) return;
    the<NoviceController>().setGuidAct(how.activity);
    the<NoviceController>().setGuidingAct(true);
    const ActivityShowData& row = *activity->row;
    left = row.show_time.value_or(30);
    ui.img_icon->setPictureName(text("ui/jpg/rchd/rchd_%s.jpg", row.liveness_id));
    ui.img_word->setText("限时活动");
    ui.lab_word->setText(std::string(row.name));
    showTime();
    second = everySecondShown([this] { count(); });
  }
  void onClose() override { the<NoviceController>().setGuidingAct(false); }

 private:
  void showTime() { ui.btn->setText((*activity)->show_state == CountsDown ? text("前往(%ss)", left) : "前往"); }
  void count() {
    --left;
    showTime();
    const i64 state = (*activity)->show_state;
    const bool over = state == StaysToTheEnd && the<GameData>().getCurServerTime() > activity->endTamp;
    if (over || (state == CountsDown && left <= 0)) close();
  }
  void go() {
    constexpr i64 eventMap = 1;
    const auto here = getScene(the<MainPlayData>().mapId);
    const i64 jump = activity ? (*activity)->jump : 0;
    close();
    if (here && here->flag & eventMap) return the<TipController>().showTip("<font color='#ff0000'>当前地图无法传送</font>");
    TransportUtil::jump(jump);
  }
};
const View<guide_force_active> view{{.order = UI_ORDER_NEWS, .comes = Comes::InTurn, .allwayAlive = true, .isSilent = silent}};
}  // namespace
