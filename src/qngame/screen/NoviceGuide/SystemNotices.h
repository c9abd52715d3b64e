#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/screen/NoviceGuide/Openings.h"
#include "qngame/shared/common/Events.h"

/// Tells which systems have opened, and which comes next.
class SystemNotices : public BaseController {
 public:
  SystemNotices();
  void reset() override {
    offered = false;
    toldAfter = -1;
  }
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
  Notice firstUnseen(Intension how, i64 system = 0) const;  // system 0: of any
  bool bringsTurn(const Event::PlayerDataUpdate& e);
  bool offered = false;  // whether openings were told since the login
  i64 toldAfter = -1;    // how many turns the player had when last told of the next one
};
