#pragma once
#include "core/run/controller.h"
#include "qngame/screen/HudTips/messages.h"
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/character/attributesChange.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/world/Scene/messages.h"

/// A gain of the player: either attributes or combat power.
struct HudGain {
  std::vector<std::string> lines{};  // an attribute in each line
  i64 power = 0;                     // the combat power after the gain
  i64 powerBefore = 0;
};
namespace Open {
struct HudAttrChangeTips {
  std::vector<std::string> lines{};
};
struct HudFightChangeTips {
  i64 power = 0, before = 0;
};
struct HudTextTips {
  std::string text{};
};
struct HudRunTips {
  std::string text{};
  i64 times = 1;
};
struct TipProgressView {
  double seconds = 0;
  std::function<void()> onFinish{};
};
}  // namespace Open

/// Short texts over the main screen. Each kind has its own place.
class HudTipsController : public BaseController {
 public:
  HudTipsController();
  void reset() override;
  void userInfoReset() override { known.reset(); }
  /// For a window that shows the player's gains itself, but later: for so many seconds, collectGain() gets each of them, and the screen
  /// none.
  void setDelayShowChange(double seconds, std::function<void(const HudGain&)> collectGain);
  void addZoneThreeTip(std::string text);                             // a text that rises and fades
  void showRunTip(std::string text, i64 times = 1);                   // a text that runs through a strip
  void showProgress(double seconds, std::function<void()> onFinish);  // a bar for an action that takes a while
  void hideProgress();

 private:
  bool playerAttrChange(const Ask::playerAttrChange& q);
  bool playerFightChange(const Ask::playerFightChange& q);
  void onAttributes(const Event::AttributesChange& e);
  void onGathering(const Event::GatheringChange& e);
  void rumor(const s2c::rumor& m);
  void show(HudGain gain);
  std::optional<Attributes> known;                  // the player's attributes, as last received
  Attributes beforeBurst;                           // the attributes before the latest changes, which came at almost the same time
  double lastChange = 0;                            // the game time when the attributes last changed
  std::function<void(const HudGain&)> collectGain;  // see setDelayShowChange()
  double collectsUntil = 0;                         // the game time until which collectGain() gets the gains instead of the screen
};
