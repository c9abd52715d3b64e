#pragma once
#include "core/data/config.h"
#include "core/net/message.h"
#include "core/run/controller.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Events.h"

constexpr ModuleType MODULE_TYPE_DAILY_VIM{66};
constexpr i64 DAILY_VIM_TAKEN = 1;  // a key of MODULE_TYPE_DAILY_VIM: whether the player has taken today's gift

struct DrillGroundData {
  i64 id, map_id, req_min_level, req_vip_level, base_exp;
  std::string_view name;
};

namespace ChatViewTips {
constexpr HudIcon drillPoints{35};
}  // namespace ChatViewTips
namespace s2c {
struct drill_gorund_consume {  // the result of a stay on a drill ground
  static constexpr MsgId id{10108};
  i64 spend_value = 0, total_add_exp = 0, spend_time = 0;
};
}  // namespace s2c
namespace c2s {
struct enter_drill_fround {
  i64 map_id;
};
struct take_daily_vim {};
}  // namespace c2s
namespace Open {
struct JiaoChangResultView {
  s2c::drill_gorund_consume result{};
};
}  // namespace Open

/// Drill grounds: while the player stands there, drill points turn into experience.
class PracticeRoomController : public BaseController {
 public:
  PracticeRoomController();
  void reset() override {
    curMap = 1;
    hasBubble = false;
    points.reset();
  }
  bool isJiaoChangRed() const;
  bool canShowJiaoChangTask() const;
  bool isInJiaoChangMap() const;
  bool getIsLGFRed() const { return hasBubble && getIsLGFRedTips(); }  // whether the main screen shows a reminder of unused points
  void setIsLGFRedTips(bool on);
  bool getIsLGFRedTips() const;
  static i64 getAwardExp(i64 base, i64 turns, i64 multiplier);  // how much experience a drill point gives
  i64 getAwardExp(i64 base) const;
  static const DrillGroundData& getLgfConfByMap(i64 map);  // the ground on this map; on other maps, the last one in the table
  struct Prediction {
    i64 exp = 0, levels = 0;
  };
  Prediction getPreExpAndLevel(i64 map, i64 points) const;
  bool isgetRCAward() const;  // true if the player has taken today's gift, or can't get one yet
  void showLgdfullTip();
  void setCurMapId(i64 id) { curMap = id; }
  i64 getCurMapId() const { return curMap; }

 private:
  void drill_gorund_consume(const s2c::drill_gorund_consume& m);
  void onMap(const Event::MapChange&);
  void onModule(const Event::ModuleInfoChange& e);
  void checkJiaochangQP();
  void warnWhenFull();
  i64 curMap = 1;
  bool hasBubble = false;
  std::optional<i64> points;  // the player's drill points, as last received
};
