/*
 * Keeps the state of the main screen: which offers are open, seen or removed, which icons show and
 * which parts are hidden. Player, day and activity events lead to checkOpen, which tests each rule
 * and stores the result through put. Changes are announced with HudChange, on which views such as
 * HudTopView read the state again.
 */
#include "qngame/Hud/HudController.h"

#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/shared/world/TransportUtil.h"

static const Module<HudController> module{11};

namespace {
/// The offers and events of the main screen: the system behind each, and what must hold besides.
struct ButtonRule {
  HudButton button;
  int system;
  std::string_view name;
  // An extra condition beside the open system; rows that give none are wanted at any time.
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

// The button must have a row in rules, because the search result is used unchecked. Buttons taken
// from state.buttons meet this when checkOpen put them there.
static const ButtonRule& ruleOf(HudButton button) { return *std::ranges::find(rules, button, &ButtonRule::button); }
i64 HudController::systemOf(HudButton button) { return ruleOf(button).system; }
std::string_view HudController::nameOf(HudButton button) { return ruleOf(button).name; }

HudController::HudController() {
  listen<&HudController::onPlayer, &HudController::onDay, &HudController::onActivity>();
  redDots<&HudController::CheckHudMapRedState>(this);
}
bool HudController::CheckHudMapRedState() const { return the<RedDotManager>().isRedById(2) && !getOpenState(); }
// Just the three level keys lead to a check, so changes of other attributes do not run through the
// rules.
void HudController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (e.key == ROLEATTRIB_LEVEL || e.key == ROLEATTRIB_METEM_LEVEL || e.key == ROLEATTRIB_TURNPOST_LEVEL) checkOpen();
}
void HudController::onDay(const Event::IsOtherDayChange&) { checkOpen(); }
void HudController::onActivity(const Event::SYNC_ACTIVITY_STATUS&) { checkOpen(); }

// Makes the list hold the value or not, as asked. Nothing happens when it already does, so put
// adds no duplicates and HudChange goes out for real changes alone. New values go to the end: with
// the first and third offers open, the second lands behind the third when it opens later.
template <class T> static void put(std::vector<T>& list, const T& value, bool in) {
  const auto at = std::ranges::find(list, value);
  if (in == (at != list.end())) return;
  if (in)
    list.push_back(value);
  else
    list.erase(at);
  dispatch(Event::HudChange{});
}

static bool has(const std::vector<HudButton>& list, HudButton button) { return std::ranges::find(list, button) != list.end(); }
bool HudController::getSysIsOpen(HudButton button) const { return has(state.buttons, button); }
// A removed button stays out whatever its system says. The order of the tests matters too: wanted,
// which may ask other features, runs last and just for open systems. Each button that changes
// sends its own HudChange.
void HudController::checkOpen() {
  for (auto& rule : rules) {
    put(state.buttons, rule.button, !has(state.removed, rule.button) && TransportUtil::is_open_sys(rule.system) && rule.wanted());
  }
}
void HudController::removeMenu(HudButton button) {
  // Recorded before the button is taken out, since otherwise the next checkOpen would put it back.
  state.removed.push_back(button);
  put(state.buttons, button, false);
}
bool HudController::isNew(HudButton button) const { return !has(state.seen, button); }
// Sends HudChange the first time alone; later clicks find the button already in the list.
void HudController::setSeen(HudButton button) { put(state.seen, button, true); }
// Each call flips the state, so it is always a change and HudChange is sent without a comparison.
// makeRoom gets the new state, not the old one.
void HudController::OpenMenu() {
  state.menuOpen = !state.menuOpen;
  the<changeTipController>().makeRoom(state.menuOpen);
  dispatch(Event::HudChange{});
}

namespace {
/// What each icon over the chat area announces, and the window that tells more.
struct TipIcon {
  ChatViewTips icon;
  std::string_view name, view;
};
constexpr TipIcon tipIconRows[] = {
    {ChatViewTips::BossCK, "BOSS奖励", "BossEqAwardCKView"},
    {ChatViewTips::equip_lucky, "武器祝福", "ForgingBaseView"},
    {ChatViewTips::tulongEquip, "屠龙装备", "LegendTuLongView"},
    {ChatViewTips::JuLingZhu, "聚灵珠", "JuLingZhuView"},
    {ChatViewTips::JingyanZs1, "经验丹", "JingyanZsView"},
    {ChatViewTips::JingyanZs2, "英雄经验", "JingyanZsView"},
    {ChatViewTips::pet, "宠物出战", "PetBaseView"},
    {ChatViewTips::jinji, "竞技挑战", "ChallengelBaseView"},
    {ChatViewTips::paimai, "拍卖提醒", "PaiMaiPageChildView_3_ChildTip_1"},
    {ChatViewTips::SuperKingRateTip, "排名下降", "SuperKingRaceFailTip"},
};
// As with ruleOf, the icon must have a row in the table.
const TipIcon& rowOf(ChatViewTips icon) { return *std::ranges::find(tipIconRows, icon, &TipIcon::icon); }
}  // namespace
std::string_view HudController::nameOf(ChatViewTips icon) { return rowOf(icon).name; }
// A window name without a registered view is refused with a message instead of being opened.
void HudController::OnTipIconClicked(ChatViewTips icon) {
  const auto view = rowOf(icon).view;
  if (the<ViewManager>().rowOf(view))
    the<ViewManager>().open(view);
  else
    refuse(Can("该功能暂未开启"));
}
// HudMainTaskView answers this event by flashing the main task.
void HudController::showZhuXianEffect() { dispatch(Event::PointToMainTask{}); }

void HudController::addMainTipIcon(ChatViewTips icon) { put(state.icons, icon, true); }
void HudController::removeMainTipIcon(ChatViewTips icon) { put(state.icons, icon, false); }

// The name is copied into a string, so the list does not depend on the caller's text living on.
void HudController::hideMainUI(std::string_view part, bool hidden) { put(state.hidden, std::string(part), hidden); }
bool HudController::isHidden(std::string_view part) const { return std::ranges::find(state.hidden, part) != state.hidden.end(); }

void HudController::setPkBtnFlashEffect(bool on) {
  state.pkFlashes = on;
  dispatch(Event::HudChange{});
}
