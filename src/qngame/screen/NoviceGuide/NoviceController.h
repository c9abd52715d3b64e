#pragma once
#include "core/run/controller.h"
#include "qngame/screen/NoviceGuide/GuideSteps.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/Guides.h"

/// Remembers on the server which guides a new player has finished, and leads the player through a guide with a finger.
class NoviceController : public BaseController {
 public:
  NoviceController();
  void reset() override { steps = {}; }
  void userInfoReset() override { reset(); }

  bool hasGuide(i64 id) const;
  void markNovice(i64 id);  // also removes the finger, whatever it points at
  void closeSelfNovice(i64 id);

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
    i64 id = 0;
    const GuideChain* chain = nullptr;  // null if no chain is running
    size_t step = 0;
    i64 clicks = 1;
    std::string_view baseView{};
    int countdown = 0;
    Timer autoClose{};
  } steps;
};
