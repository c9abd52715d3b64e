#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/run/controller.h"
#include "core/sdk/sdkutil.h"
#include "platform/draw/pictures.h"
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
#include "qngame/shared/world/leaving.h"
#include "qngame/world/NpcView/NpcViewController.h"
#include "qngame/world/Scene/messages.h"

namespace {
/// When a daily event begins, invites the player once by a button that leads there, if they may join. On maps from which no button can lead
/// there, a line of text announces the event, and the button comes once the player has left that map.
class EventInvitations : public BaseController {
 public:
  EventInvitations() {
    using Me = EventInvitations;
    listen<&Me::onActivity, &Me::onMap, &Me::onShow, &Me::onNpc>();
  }
  void reset() override {  // a lost connection isn't a reset: it must not bring a second invitation
    invitedTo = invitedOn = unanswered = 0;
    isShown = false;
  }
  void showActiveNoticeView(const Activity* held, bool begun, bool canshow = true);  // canshow: if false, only closes the invitation
  bool isShowActiveNoticeView() const { return the<ViewManager>().getOpenedUI("guide_force_active"); }
  void setGuidAct(i64 id) {  // the player has been invited to that event
    invitedTo = id;
    invitedOn = the<GameData>().getCurrentDay();
  }
  i64 getGuidAct() const { return invitedTo; }
  void setGuidingAct(bool on) { isShown = on; }
  void stopInviting() { unanswered = 0; }

 private:
  void onActivity(const Event::SYNC_ACTIVITY_STATUS& e);
  void onMap(const Event::MapChange& e) {
    if (e.mapId == LCZBConst::city) withdrawInvitationTo(LCZBConst::war);  // the player has come to the war without the invitation
    if (isActivityMap(e.mapId) || isAcrossServers(e.mapId))
      the<ViewManager>().close("guide_force_active");
    else if (unanswered && ask(Ask::getActIsOpen{unanswered}))
      open(Open::guide_force_active{unanswered});  // for players who were in a dungeon or on a cross server
  }
  /// The quiz is held in the town, so no map shows that the player takes part, but its window does: the player needs no invitation any
  /// more.
  void onShow(const Event::UIShow& e) {
    if (e.name == "CityQuizView") withdrawInvitationTo(CityQuiz::activity);
  }
  /// Most events have an NPC who lets players in. Those who speak to the NPC need no invitation any more.
  void onNpc(const Event::NPCClicked& e) {
    if (const auto herald = table<activeEnterDate>().find(e.npc)) withdrawInvitationTo(herald->liveness_id.value_or(0));
  }
  bool hasAnswered(i64 event) const {
    const bool wasInvitedToday = event == invitedTo && invitedOn == the<GameData>().getCurrentDay();
    const bool isUndecided = isShown || unanswered == event;
    return wasInvitedToday && !isUndecided;
  }
  void withdrawInvitationTo(i64 event) {
    const auto invitation = getActivityShowDataById(unanswered);
    if (!invitation || (*invitation)->liveness_id != event) return;
    setGuidAct(unanswered);  // even if the invitation hasn't shown yet; otherwise a lost connection would bring it back
    stopInviting();
    the<ViewManager>().close("guide_force_active");
  }
  // events are named by the ids of their rows in ActivityShowData, which getActIsOpen takes, too
  i64 invitedTo = 0;     // the last event to which the player was invited
  i64 invitedOn = 0;     // the day of that invitation
  i64 unanswered = 0;    // the event whose invitation waits for an answer
  bool isShown = false;  // whether the invitation is open
};
const Controller<EventInvitations> controller{127};

/// Whether the player is where no button can lead them to an event: on a cross server, at another event, or in a dungeon.
bool isAway() {
  const i64 map = the<MainPlayData>().mapId;
  return WZZFController::isWZZFMap() || isAcrossServers(map) || isActivityMap(map);
}
/// Announces by a line of text that an event has just begun, unless a button does so.
void announceByText(const Activity& event, double now) {
  constexpr double news = 60;  // seconds; players who come later see no text
  const bool hasButton = event->show_state && !isAway();
  if (now >= event.startTamp + news || hasButton) return;
  const i64 times = isAway() ? 3 : 1;  // a player who fights there may overlook the text
  the<HudTipsController>().showRunTip(text("%s已经开启，各路勇士速来一战！", event->name), times);
}
void EventInvitations::onActivity(const Event::SYNC_ACTIVITY_STATUS& e) {
  const bool hasBegun = e.status;  // otherwise, the event has ended
  if (!hasBegun) {
    const auto last = getActivityShowDataById(invitedTo);
    if (last && (*last)->liveness_id == e.type) invitedTo = 0;  // so that the player is invited again the next time
  }
  const double now = the<GameData>().getCurServerTime();
  for (auto& event : getActivityShowData(Activity_Type_Limit)) {
    if (event->liveness_id != e.type) continue;
    const bool mayJoin = check_level(event->level_limit) && TransportUtil::isOpenLink(event->jump);
    if (!mayJoin) continue;
    // An event that is held several times a day has a row for each time. The one that begins now isn't over yet.
    const bool isOver = now > event.endTamp;
    if (hasBegun && isOver) continue;
    if (hasBegun) announceByText(event, now);
    return showActiveNoticeView(&event, hasBegun);  // opens the invitation or, at the end of the event, closes it
  }
}
void EventInvitations::showActiveNoticeView(const Activity* held, bool begun, bool canshow) {
  if (SdkUtil::isShenHe()) return;  // no invitations while an app store reviews the game
  if (!held || !begun || hasAnswered((*held)->id)) return the<ViewManager>().close("guide_force_active");
  const bool hasInvitation = (*held)->show_state != 0;  // other events are only announced by a text
  if (!canshow || !hasInvitation) return;
  unanswered = (*held)->id;
  if (!isAway()) open(Open::guide_force_active{unanswered});  // otherwise onMap() opens it when the player is back
}

struct InvitationPictures {
  i64 id;
  std::string_view picture, title;
};
/// Announces that an event has begun; a button leads to it. It closes by itself, after some seconds or when the event ends.
class guide_force_active : public BaseView {
  struct {
    W btn, closeBtn, img_icon, img_word, lab_word;
  } ui = bound();
  enum State : i64 { CountsDown = 1, StaysToTheEnd };  // values of show_state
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
    the<EventInvitations>().setGuidAct(how.activity);  // notes that the player has been invited to this event
    the<EventInvitations>().setGuidingAct(true);       // notes that the invitation is open
    const ActivityShowData& row = *activity->row;
    left = row.show_time.value_or(30);
    const auto own = table<InvitationPictures>().find(row.liveness_id);
    ui.img_icon->setPictureName(pictureOf(row.liveness_id, own));
    ui.img_word->setText("限时活动");
    ui.img_word->lettering = std::string(own ? own->title : "huoDong_smallTitle1.png");
    ui.lab_word->setText(std::string(row.name));
    showTime();
    second = everySecondShown([this] { passSecond(); });
  }
  void onShow() override {
    root().scale = 0.1f;
    root().runAction(Action::scaleTo(0.2, 1));
  }
  void onClose() override { the<EventInvitations>().setGuidingAct(false); }

