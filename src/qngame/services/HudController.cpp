/*
 * Keeps the state of the main screen: which buttons, icons and hidden parts there are. Changes of
 * level, day or activity lead to checkOpen, which tests each rule and brings the button list into
 * line. The lists are changed through put, which sends HudChange when something really changed.
 * Buttons taken away by removeMenu are remembered apart, so that a later check leaves them out.
 */
#include "qngame/services/HudController.h"

#include "core/view.h"
#include "qngame/services/Ask.h"
#include "qngame/services/Events.h"
#include "qngame/services/TransportUtil.h"

static const Module<HudController> module{11};

namespace {
/// The offers and events of the main screen: the system behind each, and what must hold besides.
struct ButtonRule {
  HudButton button;
  int system;
  std::string_view name;
  // A rule without its own condition depends on its system alone.
  bool (*wanted)() = [] { return true; };
};
constexpr ButtonRule rules[] = {
    {MODULE_BOSSWANTED, SYS_BOSS_WANTED, "BOSS悬赏"},
    {MOUDLE_KFHD, SYS_ACTIVITY, "开服活动"},
    {MOUDLE_PET_BIG_GIFT, SYS_PET_GIFT, "神宠礼包"},
    {MODULE_VIPZC, SYS_VIP, "VIP专享"},
    {MOUDLE_SC, SYS_FIRST_CHARGE, "首充", [] { return !ask(Ask::IsgetSCAwardByType{1}); }},
    {MOUDLE_SHENZHUANG, SYS_LEGEND_EQUIP, "神装"},
    {MODULE_KUAFU, SYS_KUAFU_BOSS, "跨服BOSS", [] { return ask(Ask::getKuafuActivity{101}); }},
};
}  // namespace

// The button must have a row in rules, as the result of the search is dereferenced at once.
static const ButtonRule& ruleOf(HudButton button) { return *std::ranges::find(rules, button, &ButtonRule::button); }
i64 HudController::systemOf(HudButton button) { return ruleOf(button).system; }
std::string_view HudController::nameOf(HudButton button) { return ruleOf(button).name; }

HudController::HudController() { listen<&HudController::onPlayer, &HudController::onDay, &HudController::onActivity>(); }
void HudController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (e.key == ROLEATTRIB_LEVEL || e.key == ROLEATTRIB_METEM_LEVEL || e.key == ROLEATTRIB_TURNPOST_LEVEL) checkOpen();
}
void HudController::onDay(const Event::IsOtherDayChange&) { checkOpen(); }
void HudController::onActivity(const Event::SYNC_ACTIVITY_STATUS&) { checkOpen(); }

// Makes the list hold the value or not, as "in" says. A value is never added twice, and a call
// that changes nothing sends no event.
template <class T> static void put(std::vector<T>& list, const T& value, bool in) {
  const auto at = std::ranges::find(list, value);
  if (in == (at != list.end())) return;
  if (in)
    list.push_back(value);
  else
    list.erase(at);
  dispatch(Event::HudChange{});
}

bool HudController::getSysIsOpen(HudButton button) const { return std::ranges::find(state.buttons, button) != state.buttons.end(); }
void HudController::checkOpen() {
  // Each button that changes sends its own HudChange, so one pass may send several.
  for (auto& rule : rules) {
    const bool removed = std::ranges::find(state.removed, rule.button) != state.removed.end();
    put(state.buttons, rule.button, !removed && TransportUtil::is_open_sys(rule.system) && rule.wanted());
  }
}
void HudController::removeMenu(HudButton button) {
  // Noted before the button goes; otherwise the next checkOpen would put it back while its system
  // is open.
  state.removed.push_back(button);
  put(state.buttons, button, false);
}
void HudController::OpenMenu() {
  state.menuOpen = !state.menuOpen;
  dispatch(Event::HudChange{});
}

void HudController::addMainTipIcon(ChatViewTips icon) { put(state.icons, icon, true); }
void HudController::removeMainTipIcon(ChatViewTips icon) { put(state.icons, icon, false); }

void HudController::hideMainUI(std::string_view part, bool hidden) { put(state.hidden, std::string(part), hidden); }
bool HudController::isHidden(std::string_view part) const { return std::ranges::find(state.hidden, part) != state.hidden.end(); }

// Unlike put, this sends HudChange even if the value stays the same.
void HudController::setPkBtnFlashEffect(bool on) {
  state.pkFlashes = on;
  dispatch(Event::HudChange{});
}
