#pragma once
#include "core/run/controller.h"
#include "qngame/screen/Enemies/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/Actor.h"

namespace PkConst {
enum ViewType : int { NORMAL = 1, SPECIAL };  // NORMAL: with the map's bosses; SPECIAL: only people
// TIP_SPACE: seconds between two warnings; TIP_COUNT_SPACE: added once the player has reacted
constexpr double TIP_SPACE = 30, TIP_COUNT_SPACE = 30;
constexpr double TIP_OPEN_SPACE = 60;  // seconds until the list may open again
std::string_view MODE_NAME(i64 mode);  // the mode's name in two letters; mode: a PkMode
inline std::string JOB_ICON(i64 job) { return text("pk_job_%s.png", job); }
}  // namespace PkConst

/// Fights among players (PK). On some maps, the main screen lists whom the player may attack. Attacks by others bring a warning.
class PkController : public BaseController {
 public:
  PkController();
  void reset() override { warned = {}; }

  bool isShowPk() const;
  void openPkListView();
  bool isNeedShowPkList() const;  // whether the list is shown on this map
  PkConst::ViewType getPkListViewType() const;
  bool needShowRobotTipMap() const;  // whether mirrors count as players on this map

  List getPlayerData() const;  // whom the player may attack
  List getHeroData() const;
  bool checkPlayerCanPk(i64 actor) const;
  bool checkIsAttack(i64 actor) const;  // whether the actor has attacked the player

  void setAttackTimeSpace();                      // called when the player has noticed the warning
  void setOpenTimeSpace();                        // called when the player has closed the list
  bool isPkIng() const { return warned.fights; }  // whether the player fights other people

 private:
  void update_fighting(const s2c::update_fighting&);
  void onMap(const Event::MapChange&);
  void onHurt(const Event::Hurt& e);
  void onTarget(const Event::MainPlayerTargetChange& e);
  void onKilled(const Event::Killed& e);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void warn(const ActorVo& attacker);
  void calmDown();
  void engage(double seconds);
  List getPrey(ActorKind kind) const;
  struct {
    // in game time; nextAttackTime: when the next warning may come; nextOpenTime: when the list may open again
    double nextAttackTime = 0, nextOpenTime = 0;
    bool beAttack = false;  // whether the player was attacked and hasn't reacted yet
    bool fights = false;
    Timer peace{}, engaged{}, calm{};
  } warned;
};
