#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/screen/NoviceGuide/Openings.h"
#include "qngame/shared/common/Events.h"

/// Tells which systems have opened, and which comes next.
class SystemNotices : public BaseController {
 public:
  SystemNotices();
  void reset() override { offered = false, toldAfter = -1; }
  void userInfoReset() override { reset(); }

  Opener opener() const;
  bool isSystemOpenRed() const;
  Notice getForceNoticeSys() const;
  Notice getBubbleTipCfg() const;
  void showSmallNoticeView();
  void showForceNoticeView();
  void checkSysWeakBuble();

 private:
  void onEntry(const Event::EnterGameEnd&) { offerOpenings(); }
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onWindow(const Event::UIOpenEnd& e);
  void offerOpenings();
  void showAll();
  Notice firstUnseen(Intension how, i64 system = 0) const;  // 0: of any
  bool bringsTurn(const Event::PlayerDataUpdate& e);
  bool offered = false;  // since the guide tags came
  i64 toldAfter = -1;    // so many turns that the next one can be made
};
