#pragma once
#include "core/run/controller.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/screen/NoviceGuide/Forecasts.h"
#include "qngame/screen/NoviceGuide/GuideSteps.h"
#include "qngame/screen/NoviceGuide/Openings.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

/// Leads new players: which guides are done, the finger that shows where to touch, what opens next, and what auto-battle does meanwhile.
class NoviceController : public BaseController {
 public:
  NoviceController();
  void reset() override;
  void userInfoReset() override { reset(); }

  // guide tags: the server remembers which guides are done
  bool hasGuide(i64 id) const;
  void markNovice(i64 id);  // the finger goes, whatever it showed
  void closeSelfNovice(i64 id);

  // Steps.cpp: a finger leads through a chain of touches
  void startDoEvent(i64 id);
  void onGuideNodeClicked();  // what the finger points at has been touched
  void closeArrow();

  // Pause.cpp: auto-battle waits while something wants the player's attention
  void stopRoute(double stopTime = -10);  // the first pointer to the main task comes so much later
  void startToDoTask();
  void startToDoTaskAfter(std::string_view view);  // when it closes; now, if it isn't open
  bool isGuidingNovice() const { return guiding; }
  void clearAllXSFlag() { setGuiding(false); }

  // Notices.cpp: systems that open
  Opener opener() const;
  bool isSystemOpenRed() const;
  Notice getForceNoticeSys() const;
  Notice getBubbleTipCfg() const;
  bool getIsNeedShowPKListMainTask() const;
  void showSmallNoticeView();
  void showForceNoticeView();
  void checkSysWeakBuble();

  // Forecasts.cpp: what the server opens on later days, and offers on the way
  std::vector<Forecast> getNewPlayingNoticeDatas() const;  // the pages of the book
  std::optional<Forecast> getSysNoticeCfg() const;         // the next to come
  std::optional<Forecast> getSysTemPushData() const;       // has opened today, and the player has not heard of it
  void checkCanPushSys();
  i64 getPushModuleTag(i64 key) const;
  void setPushModuleTag(i64 key);
  bool checkWFYGShow();
  bool getWanFaYuGaoIsOpened() const;
  void setWanFaYuGaoIsOpened(bool opened);
  bool checkWanFaYuGao() { return !getWanFaYuGaoIsOpened() && hasPages(); }
  bool checkShouChongIsShow() const;
  void setSCOpenTag(bool shown) { firstChargeShown = shown; }
  void showBSSYTipView(bool show);
  bool checkGuideBSSYShow() const { return feast.shown; }
  void setBossSYFlag(bool shown) { feast.shown = shown; }
  void onMapOpenCallBack(i64 task);
  void showGuideMapOpen(i64 task);
  void showRedPacketView(i64 packet);
  void showNewTopMsg(i64 messages);

  // an event of the day has begun
  void showActiveNoticeView(const Activity* activity, bool begun, bool canshow = true);
  void setGuidAct(i64 id) { activity.id = id; }
  void setGuidingAct(bool on) { activity.shown = on; }

  // a text at the lower edge
  void showGuideTextTip(std::string text, std::optional<double> seconds = {}, std::optional<float> y = {});
  void onCloseGuideTextTip();

 private:
  void onMark(const Ask::markNovice& q) { markNovice(q.guide); }
  void onStart(const Ask::startDoEvent& q) { startDoEvent(q.guide); }
  void onTask(const Ask::startToDoTask&) { startToDoTask(); }
  void onStop(const Ask::stopRoute&) { stopRoute(); }
  void onFirstEntry(const Event::FirstEnterGameEnd&);
  void onEntry(const Event::EnterGameEnd&);
  void onDay(const Event::IsOtherDayChange&) { tellForecasts(); }
  void onActivity(const Event::SYNC_ACTIVITY_STATUS& e);
  void tellForecasts();
  void tellTask(i64 task);
  void beginMoment(i64 task);
  void remember(ModuleType type, const List& keys, const List& values);  // on the server, and here until it answers
  void onModule(const Event::ModuleInfoChange& e);
  void onMap(const Event::MapChange& e);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onMainTask(const Event::AddMainTask& e);
  void onTaskChange(const Event::TaskChange&);
  void onViewClosed(const Event::UICloseEnd& e);
  void be_kill(const Event::Killed& e);
  void onFeast(const Event::FeastCalls& e) { showBSSYTipView(e.on); }
  void offerOpenings();

  void point(const ArrowTarget& target);
  void endChain();
  void countDown();
  void setGuiding(bool on);
  Notice firstUnseen(Intension how) const;

  Judged hasPages{[] { return !the<NoviceController>().getNewPlayingNoticeDatas().empty(); }};
  bool offered = false;  // the openings, since the tags came
  struct {
    i64 id = 0;
    const GuideChain* chain = nullptr;  // null: none runs
    size_t step = 0;
    i64 clicks = 1;
    std::string_view baseView{};
    int countdown = 0;
    Timer autoClose{};
  } steps;
  struct {
    i64 id = 0;  // told last
    bool shown = false;
  } activity;
  struct {
    std::optional<bool> wanted;
    bool shown = false;
  } feast;
  bool firstChargeShown = false;
  bool guiding = false;
  std::optional<AIStata> cachedState;  // what auto-battle did before the pause
  std::string_view resumesAfter{};     // when this view closes
};
