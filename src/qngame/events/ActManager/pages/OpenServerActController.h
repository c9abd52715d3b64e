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
  bool checkOpenSerAct() const;  // whether the activity hall has any open page
  std::optional<BossFeast> getBSSYOpenIndex() const;

 private:
  void cz_blind_box_info(const s2c::cz_blind_box_info& m);
  void activity_qmwb_info(const s2c::activity_qmwb_info& m);
  void start_server_boss_status(const s2c::start_server_boss_status& m);
  void offerFeast();
  void leaveFloor();
  void clearQMWBAwardInfo();
  std::optional<i64> digFloors;  // the result of floorsOfDigs() when the server last sent uncovered cells
  Timer clock;
  bool feasting = false, looked = false, offered = false;
};
