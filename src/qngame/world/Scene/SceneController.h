#pragma once
#include <deque>
#include <unordered_map>

#include "core/run/controller.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/world/Scene/Actor.h"

/// What a map forbids or hides.
struct SceneInfo {
  bool noTrapBlock = false, noAngerMagic = false, noPet = false, noPK = false, isHideZuJi = false;
};

/// The map that the player is on and who is in view; walking, fighting and travelling.
///
/// There is one walk at a time. Where it ends, its onArrive runs, never within the call that asked for the walk, and is told whether the
/// player stood there already. The onArrive of a walk that is replaced or broken off never runs. Asking again for the walk under way only
/// replaces its onArrive. A death only delays a walk.
class SceneController : public BaseController {
 public:
  using OnArrive = std::function<void(bool onSpot)>;
  SceneController();
  void reset() override;
  void userInfoReset() override;
  void disconnect() override;
  void update(double delta);  // each frame, after the timers

  // who is in view; for others these return null or nothing
  ActorSo* getActorSo(i64 id);
  Found<ActorVo> getActorVo(i64 id) const;
  ActorSo* getMainPlayerSo();
  Found<ActorVo> getMainPlayerVo() const;
  Found<ActorVo> getMonsterByConfigId(i64 config) const;      // a living one
  Found<ActorVo> getInteractiveByConfigId(i64 config) const;  // the nearest; config 0: of any kind
  ActorSo* getCarSo(i64 playerId);
  const std::vector<std::unique_ptr<ActorSo>>& getActors() const { return actors; }  // in the order in which they came
  std::vector<const ActorVo*> getActors(ActorKind kind) const;
  auto getAllMonstersVo() const { return getActors(ACTOR_MONSTER); }
  auto getAllPlayersVoList() const { return getActors(ACTOR_PLAYER); }
  auto getAllHero() const { return getActors(ACTOR_HERO); }
  auto getAllMirrorVo() const { return getActors(ACTOR_MIRROR); }

  // the map
  i64 getCurMapId() const { return mapId; }  // 0: none yet
  i64 getMapAIType() const;
  const SceneInfo& getSceneInfo() const { return sceneInfo; }
  const std::map<i64, MapCell>& getTraps() const { return traps; }

  // the player
  MapPoint getMainPlayerPosition() const;
  MapPoint getMainPlayerSeverPosition() const;
  bool getMainPlayerIsMoving() const;
  i64 getMainPlayerTargetId() const;  // 0: none
  void setMainPlayerTargetId(i64 id);
  bool isInSafeArea() const { return safe; }
  bool canNotMove() const;                   // dead, stunned, or on the way to another map
  void clearMoveError() { travelling = 0; }  // forgets that the player is on the way to another map

  // walking; map 0 is the current one, to any other the player travels first
  void mainPlayerMoveTo(i64 map, MapPoint to, OnArrive onArrive = {}, i64 stopCells = 0);
  void mainPlayerMoveToByGrid(i64 map, MapCell to, OnArrive onArrive = {});
  void playerGotoMonster(i64 map, i64 config, MapPoint at, OnArrive onArrive = {}, i64 stopCells = 0);  // follows it if it moves
  void mainPlayerGoBeside(i64 map, MapCell whom, OnArrive onArrive = {}, i64 apart = 2);  // near enough to speak; apart: cells
  void playerGotoNpc(i64 map, i64 npcId, MapPoint at);                                    // and speaks to it: Event::NPCClicked
  void orderTo(i64 map, MapCell to, OnArrive onArrive = {}, i64 stopCells = 0);  // as the player's own order: see Event::PlayerLeads
  void orderToFight(i64 map, MapCell to, i64 stopCells = 0);                     // the same, and the character begins to hunt there
  void clearMove();                                                              // drops the walk and all that was to follow it
  void addMainCommandFunc(std::function<void()> fn);  // runs before the walk goes on, once the step or blow under way is done

