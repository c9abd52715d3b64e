#pragma once
#include "core/data/config.h"
#include "core/run/controller.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/messages.h"

/// What begins with a main task of a new player: a map opens, a red packet comes, others write.
struct XinshouMoment {
  i64 task, map_id;  // 0: no map
  std::string_view path;
  i64 level;  // the level that the map asks for; 0: it is for new players alone
  std::span<const i64> drop_show_item;
  i64 packet, messages;
  i64 trial;              // what is lent to the player
  std::string_view view;  // the view that comes up
};
struct XinshouPacket {
  i64 id, rmd, bind_gold;
  std::string_view des;
};
struct XinshouMessage {  // rows with the same id are written together
  i64 id;
  std::string_view name, text;
};

/// Tells new players what to do, and begins what comes with a task.
class Moments : public BaseController {
 public:
  Moments();
  void reset() override { told = 0; }
  void onMapOpenCallBack(i64 task);
  void showGuideMapOpen(i64 task);
  void showRedPacketView(i64 packet);
  void showNewTopMsg(i64 messages);
  void showGuideTextTip(std::string text, std::optional<double> seconds = {}, std::optional<float> y = {});  // at the lower edge
  void onCloseGuideTextTip();

 private:
  void onEntry(const Event::EnterGameEnd&);
  void onMainTask(const Event::AddMainTask& e);
  void be_kill(const Event::Killed& e);
  void tellTask(i64 task);
  void beginMoment(i64 task);
  static void beginTrial(i64 task);
  void offerPackets(i64 task);
  Timer writing;  // until others write
  i64 told = 0;   // the last task that the player was told of
};
