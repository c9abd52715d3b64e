#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_MAYA_TEMPLE{244};  // what the server keeps while the event goes on
enum MayaKey : i64 { MAYA_PRIZE_TAKEN = 3, MAYA_DEEPEST };

namespace s2c {
struct bubble_end {  // how the passion-point event ended for the player
  static constexpr MsgId id{10228};
  i64 kill_count = 1;
  List prize_types{}, prize_nums{};
};
}  // namespace s2c

namespace c2s {
struct npc_heal {
  i64 how;  // 1 for yuanbao, 2 for diamonds
};
struct join_maya_temple {};
struct take_maya_temple_prize {};
// joining the events of activeEnterDate, by its client_id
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

/// What NPCs ask of other features.
namespace Ask {
struct getLeftYaBiaoCnt {  // escorts that are left today
  using Answer = i64;
};
struct checkTLSBSJ {  // whether a dragon-slayer piece can be forged now
  using Answer = bool;
};
struct checkTLSZ {  // whether a worn one can be raised
  using Answer = bool;
};
struct checkHaveTLEquip {  // whether one is worn
  using Answer = bool;
};
struct isBossBeaten {  // whether it has fallen and isn't back yet
  using Answer = bool;
  i64 boss = 0;
};
}  // namespace Ask

/// The dialogs: each opens for the NPC that the player talks to.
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
  std::string viewName = "yabiaoBaseView";  // what its button opens
  i64 showLv = 0;                           // the level that it takes, for check_level()
};
struct shenyi_Npc {
  i64 npcId = 10403;
};
struct PassionPointResultView {
  s2c::bubble_end result{};
};
}  // namespace Open

/// Opens something when the player talks to an NPC. It is announced beside the code of whatever the NPC is for, and returns false for other
/// NPCs.
///   const NpcSpeaker master{[](i64 npc) { return npc == expNpc && the<ViewManager>().open("LyfmView"); }};
struct NpcSpeaker : Registered<NpcSpeaker> {
  enum Turn : int { Own, OfEvents };  // events come last: they also have words for NPCs with a speaker of their own
  explicit NpcSpeaker(bool (*talks)(i64 npc), Turn turn = Own) : Registered(turn), talks(talks) {}
  bool (*talks)(i64 npc);
};
