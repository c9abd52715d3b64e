#include "core/data/gamedata.h"
#include "core/run/controller.h"
#include "core/sdk/sdkutil.h"
#include "qngame/contests/Arena/WZZFController.h"
#include "qngame/contests/LCZB/LCZBConst.h"
#include "qngame/events/Topic/CityQuiz.h"
#include "qngame/screen/HudTips/HudTipsController.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/NpcView/NpcViewController.h"
#include "qngame/world/Scene/messages.h"

namespace {
/// Calls players to a daily event when it begins: once, and only those who may join. Players in a dungeon are called again outside. On a
/// cross server, which has no button for the event, a line of text announces it, and the button comes when they are home.
class EventCalls : public BaseController {
 public:
  EventCalls() { listen<&EventCalls::onActivity, &EventCalls::onMap, &EventCalls::onShow, &EventCalls::onNpc>(); }
  void reset() override {  // a lost connection isn't a reset: it must not bring a second call
    told = toldOn = unanswered = 0;
    isShown = false;
  }
  void showActiveNoticeView(const Activity* held, bool begun, bool canshow = true);
  bool isShowActiveNoticeView() const { return the<ViewManager>().getOpenedUI("guide_force_active"); }
  void setGuidAct(i64 id) {
    told = id;
    toldOn = the<GameData>().getCurrentDay();
  }
  i64 getGuidAct() const { return told; }
  void setGuidingAct(bool on) { isShown = on; }
  void answer() { unanswered = 0; }

 private:
  void onActivity(const Event::SYNC_ACTIVITY_STATUS& e);
  void onMap(const Event::MapChange& e) {
    if (e.mapId == LCZBConst::city) markFound(LCZBConst::war);  // the war's own page leads to the city, without an NPC
    if (isActivityMap(e.mapId) || isAcrossServers(e.mapId))
      the<ViewManager>().close("guide_force_active");
    else if (unanswered && ask(Ask::getActIsOpen{unanswered}))
      open(Open::guide_force_active{unanswered});
  }
  /// The quiz is held in the town, so no map shows that the player takes part, but its window does: the player needn't be called any more.
  void onShow(const Event::UIShow& e) {
    if (e.name == "CityQuizView") markFound(CityQuiz::activity);
  }
  /// A player who speaks to the event's NPC has found the event, too.
  void onNpc(const Event::NPCClicked& e) {
    if (const auto herald = table<activeEnterDate>().find(e.npc)) markFound(herald->liveness_id.value_or(0));
  }
  void markFound(i64 event) {
    const auto called = getActivityShowDataById(unanswered);
    if (!called || (*called)->liveness_id != event) return;
    setGuidAct(unanswered);  // counts as called even if the call hasn't shown yet: otherwise a lost connection would bring it back
    answer();
    the<ViewManager>().close("guide_force_active");
  }
  // told: the last event to which the player was called; toldOn: the day of that call; unanswered: the event whose call waits for an
  // answer.
  i64 told = 0, toldOn = 0, unanswered = 0;
  bool isShown = false;
};
const Controller<EventCalls> controller{127};

void EventCalls::onActivity(const Event::SYNC_ACTIVITY_STATUS& e) {
  const auto last = getActivityShowDataById(told);
  if (!e.status && last && (*last)->liveness_id == e.type) told = 0;  // the event will be held again
  const double now = the<GameData>().getCurServerTime();
  for (auto& today : getActivityShowData(Activity_Type_Limit))
    if (today->liveness_id == e.type && check_level(today->level_limit) && TransportUtil::isWay(today->jump)) {
      if (e.status && now > today.endTamp) continue;  // events may be held several times a day: this time is over
      constexpr double news = 60;                     // seconds; players who come later aren't called
      const bool begins = e.status && now < today.startTamp + news;
      const bool isAbroad = isAcrossServers(the<MainPlayData>().mapId);
      const i64 times = isAbroad ? 3 : 1;  // the player is fighting on a cross server, and sees no button
      if (begins && (isAbroad || !today->show_state))
        the<HudTipsController>().showRunTip(text("%s已经开启，各路勇士速来一战！", today->name), times);
      return showActiveNoticeView(&today, e.status);
    }
}
void EventCalls::showActiveNoticeView(const Activity* held, bool begun, bool canshow) {
  if (SdkUtil::isShenHe()) return;
  const bool heard = held && (*held)->id == told && toldOn == the<GameData>().getCurrentDay() && !isShown && unanswered != told;
  if (!held || !begun || heard) return the<ViewManager>().close("guide_force_active");
  if (!canshow || !(*held)->show_state) return;
  unanswered = (*held)->id;
  if (!WZZFController::isWZZFMap() && !isAcrossServers(the<MainPlayData>().mapId)) open(Open::guide_force_active{unanswered});
}

/// Announces that an event has begun; a button leads to it. It closes by itself, after some seconds or when the event ends.
class guide_force_active : public BaseView {
  struct {
    W btn, closeBtn, img_icon, img_word, lab_word;
  } ui = bound();
  enum State : i64 { CountsDown = 1, StaysToTheEnd };
  std::optional<Activity> activity;
  i64 left = 30;
  Timer second;

 public:
  guide_force_active() {
    constexpr i64 glow = 79244;
    onClick<&guide_force_active::go>(ui.btn);
    onClick<&guide_force_active::decline>(ui.closeBtn);
    addEffect(ui.btn, glow, {.z = 8});
  }
  void updateView(const Open::guide_force_active& how) {
    if (activity && (*activity)->id == how.activity) return;
    activity = getActivityShowDataById(how.activity);
    if (!activity) return;
    the<EventCalls>().setGuidAct(how.activity);
    the<EventCalls>().setGuidingAct(true);
    const ActivityShowData& row = *activity->row;
    left = row.show_time.value_or(30);
    ui.img_icon->setPictureName(text("ui/jpg/rchd/rchd_%s.jpg", row.liveness_id));
    ui.img_word->setText("限时活动");
    ui.lab_word->setText(std::string(row.name));
    showTime();
    second = everySecondShown([this] { count(); });
  }
  void onClose() override { the<EventCalls>().setGuidingAct(false); }

 private:
  void showTime() { ui.btn->setText((*activity)->show_state == CountsDown ? text("前往(%ss)", left) : "前往"); }
  void count() {
    --left;
    showTime();
    const i64 state = (*activity)->show_state;
    const bool over = state == StaysToTheEnd && the<GameData>().getCurServerTime() > activity->endTamp;
    if (over || (state == CountsDown && left <= 0)) {
      the<EventCalls>().answer();
      close();
    }
  }
  void decline() {
    the<EventCalls>().answer();
    close();
  }
  void go() {
    constexpr i64 eventMap = 1;
    const auto here = getScene(the<MainPlayData>().mapId);
    const i64 jump = activity ? (*activity)->jump : 0;
    close();
    if (here && here->flag & eventMap) return the<TipController>().showTip("<font color='#ff0000'>当前地图无法传送</font>");
    the<EventCalls>().answer();
    TransportUtil::jump(jump);
  }
};
const View<guide_force_active> view{{.order = UI_ORDER_NEWS, .comes = Comes::InTurn, .allwayAlive = true, .isSilent = silent}};
}  // namespace
