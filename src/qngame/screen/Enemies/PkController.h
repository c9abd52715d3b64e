#pragma once
#include "core/run/controller.h"
#include "qngame/screen/Enemies/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/Actor.h"

namespace PkConst {
enum ViewType : int { NORMAL = 1, SPECIAL };            // NORMAL: with the map's bosses; SPECIAL: only people
constexpr double TIP_SPACE = 30, TIP_COUNT_SPACE = 30;  // seconds without another warning, and as many more once the player has reacted
constexpr double TIP_OPEN_SPACE = 60;                   // seconds for which the list doesn't open again
std::string_view MODE_NAME(i64 mode);                   // of a PkMode, two letters
inline std::string JOB_ICON(i64 job) { return text("pk_job_%s.png", job); }
}  // namespace PkConst

/// Fights among players: on which maps the main screen lists whom the player may attack, and the warning when somebody attacks first.
class PkController : public BaseController {
 public:
  PkController();
  void reset() override { warned = {}; }

  bool isShowPk() const;
  void openPkListView();
  bool isNeedShowPkList() const;  // whether this map calls for the list
  PkConst::ViewType getPkListViewType() const;
  bool needShowRobotTipMap() const;  // whether mirrors pass for players on this map

  List getPlayerData() const;  // whom the player may attack
  List getHeroData() const;
  bool checkPlayerCanPk(i64 actor) const;
  bool checkIsAttack(i64 actor) const;  // whether the actor has attacked the player

  void setAttackTimeSpace();                      // the player has taken notice of the warning
  void setOpenTimeSpace();                        // the player has closed the list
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
    double nextAttackTime = 0, nextOpenTime = 0;  // game time
    bool beAttack = false;                        // the player was attacked, and has not reacted
    bool fights = false;
    Timer peace{}, engaged{}, calm{};
  } warned;
};
