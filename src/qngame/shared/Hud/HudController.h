#pragma once
#include "core/ask/gates.h"
#include "core/run/controller.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Events.h"

enum SummonState { SUMMON_STATE_FIGHT, SUMMON_STATE_SLEEP };  // whether summoned creatures are called again
constexpr i64 AutoRun_MainTask_Level = 80;                    // below it auto-battle follows the main task

namespace Event {
struct FactsChange;
struct HudChange {};        // what the main screen shows has changed
struct PointToMainTask {};  // the player has stood idle for a while
}  // namespace Event

/// What other features tell the main screen and ask of it. The main screen itself is a view that shows this.
class HudController : public BaseController {
 public:
  HudController();
  void reset() override { state = {}; }

  // buttons
  bool getSysIsOpen(HudButton button) const;
  void checkOpen();  // by itself after each change of facts: what else an offer goes by calls it
  const std::vector<HudButton>& buttons() const { return state.buttons; }
  bool isNew(HudButton button) const { return state.newest == button; }  // the last that came, for a minute or until it is looked at
  void setSeen(HudButton button);
  static int systemOf(HudButton button);  // whose window it opens
  static std::string_view nameOf(HudButton button);
  static bool isOffered(int system);  // false: its offer is over, or hasn't begun
  bool getOpenState() const { return state.menuOpen; }
  bool CheckHudMapRedState() const;  // something in the folded list can be done
  bool checkMenuWindowsRed() const;  // the same, where the tree has a window beside the list's branch
  void OpenMenu();                   // opens or folds it

  // notices
  void addMainTipIcon(HudIcon icon);
  void removeMainTipIcon(HudIcon icon);
  const std::vector<HudIcon>& tipIcons() const { return state.icons; }
  static std::string_view nameOf(HudIcon icon);
  static bool isUrgent(HudIcon icon);
  void OnTipIconClicked(HudIcon icon);  // leads to what it announces
  void showZhuXianEffect();             // points to the main task for a moment

  // the fight
  struct Battle {
    bool guaJi = false;       // auto-battle is on
    bool wantedNear = false;  // a wanted boss is in sight
    bool engaged = false;     // with a boss or other people
    i64 fps = 0;
  };
  const Battle& battle() const { return state.battle; }
  void setGuaJiStata(bool on) { set(&Battle::guaJi, on); }
  void showTJText(bool on) { set(&Battle::wantedNear, on); }
  void setEngaged(bool on) { set(&Battle::engaged, on); }
  static SummonState getSummonState();  // the player's setting
  static void setSummonState(SummonState summon);
  void udpateFps(i64 rate) { state.battle.fps = rate; }  // it changes all the time, and shows once a second

  // parts that hide while something else needs the place
  void hideMainUI(std::string_view part, bool hidden);
  bool isHidden(std::string_view part) const;

  void setPkBtnFlashEffect(bool on);
  bool pkBtnFlashes() const { return state.pkFlashes; }

 private:
  template <class T> void set(T Battle::* what, std::type_identity_t<T> value) {
    if (std::exchange(state.battle.*what, value) != value) dispatch(Event::HudChange{});
  }
  bool isPlayerBusy(const Ask::isPlayerBusy&);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onDay(const Event::IsOtherDayChange&);
  void onActivity(const Event::SYNC_ACTIVITY_STATUS&);
  void onFacts(const Event::FactsChange&);
  struct State {
    bool menuOpen = false, pkFlashes = false;
    std::vector<HudButton> buttons;
    std::optional<HudButton> newest;
    Timer newestAges;
    std::vector<HudIcon> icons;
    std::vector<std::string> hidden;
    Battle battle;
  } state;
};
