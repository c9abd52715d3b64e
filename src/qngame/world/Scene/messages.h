#pragma once
#include "core/path/mapgrid.h"

/// The world as the server sends it. Places are cells.
namespace s2c {
struct enter_map {                 // another map, or the same one anew: the player's own actor_info follows, then the others'
  i64 map_id, template_id, rules;  // rules: bits of SceneRule
};
struct actor_info {  // somebody or something comes into view
  i64 role_id = 0, kind = 0, config_id = 0;
  Written name{};
  i64 pos_x = 0, pos_y = 0, direction = 0, hp = 0, max_hp = 0, level = 0, look = 0;  // look: from its table; for people job * 10 + sex
  i64 owner_id = 0, extra = 0;  // extra: a summon's kind; the ActorKind that a mirror shows
  List statuses{};
  Written guild_name{};    // shown only over monsters; comrades have the player's own
  i64 server_id = 0;       // where a player is from; 0: our own server
  i64 sp = 0, max_sp = 0;  // inner force of players, soul of heroes
};
struct role_disappear {
  i64 role_id;
};
struct actor_move {  // a step to the next cell, which takes ms; with ms 0 a jump to any cell. The player's own steps aren't told
  i64 role_id, pos_x, pos_y, ms;
};
struct actor_attack {
  i64 role_id, target_id, magic_type, pos_x, pos_y;
};
struct actor_hurt {
  i64 role_id, killer_id, damage, damage_type, hp;  // 0 hp: dead
};
struct actor_revive {
  i64 role_id, hp;
};
struct actor_status {
  i64 role_id, status;
  bool on;
};
struct actor_look {  // what a figure wears, by LookPart; LOOK_TITLE isn't shown
  i64 role_id;
  List parts, looks;
};
struct corpse_info {  // a dead boss that can be dug until it disappears
  i64 role_id, disappear_time;
  bool dug;
};
struct gathering {  // the player begins to gather this, which takes ms; interactive_id 0: it is over
  i64 interactive_id, ms;
};
struct safe_area {  // the player has come into one, or left it
  bool inside;
};
struct drop_info {
  i64 drop_id, item_type, count, pos_x, pos_y;
  i64 owner_id, args_time;  // nobody else may take it before that time
};
struct drop_disappear {
  i64 drop_id, taker_id;  // taker_id 0: it lay too long
};
struct trap_info {
  i64 trap_id, pos_x, pos_y;
  bool on;
};
}  // namespace s2c

namespace c2s {
struct move {  // the player's own step to the next cell; to one farther away it is a jump
  i64 pos_x, pos_y;
};
struct car_move {
  i64 car_id, direction;
};
struct attack {
  i64 target_id, magic_type, pos_x, pos_y;
};
struct pick_drop {
  i64 drop_id;
};
struct active_mapinteractive {  // begins to gather
  i64 interactive_id, step;
};
struct dig_corpse {
  i64 role_id;
};
struct teleport_event {
  i64 active_teleport_id;
};
struct npc_teleport {
  i64 id;
};
struct task_teleport {
  i64 task_id;
};
struct reborn {
  i64 where;  // ReviveWhere
};
}  // namespace c2s

enum SceneRule : int { RULE_NO_TRAPS = 1, RULE_NO_ANGER_MAGIC = 2, RULE_NO_PET = 4, RULE_NO_PK = 8, RULE_NO_FOOTPRINTS = 16 };
enum ReviveWhere : int { REVIVE_TOWN = 1, REVIVE_HERE };

/// Events of the scene that few features need; the others are in shared/common/Events.h.
namespace Event {
struct AddMonsterEntity {
  i64 role_id = 0;
};
struct AddPlayerEntity {
  i64 role_id = 0;
};
struct AddHeroEntity {
  i64 role_id = 0;
};
struct AddMirrorEntity {
  i64 role_id = 0;
};
struct AddCarEntity {
  i64 role_id = 0;
};
struct AddInteractiveEntity {
  i64 role_id = 0;
};
struct RemoveEntity {
  i64 role_id = 0;
};
struct BOSSDIE {
  i64 role_id = 0;
};
struct MainPlayerMove {};
struct MainPlayerTargetChange {
  i64 role_id = 0;
};
struct AttackerUpdate {};
struct AddStatus {
  i64 role_id = 0, id = 0;
};
struct RemoveStatus {
  i64 role_id = 0, id = 0;
};
struct SafeChange {
  bool result = false;  // whether the player is in a safe area now
};
struct SceneFrame {  // in each frame, once everybody has moved
  double delta = 0;
};
struct MainWalkEnded {};  // also when another walk takes its place
struct DropAppeared {
  i64 drop = 0;
};
struct DropRemoved {
  i64 drop = 0, taker = 0;  // taker 0: it lay too long
  i64 item_type = 0, count = 0;
};
struct TrapChange {
  MapCell cell{};
  bool on = false;
};
struct SummonChange {
  i64 owner = 0, kind = 0;
  bool alive = false;
};
struct CorpseChange {  // of a boss that can be dug
  i64 role_id = 0;
  bool there = false;
  i64 disappearTime = 0;
  bool dug = false;
};
struct GatheringChange {  // the player begins to gather for that long; 0: it is over
  double seconds = 0;
};
struct SkillCast {
  i64 role_id = 0, target = 0, magic_type = 0;
  MapCell at{};
};
struct Hurt {
  i64 role_id = 0, attacker = 0, damage = 0, type = 0;  // type: DamageType
};
struct Killed {  // role_id may be the player
  i64 role_id = 0, killer = 0;
};
struct Revived {
  i64 role_id = 0;
};
struct Speech {  // somebody on the map says something
  i64 role_id = 0;
  std::string words{};
};
}  // namespace Event

namespace Ask {
struct isLCHZ {  // whether this player is the lord of the dragon city
  using Answer = bool;
  i64 roleId = 0;
};
struct isBehindHouse {  // whether the player stands behind a house, and so can hardly be seen
  using Answer = bool;
};
struct isActivityRange {  // whether another player stands in the passion-point event, where all names are hidden
  using Answer = bool;
  i64 playerId = 0;
};
struct hasFirstDrop {  // whether this is a wanted boss that the player has never killed: the first time it leaves more
  using Answer = bool;
  i64 role_id = 0;
};
struct hasBoxTips {  // whether this is the box of a vault that a newcomer should open first
  using Answer = bool;
  i64 role_id = 0;
};
}  // namespace Ask

namespace Open {
struct DeadView {
  i64 killer = 0;
};
}  // namespace Open
