#pragma once
#include "core/run/controller.h"
#include "qngame/screen/NoviceGuide/GuideSteps.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Guides.h"

/// Which guides a new player has been through, as the server remembers, and the finger that leads through one.
class NoviceController : public BaseController {
 public:
  NoviceController();
  void reset() override { steps = {}; }
  void userInfoReset() override { reset(); }

  bool hasGuide(i64 id) const;
  void markNovice(i64 id);  // also takes the finger away, whatever it points at
  void closeSelfNovice(i64 id);

  void startDoEvent(i64 id);
  void onGuideNodeClicked();  // what the finger points at has been touched
  void closeArrow();

 private:
  void onMark(const Ask::markNovice& q) { markNovice(q.guide); }
  void onStart(const Ask::startDoEvent& q) { startDoEvent(q.guide); }
  void point(const ArrowTarget& target);
  void endChain();
  void countDown();
  struct {
    i64 id = 0;
    const GuideChain* chain = nullptr;  // null: none runs
    size_t step = 0;
    i64 clicks = 1;
    std::string_view baseView{};
    int countdown = 0;
    Timer autoClose{};
  } steps;
};
