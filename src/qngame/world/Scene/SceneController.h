#pragma once
#include <deque>
#include <unordered_map>

#include "core/run/controller.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/world/Scene/Actor.h"

/// What a map forbids or hides.
struct SceneInfo {
  bool noTrapBlock = false, noAngerMagic = false, noPet = false, noPK = false, isHideZuJi = false;
};

/// The player's map and the actors in view; also lets the player walk, fight and travel.
///
/// There is one walk at a time. When it ends, its whenDone runs, even if no way has led to the goal, but never within the call that began
/// the walk; onSpot says whether the player already stood there. If a walk is replaced or cancelled, its whenDone never runs. A second
/// call for the same walk only replaces the whenDone. A death or a lost connection only delays a walk.
class SceneController : public BaseController {
 public:
  using WhenDone = std::function<void(bool onSpot)>;
  SceneController();
  void reset() override;
  void userInfoReset() override;
  void disconnect() override;
  void update(double delta);  // called in each frame, after the timers

  // the actors in view; null or nothing for others
  ActorSo* getActorSo(i64 id);
  Found<ActorVo> getActorVo(i64 id) const;
  ActorSo* getMainPlayerSo();
  Found<ActorVo> getMainPlayerVo() const;
  Found<ActorVo> getMonsterByConfigId(i64 config) const;      // a living monster of this kind
  Found<ActorVo> getInteractiveByConfigId(i64 config) const;  // the nearest thing of this kind; config 0: of any kind
  ActorSo* getCarSo(i64 playerId);
  const std::vector<std::unique_ptr<ActorSo>>& getActors() const { return actors; }  // in the order in which they came into view
  std::vector<const ActorVo*> getActors(ActorKind kind) const;
  auto getAllMonstersVo() const { return getActors(ACTOR_MONSTER); }
  auto getAllPlayersVoList() const { return getActors(ACTOR_PLAYER); }
  auto getAllHero() const { return getActors(ACTOR_HERO); }
  auto getAllMirrorVo() const { return getActors(ACTOR_MIRROR); }

  // the map
  i64 getCurMapId() const { return mapId; }  // 0: none yet
  i64 getMapAIType() const;                  // how auto-battle fights on this map: see MapAIType
  const SceneInfo& getSceneInfo() const { return sceneInfo; }
  const std::map<i64, MapCell>& getTraps() const { return traps; }

  // the player
  MapPoint getMainPlayerPosition() const;
  MapPoint getMainPlayerSeverPosition() const;
  bool getMainPlayerIsMoving() const;
  i64 getMainPlayerTargetId() const;  // 0: none
  void setMainPlayerTargetId(i64 id);
  bool isInSafeArea() const { return safe; }
  bool canNotMove() const;                     // dead, stunned, frozen, or on the way to another map
  void clearMoveError() { travelsUntil = 0; }  // forgets that the player is going to another map

  // walking: map 0 is the current one; to any other map, the player travels first
  void mainPlayerMoveTo(i64 map, MapPoint to, WhenDone whenDone = {}, i64 stopCells = 0);
  void mainPlayerMoveToByGrid(i64 map, MapCell to, WhenDone whenDone = {});
  void playerGotoMonster(i64 map, i64 config, MapPoint at, WhenDone whenDone = {}, i64 stopCells = 0);  // follows the monster if it moves
  // stops close enough to speak; apart: how many cells away
  void mainPlayerGoBeside(i64 map, MapCell whom, WhenDone whenDone = {}, i64 apart = 2);
  void playerGotoNpc(i64 map, i64 npcId, MapPoint at);  // walks to the NPC and speaks to them, which dispatches Event::NPCClicked
  // walks there as the player's own order, which ends other plans of the character: see Event::PlayerLeads
  void orderTo(i64 map, MapCell to, WhenDone whenDone = {}, i64 stopCells = 0);
  void orderToFight(i64 map, MapCell to, i64 stopCells = 0);  // walks there as the player's own order, and begins to hunt
  void clearMove();                                           // cancels the walk and everything that was to follow it
  void addMainCommandFunc(std::function<void()> fn);          // `fn` runs after the present step or blow, before the walk continues

