#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/screen/NoviceGuide/Openings.h"
#include "qngame/shared/common/Events.h"

/// Announces systems that have opened, and the next one to open.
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
  Notice firstUnseen(Intension how, i64 system = 0) const;  // system 0: any system
  bool bringsTurn(const Event::PlayerDataUpdate& e);
  bool offered = false;  // whether openings have been announced since the login
  i64 toldAfter = -1;    // how many turns of reincarnation the player had when the next turn was last announced
};
