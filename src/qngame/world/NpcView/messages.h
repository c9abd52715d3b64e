#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_MAYA_TEMPLE{244};  // numbers that the server keeps during the event
enum MayaKey : i64 { MAYA_PRIZE_TAKEN = 3, MAYA_DEEPEST };

namespace s2c {
struct bubble_end {  // the player's result of the passion-point event
  static constexpr MsgId id{10228};
  i64 kill_count = 1;
  List prize_types{}, prize_nums{};
};
}  // namespace s2c

namespace c2s {
struct npc_heal {
  i64 how;  // HealPrice
};
struct join_maya_temple {};
struct take_maya_temple_prize {};
struct join_abyss_maze {};
struct challenge_hour_boss {};  // whichever boss waits at a gatekeeper now
// Requests to join an event. The column client_id of the table activeEnterDate has the MsgId of the request for each event.
struct join_quiz {
  static constexpr MsgId id{10047};
};
struct join_maya_event {
  static constexpr MsgId id{10356};
};
struct join_diamond_feast {
  static constexpr MsgId id{10364};
};
struct join_passion_points {
  static constexpr MsgId id{10419};
};
struct join_night_battle {
  static constexpr MsgId id{10420};
};
}  // namespace c2s

enum HealPrice : i64 { HEAL_FOR_YUANBAO = 1, HEAL_FOR_DIAMONDS };  // the money with which the player pays the doctor

/// Questions of NPCs to other features.
namespace Ask {
struct getLeftYaBiaoCnt {  // how many escorts the player may still make today
  using Answer = i64;
};
struct checkTLSBSJ {  // whether the player can forge a dragon-slayer piece now
  using Answer = bool;
};
struct checkTLSZ {  // whether the player can raise a dragon-slayer piece that they wear
  using Answer = bool;
};
struct checkHaveTLEquip {  // whether the player wears a dragon-slayer piece
  using Answer = bool;
};
struct isBossBeaten {  // whether the boss is dead at the moment
  using Answer = bool;
  i64 boss = 0;
};
}  // namespace Ask

/// The windows of NPCs. Each opens for the NPC with whom the player talks.
namespace Open {
struct NpcDefaultView {
  i64 npcId = 10101;
};
struct activityPopupView {
  i64 npcId = 10318;
};
struct activityEnterMaYa {
  i64 npcId = 10337;
};
struct NpcMazeView {
  i64 npcId = 10338;
};
struct NpcHourBossView {
  i64 npcId = 10321;
};
struct ContinentNpcView {
  i64 npcId = 10409;
};
struct NpcTeleportView {
  i64 npcId = 10214;
};
struct NpcFuncTL {
  i64 npcId = 10401;
};
struct NpcYaBiaoView {
  i64 npcId = 10402;
  std::string viewName = "yabiaoBaseView";  // the window that the NPC's button opens
  i64 showLv = 0;                           // the level that the window asks for, as check_level() takes it
};
struct shenyi_Npc {
  i64 npcId = 10403;
};
struct PassionPointResultView {
  s2c::bubble_end result{};
};
}  // namespace Open

/// Opens something when the player talks to a certain NPC, and returns false for other NPCs. It stands beside the code of the NPC's
/// feature.
///   const NpcSpeaker master{[](i64 npc) { return npc == expNpc && the<ViewManager>().open("LyfmView"); }};
struct NpcSpeaker : Registered<NpcSpeaker> {
  enum Turn : int { Own, OfEvents };  // speakers for events come last: events also have words for NPCs with another speaker
  explicit NpcSpeaker(bool (*speakFor)(i64 npc), Turn turn = Own) : Registered(turn), speakFor(speakFor) {}
  bool (*speakFor)(i64 npc);
};
