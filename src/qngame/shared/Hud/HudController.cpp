/*
 * Decides which buttons and small icons the main screen has, and answers questions about them.
 * Changes of the player's level, the day, the activities or the facts lead to checkOpen(), which
 * judges the announced offers and notices and hands the results to setListed(). That function
 * keeps the lists in `state` sorted and sends HudChange only after a real change, so that views
 * can show the new state. What belongs to a button or icon number, such as its name or system, is
 * looked up by rowOf() in the announced rows.
 */
#include "qngame/shared/Hud/HudController.h"

#include "base/numbered.h"
#include "core/data/time.h"
#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<HudController> controller{11};

/// All offers, or all notices, that features have announced.
template <class T> static const std::vector<const T*>& announced() { return numbered<T>(); }
template <class T> static const T& rowOf(int number) {
  // The number is the one that the row handed to Registered. Without a match there is no row to
  // refer to, so the lookup throws.
  const auto row = std::ranges::find(announced<T>(), number, &T::order);
  if (row == announced<T>().end()) throw Error(text("no feature has declared a %s with the number %s", reflect::typeName<T>(), number));
  return **row;
}
int HudController::systemOf(HudButton button) { return rowOf<HudOffer>(button).system; }
std::string_view HudController::nameOf(HudButton button) { return rowOf<HudOffer>(button).name; }
bool HudController::isOffered(int system) {
  const auto& all = announced<HudOffer>();
  // If several offers share a system, only the first one found is judged.
  const auto offer = std::ranges::find(all, system, &HudOffer::system);
  const bool hasNoOffer = offer == all.end();  // such a system isn't limited to some days
  return hasNoOffer || (*offer)->condition();
}

HudController::HudController() {
  listen<&HudController::onPlayer, &HudController::onDay, &HudController::onActivity, &HudController::onFacts>();
  replies<&HudController::isPlayerBusy>(this);
  redDots<&HudController::CheckHudMapRedState, &HudController::checkMenuWindowsRed>(this);
}
bool HudController::isPlayerBusy(const Ask::isPlayerBusy&) {
  // A popup would cover the answers of a quiz, or the ranks after the fight for the temple's boss.
  const bool isReading =
      std::ranges::any_of(std::array{"CityQuizView", "mainSDPublicBossPanel"}, [](auto view) { return the<ViewManager>().isOpened(view); });
  return state.menuOpen || state.battle.engaged || isReading;
}
bool HudController::CheckHudMapRedState() const { return the<RedDotManager>().isRedById(2) && !getOpenState(); }
bool HudController::hasOffer(int system) { return std::ranges::count(announced<HudOffer>(), system, &HudOffer::system) > 0; }
bool HudController::checkMenuWindowsRed() const {
  if (getOpenState()) return false;  // the unfolded menu shows the badges of its buttons
  const auto isLitInMenu = [](const ViewRow& row) {
    const bool isWholeSystem = row.sys_id.size() == 1;  // and not one of its pages
    // An empty sys_id fails the size test too, so sys_id[0] below exists.
    if (!row.red_dot || !isWholeSystem) return false;
    return !hasOffer(row.sys_id[0]) && the<RedDotManager>().isRedById(row.red_dot);
  };
  return std::ranges::any_of(the<ViewManager>().all(), [&](auto& view) { return isLitInMenu(*view.second); });
}
void HudController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (isLevel(e.key) || e.key == ROLEATTRIB_TURNPOST_LEVEL) checkOpen();
}
void HudController::onDay(const Event::IsOtherDayChange&) {
  checkOpen();
  // The loop runs over a copy, so it stays valid even if close() changes the list of top views.
  // Views without a system stay open.
  for (auto* view : std::vector(the<ViewManager>().getTopViews()))  // closes windows whose event has ended at midnight
    if (const auto& system = view->getRow().sys_id; !system.empty() && !TransportUtil::is_open_sys(system)) view->close();
}
void HudController::onActivity(const Event::SYNC_ACTIVITY_STATUS&) { checkOpen(); }
void HudController::onFacts(const Event::FactsChange&) {  // an offer may be sold out now, or over
  // Facts that come before login_finish are skipped here; MainScreen calls checkOpen() itself when
  // the player enters the game world.
  if (the<MainPlayData>().login_finish) checkOpen();
}

