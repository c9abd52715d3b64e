#pragma once
#include "core/run/controller.h"
#include "qngame/screen/NoviceGuide/GuideSteps.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/Guides.h"

/// What a new player sees next is decided by
///   - Moments, for what comes with a main task: a text, a map, a gift, a trial;
///   - SystemNotices, for systems that have opened: a popup or a bubble announces the first one that the player hasn't seen;
///   - VipActiveController, for offers: a bubble stands at a button of the main screen;
///   - features, by ask(Ask::startDoEvent{...}): a finger points at what to touch.
/// Each hint closes once the player has followed it, and most of them also after some seconds.

/// Remembers on the server which guides a new player has finished, and leads the player through a guide with the finger.
class NoviceController : public BaseController {
 public:
  NoviceController();
  void reset() override { steps = {}; }
  void userInfoReset() override { reset(); }

  bool hasGuide(i64 id) const;   // whether the player has finished this guide
  void markNovice(i64 id);       // notes that the guide is finished; also removes the finger, whatever it points at
  void closeSelfNovice(i64 id);  // removes the finger if it belongs to that guide

  void startDoEvent(i64 id);
  void onGuideNodeClicked();  // called when the player has touched the finger's target
  void closeArrow();

 private:
  void onMark(const Ask::markNovice& q) { markNovice(q.guide); }
  void onStart(const Ask::startDoEvent& q) { startDoEvent(q.guide); }
  void point(const ArrowTarget& target);
  void endChain();
  void countDown();
  struct {
    i64 id = 0;                         // the guide to which the finger belongs; 0: there is no finger
    const GuideChain* chain = nullptr;  // null if no chain is running
    size_t step = 0;
    i64 clicks = 1;  // how many touches the current step still takes
    std::string_view baseView{};
    int countdown = 0;  // seconds until baseView closes
    Timer autoClose{};
  } steps;
};
