#pragma once
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/BossFeast/BossFeast.h"

/// Takes the messages that concern a single page of the hall, and answers what other features ask about the hall.
class OpenServerActController : public BaseController {
 public:
  OpenServerActController();
  void gameStartCallback() override;
  void reset() override;
  bool checkOpenSerAct() const;  // whether the hall has a page to show
  std::optional<BossFeast> getBSSYOpenIndex() const;

 private:
  void cz_blind_box_info(const s2c::cz_blind_box_info& m);
  void activity_qmwb_info(const s2c::activity_qmwb_info& m);
  void start_server_boss_status(const s2c::start_server_boss_status& m);
  void offerFeast();
  void leaveFloor();
  void clearQMWBAwardInfo();
  std::optional<i64> digFloors;  // floorsOfDigs() when the server last told what is uncovered
  Timer clock;
  bool feasting = false, looked = false, offered = false;
};
