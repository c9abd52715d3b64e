#pragma once
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/messages.h"

// clang-format off
enum ActorKind : int {
  ACTOR_PLAYER = 1, ACTOR_HERO, ACTOR_MONSTER, ACTOR_SUMMON, ACTOR_PET, ACTOR_CAR, ACTOR_NPC, ACTOR_INTERACTIVE, ACTOR_MIRROR, ACTOR_DOOR,
};
/// Rows of StatusData that rules ask about.
enum StatusType : int {
  STATUS_POISON = 1, STATUS_STUN, STATUS_FREEZE, STATUS_SLOW, STATUS_DAMAGE_DEC, STATUS_INVISIBLE, STATUS_FIRESWORD,
  STATUS_ROUSED,
  STATUS_YELLOWNAME = 10, STATUS_CRIME, STATUS_REDNAME,
  STATUS_BUBBLE_BUFF = 200,  // plus the factor for passion points: 202 means double pay
};
enum LookPart : int { LOOK_BODY = 1, LOOK_WEAPON, LOOK_WING, LOOK_RIDE, LOOK_TITLE, LOOK_SHENQI, LOOK_FOOTPRINT, LOOK_END };
enum DamageType : int { DAMAGE_NORMAL = 1, DAMAGE_CRIT, DAMAGE_MISS, DAMAGE_HEAL };
// clang-format on
/// Some statuses multiply a player's passion points. Returns the factor of this one, or 0 if it isn't one of them.
constexpr i64 passionFactorOf(i64 status) {
  constexpr i64 most = 9;
  return status > STATUS_BUBBLE_BUFF && status <= STATUS_BUBBLE_BUFF + most ? status - STATUS_BUBBLE_BUFF : 0;
}
enum class States { Idle, Move, Attack, Dead };

/// The data of a player, a monster or a thing on the map. This object is deleted when the actor leaves the view, so keep only its id.
class ActorVo {
 public:
  explicit ActorVo(const s2c::actor_info& info);
  i64 getId() const { return info.role_id; }
  i64 getConfigID() const { return info.config_id; }  // its row in the table of monsters, NPCs or things to gather
  i64 getModelId() const { return info.look; }
  i64 getType() const { return monster ? monster->type : 0; }  // 1: elite, 2: boss
  Found<MonsterTypeData> getConfig() const { return monster; }
  const Written& getName() const { return info.name; }
  const Written& getGuildName() const { return info.guild_name; }
  i64 getLevel() const { return info.level; }
  i64 getJob() const { return info.look / 10; }  // only for players and heroes
  i64 getHp() const { return info.hp; }
  i64 getMaxHp() const { return info.max_hp; }
  i64 getSp() const { return info.sp; }
  i64 getMaxSp() const { return info.max_sp; }
  i64 getServer() const { return info.server_id; }  // 0: the player's own server
  MapPoint getPosition() const { return at; }
  MapCell getGridPos() const { return {info.pos_x, info.pos_y}; }  // the cell where the actor is, or to which it is stepping
  i64 getOwner() const { return info.owner_id; }                   // the actor to which this hero, pet, summon or cart belongs
  double getSpeed() const { return stepTime; }                     // seconds that a step takes

  ActorKind getKind() const { return ActorKind(info.kind); }
  bool isMonster() const { return info.kind == ACTOR_MONSTER; }
  bool isBoss() const { return getType() == 2; }
  bool isJinyin() const { return getType() == 1; }  // whether it is an elite
  bool isPlayerType() const { return info.kind == ACTOR_PLAYER; }
  bool isHero() const { return info.kind == ACTOR_HERO; }
  bool isMirror() const { return info.kind == ACTOR_MIRROR; }
  i64 getMirrorType() const { return info.extra; }
  i64 getSummonKind() const { return info.extra; }
  bool isMainPlayerType() const;
  bool isMine() const;  // whether it is the player's hero, pet, summon or cart
  bool isMainHero() const { return isHero() && isMine(); }
  bool isMainPetType() const { return info.kind == ACTOR_PET && isMine(); }
  bool isMainSummon() const { return info.kind == ACTOR_SUMMON && isMine(); }
  bool isDie() const { return info.max_hp > 0 && info.hp <= 0; }
  bool isDead() const { return isDie(); }
  bool hasTreasure() const { return treasure; }  // whether it is a corpse that the player can still dig

  bool HavaStatuBit(i64 status) const;
  const List& getStatusInfoList() const { return info.statuses; }
  List getShownStatuses() const;                                    // the statuses that have an icon
  i64 getJQPaoDianBuffLevel() const;                                // the factor for passion points; 0: none
  i64 getLook(LookPart part) const { return looks[size_t(part)]; }  // 0: none
  i64 getSkin() const;                                              // the skin that a hero wears over the clothes; 0: none
  i64 getBodyModelId() const;
  i64 getWeaponModelId() const { return getLook(LOOK_WEAPON); }
  i64 getWingModelId() const { return getLook(LOOK_WING); }
  i64 getShenQiType() const { return getLook(LOOK_SHENQI); }  // the artefact that strikes along with a player
  i64 getRide() const { return getLook(LOOK_RIDE); }          // 0: on foot

  const List& getAttrackList() const { return attackers; }  // only for the player: the other people in view who have struck the player

  // only for things that can be gathered
  i64 getInteractiveId() const { return getId(); }
  i64 getRange() const { return 1; }  // how many cells away a player may stand to gather it
  bool isCanCaiJi() const { return !isDie(); }

 protected:
  s2c::actor_info info;
  Found<MonsterTypeData> monster;
  MapPoint at;
  double stepTime = 0.4;
  std::array<i64, LOOK_END> looks{};
  List attackers;
  bool treasure = false;
};

/// From how many cells away a monster of this type hits, and can be hit: players needn't stand right beside a large one.
constexpr i64 blowsReach(i64 monsterType) { return monsterType ? 2 : 1; }

/// An actor that moves and acts. Orders such as doCommand() go to the player's own character, whoever the actor is.
class ActorSo : public ActorVo {
 public:
  using ActorVo::ActorVo;
  States getStatesConsts() const { return state; }
  bool isAttState() const { return state == States::Attack; }
  double getBlowAge() const { return blowAge; }  // seconds since the last blow began
  double getAge() const { return age; }          // seconds since it came into view
  Direction getDirStateConst() const { return direction; }
  bool getRideState() const { return getRide() != 0; }
  double getMountStandHeight() const { return getRideState() ? 40 : 0; }
  i64 getTargetID() const { return target; }  // 0: none
  void setTargetID(i64 id);
  bool isHidden() const { return hidden; }  // whether it isn't drawn, so that frames come fast enough

  bool doCommand();              // runs the next queued command; false if there is none
  void doIdle();                 // stops at once; for the player, also ends the walk
  void stopMovePathAndNoIdle();  // ends the walk, but lets the present step finish
  void userMFD(i64 skill);       // makes the player cast the skill on themselves
  void doWaJue();                // makes the player dig this corpse

 private:
  friend class SceneController;
  void place(MapCell cell);                   // puts it on that cell at once
  void stepTo(MapCell cell, double seconds);  // moves it to that cell, which takes `seconds`
  void face(MapCell cell);
  void act(States what, double seconds);
  bool advance(double delta);  // returns true if a step or a blow has just ended

  States state = States::Idle;
  Direction direction = DIRECTION_DOWN;
  i64 target = 0;
  MapPoint to;
  double stepLeft = 0, stateLeft = 0, blowAge = 0, age = 0;
  int steps = 0;  // how many it has taken since it came into view
  bool hidden = false;
};
