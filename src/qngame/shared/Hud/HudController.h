#pragma once
#include "core/ask/gates.h"
#include "core/run/controller.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Events.h"

enum SummonState { SUMMON_STATE_FIGHT, SUMMON_STATE_SLEEP };  // whether auto-battle summons creatures
constexpr i64 AutoRun_MainTask_Level = 80;                    // below this level, auto-battle follows the main task

namespace Event {
struct FactsChange;
struct HudChange {};        // the main screen has to show something else now
struct PointToMainTask {};  // the player has stood idle for a while
}  // namespace Event

namespace Ask {
/// The goal for pictures that fly to a button along the top: the button or, while it is out of sight, the arrow at that end of the row.
/// Unlike getRSystemBtn, this doesn't scroll the row.
struct getFlightGoal {
  using Answer = Widget*;
  i64 button = 0;
};
}  // namespace Ask

/// The state of the main screen: other features change it here and ask for it, and the main screen's views show it.
class HudController : public BaseController {
 public:
  HudController();
  void reset() override { state = {}; }

  // ---- buttons ----
  bool getSysIsOpen(HudButton button) const;  // whether the button is on the main screen now
  /// Adds and removes the buttons of offers, and the icons of notices. It runs after each change of facts; an offer that depends on
  /// anything else has to call it.
  void checkOpen();
  const std::vector<HudButton>& buttons() const { return state.buttons; }
  /// Whether the button is the newest one: for a minute after it has come, or until the player looks at it.
  bool isNew(HudButton button) const { return state.newest == button; }
  void setSeen(HudButton button);
  static int systemOf(HudButton button);  // the system whose window the button opens
  static std::string_view nameOf(HudButton button);
  static bool hasOffer(int system);   // whether the system also has the button of an offer
  static bool isOffered(int system);  // false if the system has an offer that is over or hasn't begun
  bool getOpenState() const { return state.menuOpen; }
  bool CheckHudMapRedState() const;  // whether the menu is folded, and its badge is lit: something in there can be done
  /// Whether the folded menu hides a lit badge of a window that has no other button on the main screen.
  bool checkMenuWindowsRed() const;
  void OpenMenu();  // unfolds or folds the menu

  // ---- notices ----
  void addMainTipIcon(HudIcon icon);
  void removeMainTipIcon(HudIcon icon);
  const std::vector<HudIcon>& tipIcons() const { return state.icons; }
  static std::string_view nameOf(HudIcon icon);
  static bool isUrgent(HudIcon icon);
  void OnTipIconClicked(HudIcon icon);  // opens what the icon announces
  void showZhuXianEffect();             // makes the main task flash for a moment, to point idle players to it

  // ---- the fight ----
  struct Battle {
    bool guaJi = false;       // auto-battle is on
    bool wantedNear = false;  // a wanted boss is in sight
    bool engaged = false;     // the player fights a boss or other people
    i64 fps = 0;
  };
  const Battle& battle() const { return state.battle; }
  void setGuaJiStata(bool on) { set(&Battle::guaJi, on); }
  void showTJText(bool on) { set(&Battle::wantedNear, on); }
  void setEngaged(bool on) { set(&Battle::engaged, on); }
  static SummonState getSummonState();  // the player's setting
  static void setSummonState(SummonState summon);
  void udpateFps(i64 rate) { state.battle.fps = rate; }  // sends no HudChange: it changes all the time, and is shown once a second

  // ---- parts of the main screen that hide while something else needs their place ----
  void hideMainUI(std::string_view part, bool hidden);
  bool isHidden(std::string_view part) const;

  void setPkBtnFlashEffect(bool on);
  bool pkBtnFlashes() const { return state.pkFlashes; }

 private:
  template <class T> void set(T Battle::* field, std::type_identity_t<T> value) {
    if (state.battle.*field == value) return;
    state.battle.*field = value;
    dispatch(Event::HudChange{});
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
    Timer newestAges;  // ends the time in which `newest` counts as new
    std::vector<HudIcon> icons;
    std::vector<std::string> hidden;  // names of views that hideMainUI() has hidden
    Battle battle;
  } state;
};
