#pragma once
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/BossFeast/BossFeast.h"

/// What the server tells single pages of the hall, and what other features ask of it.
class OpenServerActController : public BaseController {
 public:
  OpenServerActController();
  void gameStartCallback() override;
  void reset() override;
  bool checkOpenSerAct() const;  // there is a page to show
  std::optional<BossFeast> getBSSYOpenIndex() const;

 private:
  void cz_blind_box_info(const s2c::cz_blind_box_info& m);
  void activity_qmwb_info(const s2c::activity_qmwb_info& m);
  void start_server_boss_status(const s2c::start_server_boss_status& m);
  void offerFeast();
  void leaveFloor();
  void clearQMWBAwardInfo();
  std::optional<i64> digFloors;  // when the server told their cells
  Timer clock;
  bool feasting = false, looked = false, offered = false;
};