/// Puts the value into the sorted list, or takes it out.
template <class T> static void setListed(std::vector<T>& list, const T& value, bool isWanted) {
  const auto at = std::ranges::find(list, value);
  const bool isListed = at != list.end();
  // Keeps the list free of duplicates, and spares the views a HudChange when nothing has changed.
  if (isWanted == isListed) return;
  // With {1, 5, 9}, adding 7 inserts it before the 9. The order matters because a button's number
  // is its place in the row.
  if (isWanted)
    list.insert(std::ranges::upper_bound(list, value), value);
  else
    list.erase(at);
  dispatch(Event::HudChange{});
}

static bool has(const std::vector<HudButton>& list, HudButton button) { return std::ranges::find(list, button) != list.end(); }
bool HudController::getSysIsOpen(HudButton button) const { return has(state.buttons, button); }
/// Adds the buttons of offers that are open now, and removes those of others.
void HudController::checkOpen() {
  for (auto* offer : announced<HudOffer>()) {
    // Stays false if a check throws, since the assignment comes only after both have returned. The
    // condition isn't called while the system is closed.
    bool isOffered = false;
    protect(offer->name, [&] { isOffered = TransportUtil::is_open_sys(offer->system) && offer->condition(); });
    // Has to be judged before setListed() below, which makes getSysIsOpen() true for this button.
    const bool isNews = isOffered && !getSysIsOpen(offer->button);
    // Buttons that are there from the login on aren't news. If several offers open in one pass,
    // the last one is the newest.
    if (isNews && the<MainPlayData>().login_finish) {
      state.newest = offer->button;
      // The timer remembers its own button: if a newer one has taken the place by then, setSeen()
      // does nothing.
      state.newestAges = after(Time::minute, [this, button = offer->button] { setSeen(button); });
    }
    setListed(state.buttons, offer->button, isOffered);
  }
  // Notices without `waits` are left to addMainTipIcon() and removeMainTipIcon(). If waits()
  // throws, setListed() isn't reached and the icon stays as it was.
  for (auto* notice : announced<HudNotice>())
    if (notice->waits) protect(notice->name, [&] { setListed(state.icons, notice->icon, notice->waits()); });
}
void HudController::setSeen(HudButton button) {
  if (!isNew(button)) return;
  state.newest.reset();
  dispatch(Event::HudChange{});
}
/// Unfolds the menu, or folds it again.
void HudController::OpenMenu() {
  state.menuOpen = !state.menuOpen;
  dispatch(Event::HudChange{});
}

std::string_view HudController::nameOf(HudIcon icon) { return rowOf<HudNotice>(icon).name; }
bool HudController::isUrgent(HudIcon icon) { return rowOf<HudNotice>(icon).isUrgent; }
void HudController::OnTipIconClicked(HudIcon icon) {
  const auto opens = rowOf<HudNotice>(icon).getWay();  // a jump command, such as "@use,3,35", or the name of a view
  // A string that is neither a command nor the name of a known view ends in the refusal below.
  if (opens.starts_with("@use,"))
    TransportUtil::split_event_by_str(opens);
  else if (the<ViewManager>().rowOf(opens))
    the<ViewManager>().open(opens);
  else
    refuse(Can("该功能暂未开启"));
}
void HudController::showZhuXianEffect() { dispatch(Event::PointToMainTask{}); }

// For an icon whose notice has `waits`, the next checkOpen() overrules what is set here.
void HudController::addMainTipIcon(HudIcon icon) { setListed(state.icons, icon, true); }
void HudController::removeMainTipIcon(HudIcon icon) { setListed(state.icons, icon, false); }

// Calls aren't counted: after hiding a part twice, a single call with false shows it again.
void HudController::hideMainUI(std::string_view part, bool hidden) { setListed(state.hidden, std::string(part), hidden); }
bool HudController::isHidden(std::string_view part) const { return std::ranges::find(state.hidden, part) != state.hidden.end(); }

SummonState HudController::getSummonState() { return SummonState(the<setController>().getValueByKey(SET_TYPE_SUMMON)); }
void HudController::setSummonState(SummonState summon) {
  // The setting lives in setController and not in `state`, so reset() leaves it alone.
  the<setController>().setSetValue(SET_TYPE_SUMMON, summon);
  dispatch(Event::HudChange{});
}

void HudController::setPkBtnFlashEffect(bool on) {
  state.pkFlashes = on;
  dispatch(Event::HudChange{});
}
