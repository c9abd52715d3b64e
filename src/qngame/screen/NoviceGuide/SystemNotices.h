#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/screen/NoviceGuide/Openings.h"
#include "qngame/shared/common/Events.h"

/// Announces systems that have opened, and the next one to open. An announcement comes only once: it is over when the player follows it,
/// closes it by Escape, or finds the system's window without it.
class SystemNotices : public BaseController {
 public:
  SystemNotices();
  void reset() override {
    hasShownNotices = false;
    turnsWhenAnnounced = neverAnnounced;
  }
  void userInfoReset() override { reset(); }

  PlayerProgress playersProgress() const;
  bool isSystemOpenRed() const;
  Notice getForceNoticeSys() const;  // the opening that the next popup announces
  Notice getBubbleTipCfg() const;    // the opening that the bubble announces
  void showSmallNoticeView();        // shows the next system to open on the main screen, or that a reward for an opening waits
  void showForceNoticeView();
  void checkSysWeakBuble();  // shows or closes the bubble

 private:
  void onEntry(const Event::EnterGameEnd&) { offerOpenings(); }
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onWindow(const Event::UIOpenEnd& e);
  void offerOpenings();
  void showAll();
  Notice firstUnseen(Intension how, i64 system = 0) const;  // system 0: any system
  bool isNextTurnNews(const Event::PlayerDataUpdate& e) const;
  void announceFirstTurn();
  bool hasShownNotices = false;  // whether openings have been announced since the login
  static constexpr i64 neverAnnounced = -1;
  i64 turnsWhenAnnounced = neverAnnounced;  // how many turns of reincarnation the player had when the next turn was last announced
};