  // travelling
  bool onTaskTeleport(i64 taskId);
  bool onActivityTeleport(i64 teleportId);
  void teleportByNpc(i64 way, i64 map);                    // way: a row of NpcTeleport, which leads to that map
  void addLinkInfo(const List& fields) { link = fields; }  // where to walk after the next teleport: see linkInfo()

  // fighting
  void playerSkillAttack(i64 skillId, i64 targetId);  // walks close enough first
  void sendAttack(MapCell at, i64 skillId);           // casts at a place, whatever the player is doing
  bool checkIsInRadius(i64 map, MapCell at, i64 cells, const ActorVo& who) const;
  void trySendMapCarmove(i64 carId, Direction direction);

  // hides things while the frames come too slowly
  void showState5(bool hide) { hidesWings = hide; }
  void showState6(bool hide) { hidesTitles = hide; }
  bool areWingsHidden() const { return hidesWings; }
  bool areTitlesHidden() const { return hidesTitles; }
  // Hides the effects of other players' skills. Returns whether that changed anything.
  bool hideEffects(bool hide) { return std::exchange(hidesEffects, hide) != hide; }
  bool areEffectsHidden() const { return hidesEffects; }
  bool hideOneSo(ActorKind kind);  // hides one more actor of this kind, but never the player; false if there was none left
  bool ShowOneSo(ActorKind kind);  // shows one of the hidden actors again; false if there was none

 private:
  struct Walk {
    i64 map = 0;
    MapCell to{};
    i64 stopCells = 0;  // how many cells before `to` the walk may end
    i64 monster = 0;    // the kind of monster that the player follows; 0: none
    WhenDone whenDone{};
    bool begun = false;           // whether `path` is known
    bool onSpot = true;           // whether the player hasn't taken a step yet
    std::vector<MapCell> path{};  // the cells of the way, with the next step last
    double pace = 0;              // seconds per pixel
    i64 approacher = 0;           // an enemy who may come closer: the walk ends as soon as the enemy is in reach
  };
  void enter_map(const s2c::enter_map& m);
  void actor_info(const s2c::actor_info& m);
  void pet_info(const s2c::pet_info& m);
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
  void clearMap();
  void onEntered(const Event::EnterGameScene& e);
  void finishEntry();
  static void renew(ActorSo& known, ActorSo fresh);
  bool noteAttacker(ActorSo& victim, i64 id);

  friend class ActorSo;
  void beginWalk(Walk next);
  void endWalk();
  void pauseWalk();
  void turnMonstersTo(const ActorSo& player);
  void nextStep(ActorSo& me);
  void updatePath(Walk& w);
  void passTownsman(MapCell from, std::vector<MapCell>& path) const;
  void finishWalk(ActorSo& me);
  bool runCommand();
  void travel(i64 map);
  void setOutAgainIfLost(i64 map, std::function<void()> setOut);
  void walkLink();
  bool strike(i64 skillId, i64 targetId, i64 reach);
  void cast(ActorSo& me, i64 skillId, i64 targetId, MapCell at);
  bool isInCaiji(const Ask::isInCaiji&) { return gathered != 0; }
  bool gotoPlace(const Ask::gotoPlace& q) { return onActivityTeleport(q.place); }
  bool teleportToTask(const Ask::onTaskTeleport& q) { return onTaskTeleport(q.task); }

  std::vector<std::unique_ptr<ActorSo>> actors;
  std::unordered_map<i64, ActorSo*> byId;
  std::map<i64, MapCell> traps;
  i64 mapId = 0;
  i64 gathered = 0;       // the thing that the player is gathering; 0: none
  i64 leftMap = 0;        // the player's map before the connection was lost
  bool halted = false;    // whether the connection is lost, so that nobody moves
  bool entering = false;  // whether the player's own actor_info for a new map is still to come
  bool safe = false;
  bool blinks = false;  // whether the player has cast blink: the next actor_move says where it leads
  std::optional<Walk> walk;
  std::deque<std::function<void()>> commands;
  double travelsUntil = 0;  // game time until which the server may still answer a request to travel
  List link;
  std::function<void()> journey;  // sets out again for a teleport that the server hasn't answered yet
  SceneInfo sceneInfo;
  bool hidesWings = false, hidesTitles = false, hidesEffects = false;
};