 private:
  static std::string pictureOf(i64 event, Found<InvitationPictures> own) {
    const std::string folder = "ui/jpg/rchd/", ofAll = folder + "rchd_xsBigBg14.jpg";
    const auto wanted = folder + (own ? std::string(own->picture) : text("rchd_%s.jpg", event));
    auto& files = the<Pictures>();
    return !files.has(wanted) && files.has(ofAll) ? ofAll : wanted;
  }
  void showTime() { ui.btn->setText((*activity)->show_state == CountsDown ? text("前往(%ss)", left) : "前往"); }
  void passSecond() {
    --left;
    showTime();
    const i64 state = (*activity)->show_state;
    const bool isEventOver = state == StaysToTheEnd && the<GameData>().getCurServerTime() > activity->endTamp;
    const bool isTimeUp = state == CountsDown && left <= 0;
    if (isEventOver || isTimeUp) {
      the<EventInvitations>().stopInviting();
      close();
    }
  }
  void decline() {
    the<EventInvitations>().stopInviting();
    close();
  }
  void go() {
    const i64 jump = activity ? (*activity)->jump : 0;
    close();
    if (isActivityMap(the<MainPlayData>().mapId)) return the<TipController>().showTip("<font color='#ff0000'>当前地图无法传送</font>");
    the<EventInvitations>().stopInviting();
    TransportUtil::jump(jump);
  }
};
const View<guide_force_active> view{{.order = UI_ORDER_NEWS, .comes = Comes::InTurn, .allwayAlive = true, .isSilent = silent}};
}  // namespace
