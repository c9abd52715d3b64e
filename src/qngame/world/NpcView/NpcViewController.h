#pragma once
#include "core/run/controller.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/messages.h"

/// Opens an NPC's window when the player talks to that NPC.
class NpcViewController : public BaseController {
 public:
  NpcViewController();
  bool isActivityRange(const Ask::isActivityRange& who = {});
  void openYabiaoNpc(const Open::NpcYaBiaoView& how = {});

 private:
  void bubble_end(const s2c::bubble_end& m);
  void onNpc(const Event::NPCClicked& e);
  void onKilled(const Event::Killed& e);
  void onMap(const Event::MapChange& e);
  void onItems(const Event::UpdateItemEnd& e);
  void showKeeper();
  void tryGates();
  void seekTriplePay();
  Timer nextLook;  // looks again whether a keeper should come, or whether there is a gate or a box to try
};

/// An NPC who leads into an event.
struct activeEnterDate {
  i64 npcid;
  std::string_view dest1, dest2, title;
  std::span<const i64> award, amount;
  std::optional<std::string_view> viewName;
  std::optional<i64> liveness_id, client_id;
};