  // travelling
  bool onTaskTeleport(i64 taskId);
  bool onActivityTeleport(i64 teleportId);
  void addLinkInfo(const List& fields) { link = fields; }  // where to walk once the teleport has landed: see linkInfo()

  // fighting
  void playerSkillAttack(i64 skillId, i64 targetId);  // walks into reach first
  void sendAttack(MapCell at, i64 skillId);           // casts at a place, whatever the player is doing
  bool checkIsInRadius(i64 map, MapCell at, i64 cells, const ActorVo& who) const;
  void trySendMapCarmove(i64 carId, Direction direction);

  // what isn't drawn while frames come too slowly
  void showState5(bool hide) { hidesWings = hide; }
  void showState6(bool hide) { hidesTitles = hide; }
  bool areWingsHidden() const { return hidesWings; }
  bool areTitlesHidden() const { return hidesTitles; }
  // The effects of others' skills. Returns whether that changed anything.
  bool hideEffects(bool hide) { return std::exchange(hidesEffects, hide) != hide; }
  bool areEffectsHidden() const { return hidesEffects; }
  bool hideOneSo(ActorKind kind);  // false: there was none left
  bool ShowOneSo(ActorKind kind);

 private:
  struct Walk {
    i64 map = 0;
    MapCell to{};
    i64 stopCells = 0, monster = 0;
    OnArrive onArrive{};
    bool begun = false, onSpot = true;
    std::vector<MapCell> path{};  // the next step last
    double pace = 0;              // seconds per pixel
    i64 comer = 0;                // an enemy who may come closer: the walk ends as soon as it is near enough
  };
  void enter_map(const s2c::enter_map& m);
  void actor_info(const s2c::actor_info& m);
  void role_disappear(const s2c::role_disappear& m);
  void actor_move(const s2c::actor_move& m);
  void actor_attack(const s2c::actor_attack& m);
  void actor_hurt(const s2c::actor_hurt& m);
  void actor_revive(const s2c::actor_revive& m);
  void actor_status(const s2c::actor_status& m);
  void actor_look(const s2c::actor_look& m);
  void corpse_info(const s2c::corpse_info& m);
  void gathering(const s2c::gathering& m);
  void safe_area(const s2c::safe_area& m);
  void trap_info(const s2c::trap_info& m);
  void empty();
  void onEntered(const Event::EnterGameScene& e);
  void arrived();
  bool noteAttacker(ActorSo& victim, i64 id);

  friend class ActorSo;
  void go(Walk next);
  void endWalk();
  void pauseWalk();
  void watch(const ActorSo& player);
  void nextStep(ActorSo& me);
  void follow(Walk& w);
  void passTownsman(MapCell from, std::vector<MapCell>& path) const;
  void finish(ActorSo& me);
  bool runCommand();
  void travel(i64 map);
  void walkLink();
  bool strike(i64 skillId, i64 targetId, i64 reach);
  void cast(ActorSo& me, i64 skillId, i64 targetId, MapCell at);
  bool isInCaiji(const Ask::isInCaiji&) { return gathered != 0; }
  bool gotoPlace(const Ask::gotoPlace& q) { return onActivityTeleport(q.place); }
  bool teleportToTask(const Ask::onTaskTeleport& q) { return onTaskTeleport(q.teleport); }

  std::vector<std::unique_ptr<ActorSo>> actors;
  std::unordered_map<i64, ActorSo*> byId;
  std::map<i64, MapCell> traps;
  i64 mapId = 0, gathered = 0;
  i64 leftMap = 0;      // where the player was before the connection was lost
  bool halted = false;  // while the connection is lost, nobody moves
  bool entering = false, safe = false;
  bool blinks = false;  // the player has cast blink: the next actor_move tells where to
  std::optional<Walk> walk;
  std::deque<std::function<void()>> commands;
  double travelling = 0;  // game time until which the server may still answer a wish to travel
  List link;
  SceneInfo sceneInfo;
  bool hidesWings = false, hidesTitles = false, hidesEffects = false;
};
