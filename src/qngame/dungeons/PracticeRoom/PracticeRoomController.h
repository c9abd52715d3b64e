#pragma once
#include "core/data/config.h"
#include "core/net/message.h"
#include "core/run/controller.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/common/Events.h"

constexpr ModuleType MODULE_TYPE_DAILY_VIM{66};
constexpr i64 DAILY_VIM_TAKEN = 1;  // a key of MODULE_TYPE_DAILY_VIM: whether the player has taken today's gift

/// A drill ground. base_exp: how much experience a drill point gives there to a player without turns of reincarnation.
struct DrillGroundData {
  i64 id, map_id, req_min_level, req_vip_level, base_exp;
  std::string_view name;
  Can admits(const PlayerFacts& who) const;  // whether the player has the level and the VIP level for this ground
  /// Whether the ground admits the player, and they have drill points or bring some from an event.
  Can canEnter(const PlayerFacts& who, i64 pointsBrought = 0) const;
};

namespace ChatViewTips {
constexpr HudIcon drillPoints{35};
}  // namespace ChatViewTips
namespace s2c {
struct drill_gorund_consume {  // the result of a stay on a drill ground
  static constexpr MsgId id{10108};
  i64 spend_value = 0, total_add_exp = 0, spend_time = 0;  // spend_value: in drill points; spend_time: in seconds
};
}  // namespace s2c
namespace c2s {
struct enter_drill_fround {
  i64 map_id;
};
struct take_daily_vim {};  // takes today's gift of drill points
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
    chosenGround = 1;
    points.reset();
  }
  bool isJiaoChangRed() const;        // whether the player has enough drill points for the badge
  bool canShowJiaoChangTask() const;  // whether the player has enough of them for a task that leads here (there is none yet)
  bool isInJiaoChangMap() const;      // whether the player is on a drill ground
  /// Whether the player has unused points, isn't on a drill ground, and wants reminders.
  bool getIsLGFRed() const { return isJiaoChangRed() && !isInJiaoChangMap() && getIsLGFRedTips(); }
  void setIsLGFRedTips(bool on);
  bool getIsLGFRedTips() const;  // whether the player wants reminders of unused points
  /// How much experience a drill point gives. base: the ground's base_exp; turns: the player's turns of reincarnation; expUnit: the
  /// unit in which awards of experience are counted, which grows with the player's level.
  static i64 getAwardExp(i64 base, i64 turns, i64 expUnit);
  i64 getAwardExp(i64 base) const;                         // the same for this player
  static const DrillGroundData& getLgfConfByMap(i64 map);  // the ground on this map; on other maps, the last one in the table
  struct Prediction {
    i64 exp = 0, levels = 0;
  };
  Prediction getPreExpAndLevel(i64 map, i64 points) const;  // what these drill points would bring the player
  bool isgetRCAward() const;                                // true if the player has taken today's gift, or can't get one yet
  void showLgdfullTip();                                    // says that the player has too many points, and offers the way to the grounds
  void warnAfterwards() { points = 0; }                     // warns of full points again once the player is out of the dungeon or the war
  void setCurMapId(i64 ground) { chosenGround = ground; }
  i64 getCurMapId() const { return chosenGround; }

 private:
  void drill_gorund_consume(const s2c::drill_gorund_consume& m);
  void onMap(const Event::MapChange&);
  void onModule(const Event::ModuleInfoChange& e);
  void checkJiaochangQP();  // shows or hides the icon on the main screen that reminds of unused points
  void warnWhenFull();
  i64 chosenGround = 1;       // the id of the drill ground to which the player has gone, a row of DrillGroundData
  std::optional<i64> points;  // the player's drill points at the last call of warnWhenFull() outside of dungeons and wars
};
