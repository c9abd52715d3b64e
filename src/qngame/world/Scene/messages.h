#pragma once
#include "core/path/mapgrid.h"

/// The world as the server sends it. Positions are cells.
namespace s2c {
// The player comes to a map, perhaps the same one again. Then follow the actor_info of the player, and those of all others.
struct enter_map {
  i64 map_id, template_id, rules;  // rules: bits of SceneRule
};
struct actor_info {  // an actor or a thing comes into view
  i64 role_id = 0, kind = 0, config_id = 0;
  Written name{};
  // look: as in the actor's table; for people job * 10 + sex
  i64 pos_x = 0, pos_y = 0, direction = 0, hp = 0, max_hp = 0, level = 0, look = 0;
  i64 owner_id = 0, extra = 0;  // extra: for a summon its kind, for a mirror the ActorKind that it shows
  List statuses{};
  Written guild_name{};    // only shown over monsters; those on the player's side have the guild of the player
  i64 server_id = 0;       // the server from which a player comes; 0: this one
  i64 sp = 0, max_sp = 0;  // sp: inner force for players, soul for heroes
};
struct pet_info {  // a battle pet comes into view; some servers send it in place of an actor_info of the kind ACTOR_PET
  static constexpr MsgId id{209};
  i64 owner_id = 0, role_id = 0;
  Written name{};
  i64 pos_x = 0, pos_y = 0, direction = 0, hp = 0, max_hp = 0, level = 0, look = 0;
  List statuses{};
};
struct role_disappear {
  i64 role_id;
};
// A step to the next cell that takes `ms` milliseconds; with ms 0, a jump to any cell. The server doesn't send the player's own steps.
struct actor_move {
  i64 role_id, pos_x, pos_y, ms;
};
struct actor_attack {
  i64 role_id, target_id, magic_type, pos_x, pos_y;
};
struct actor_hurt {
  i64 role_id, killer_id, damage, damage_type, hp;  // damage: below 0 if it heals; hp: the life that is left
};
struct actor_revive {
  i64 role_id, hp;
};
struct actor_status {
  i64 role_id, status;
  bool on;
};
struct actor_look {  // what an actor wears, by LookPart; LOOK_TITLE isn't shown
  i64 role_id;
  List parts, looks;
};
struct corpse_info {  // a dead boss that players can dig until it disappears
  i64 role_id, disappear_time;
  bool dug;
};
struct gathering {  // the player begins to gather this, which takes `ms` milliseconds; interactive_id 0: the gathering is over
  i64 interactive_id, ms;
};
struct safe_area {  // the player has entered or left a safe area
  bool inside;
};
struct drop_info {
  i64 drop_id, item_type, count, pos_x, pos_y;
  i64 owner_id, args_time;  // before args_time, only the owner may take the drop
};
struct drop_disappear {
  i64 drop_id, taker_id;  // taker_id 0: nobody took it in time
};
struct trap_info {
  i64 trap_id, pos_x, pos_y;
  bool on;
};
}  // namespace s2c

namespace c2s {
struct move {  // the player's step to the next cell; if the cell is farther away, a jump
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
struct active_mapinteractive {  // the player begins to gather a thing
  i64 interactive_id, step;     // step: always 0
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

/// Events that only few features need; the others are in shared/common/Events.h.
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
struct SceneFrame {  // sent in each frame, after everybody has moved
  double delta = 0;
};
struct MainWalkEnded {};  // also sent if another walk replaces this one
struct DropAppeared {
  i64 drop = 0;
};
struct DropRemoved {
  i64 drop = 0, taker = 0;  // taker 0: nobody took it in time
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
struct CorpseChange {  // the corpse of a boss, which players can dig, has appeared, changed or disappeared
  i64 role_id = 0;
  bool there = false;
  i64 disappearTime = 0;
  bool dug = false;
};
struct GatheringChange {  // the player begins to gather, which takes these seconds; 0: the gathering is over
  double seconds = 0;
};
struct SkillCast {
  i64 role_id = 0, target = 0, magic_type = 0;
  MapCell at{};
};
struct Hurt {
  i64 role_id = 0, attacker = 0, damage = 0, type = 0;  // damage: below 0 if it heals; type: DamageType
};
struct Killed {  // role_id may be the player's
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
struct isBehindHouse {  // whether a house covers the middle of the player's figure
  using Answer = bool;
};
struct isActivityRange {  // whether this is another player in the passion-point event, where all names are hidden
  using Answer = bool;
  i64 playerId = 0;
};
struct hasFirstDrop {  // whether this is a wanted boss that the player has never killed: the first kill gives more loot
  using Answer = bool;
  i64 role_id = 0;
};
struct hasBoxTips {  // whether this is the box in a vault that a newcomer should open first
  using Answer = bool;
  i64 role_id = 0;
};
}  // namespace Ask

namespace Open {
struct DeadView {
  i64 killer = 0;
};
}  // namespace Open
