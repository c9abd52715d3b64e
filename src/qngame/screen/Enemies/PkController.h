#pragma once
#include "core/run/controller.h"
#include "qngame/screen/Enemies/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/Actor.h"

namespace PkConst {
enum ViewType : int { NORMAL = 1, SPECIAL };  // NORMAL: with the map's bosses; SPECIAL: only people
constexpr double TIP_SPACE = 30;              // seconds between two warnings
constexpr double TIP_COUNT_SPACE = 30;        // added to TIP_SPACE once the player has noticed a warning
constexpr double TIP_OPEN_SPACE = 60;         // seconds until a closed list may open again
std::string_view MODE_NAME(i64 mode);         // such as "和平"; mode: a PkMode
inline std::string JOB_ICON(i64 job) { return text("pk_job_%s.png", job); }
}  // namespace PkConst

/// Fights among players (PK). On some maps, the main screen lists whom the player may attack. Attacks by others bring a warning.
class PkController : public BaseController {
 public:
  PkController();
  void reset() override { state = {}; }

  bool isShowPk() const;  // whether the list is open
  void openPkListView();
  bool isNeedShowPkList() const;  // whether the list is shown on this map
  PkConst::ViewType getPkListViewType() const;
  bool needShowRobotTipMap() const;  // whether mirrors count as players on this map

  List getPlayerData() const;  // whom the player may attack
  List getHeroData() const;
  bool checkPlayerCanPk(i64 actor) const;
  bool checkIsAttack(i64 actor) const;  // whether the actor has attacked the player

  void setAttackTimeSpace();                     // called when the player has noticed the warning: the next one comes later
  void setOpenTimeSpace();                       // called when the player has closed the list
  bool isPkIng() const { return state.fights; }  // whether the player fights other people

 private:
  void update_fighting(const s2c::update_fighting&);
  void show_damage(const s2c::show_damage& m);
  void onMap(const Event::MapChange&);
  void onHurt(const Event::Hurt& e);
  void onTarget(const Event::MainPlayerTargetChange& e);
  void onKilled(const Event::Killed& e);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void beAttackedBy(const ActorVo& attacker);
  void warn(const ActorVo& attacker);
  void calmDown();
  void engage(double seconds);
  bool isOpponent(const ActorVo& actor) const;
  List getAttackable(ActorKind kind) const;
  struct {
    double nextAttackTime = 0;  // game time when the next warning may come
    double nextOpenTime = 0;    // game time when the list may open again
    bool beAttack = false;      // whether there was a warning that the player hasn't noticed yet
    bool fights = false;        // whether the player fights other people
    Timer fightEnds{};          // resets `fights`
    Timer popupsReturn{};       // ends the time without popups, which begins with a fight
    Timer attackerLeaves{};     // ends the warning
  } state;
};
