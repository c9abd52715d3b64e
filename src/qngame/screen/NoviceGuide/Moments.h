#pragma once
#include "core/data/config.h"
#include "core/run/controller.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/messages.h"

/// What comes with a main task of a new player, such as a map that opens, a red packet (a gift) or messages from other players.
struct XinshouMoment {
  i64 task, map_id;  // map_id: the map that opens; 0: none
  std::string_view path;
  i64 level;  // the level that this map asks for; 0: the map is only for new players
  std::span<const i64> drop_show_item;
  i64 packet, messages;   // ids in XinshouPacket and XinshouMessage; 0: none
  i64 trial;              // the item that is lent to the player
  std::string_view view;  // the view that opens
};
struct XinshouPacket {
  i64 id, rmd, bind_gold;  // rmd: the amount in yuan that is written on it; bind_gold: the yuanbao in it
  std::string_view des;
};
struct XinshouMessage {  // rows with the same id are shown together
  i64 id;
  std::string_view name, text;
};

/// Shows new players what to do, and starts what comes with each task.
class Moments : public BaseController {
 public:
  Moments();
  void reset() override { shownTask = 0; }
  void onMapOpenCallBack(i64 task);  // invites the player to the map that opens with that task, unless they have been there
  void showGuideMapOpen(i64 task);
  void showRedPacketView(i64 packet);
  void showNewTopMsg(i64 messages);
  // Shows a text below the middle of the screen.
  void showGuideTextTip(std::string text, std::optional<double> seconds = {}, std::optional<float> y = {});
  void onCloseGuideTextTip();

 private:
  void onEntry(const Event::EnterGameEnd&);
  void onLogin(const Event::FirstEnterGameEnd&) { offerPacket(); }
  void onMainTask(const Event::AddMainTask& e);
  void be_kill(const Event::Killed& e);
  void onModule(const Event::ModuleSingleChange& e);
  void showTask(i64 task);
  void beginMoment(i64 task);
  static void beginTrial(i64 task);
  void offerPacket();
  Timer writing;      // waits until the messages of other players come
  i64 shownTask = 0;  // the last task that has been shown to the player
};
