#pragma once
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/BossFeast/BossFeast.h"

/// Receives the messages for single pages of the activity hall, and answers questions of other features about the hall.
class OpenServerActController : public BaseController {
 public:
  OpenServerActController();
  void gameStartCallback() override;
  void reset() override;
  bool checkOpenSerAct() const;                       // whether the activity hall has any open page
  std::optional<BossFeast> getBSSYOpenIndex() const;  // today's current or next feast; nothing while that page is closed

 private:
  void cz_blind_box_info(const s2c::cz_blind_box_info& m);
  void activity_qmwb_info(const s2c::activity_qmwb_info& m);
  void start_server_boss_status(const s2c::start_server_boss_status& m);
  void offerFeast();
  void forgetCellsOfLastFloor();
  void clearQMWBAwardInfo();
  i64 floorsBefore = 0;  // the result of floorsNow() at the last look
  Timer clock;
  bool wasRunning = false;     // whether a feast was going on at the last look
  bool hasOpenedPage = false;  // whether the player has opened the page of this feast
  bool isInviting = false;     // whether the bubble that invites the player to the feast is shown
};
