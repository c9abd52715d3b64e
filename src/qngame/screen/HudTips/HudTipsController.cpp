#include "qngame/screen/HudTips/HudTipsController.h"

#include "core/data/config.h"
#include "core/ui/view.h"
#include "qngame/contests/Guild/messages.h"
#include "qngame/screen/HudTips/Rumor.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/tips/tipViews.h"

static const Controller<HudTipsController> controller{123};

HudTipsController::HudTipsController() {
  receive<&HudTipsController::rumor>();
  listen<&HudTipsController::onAttributes, &HudTipsController::onGathering>();
  replies<&HudTipsController::playerAttrChange, &HudTipsController::playerFightChange>(this);
}
void HudTipsController::reset() {
  known.reset();
  lastChange = collectsUntil = 0;
  collectGain = {};
}
/// For so many seconds, each gain of the player goes to collectGain() instead of the screen.
void HudTipsController::setDelayShowChange(double seconds, std::function<void(const HudGain&)> newCollectGain) {
  collectGain = std::move(newCollectGain);
  collectsUntil = gameTime() + seconds;
}
void HudTipsController::show(HudGain gain) {
  if (collectGain && gameTime() < collectsUntil) return collectGain(gain);
  if (the<ViewManager>().isWindowOpen()) {
    // An open window already shows which attributes have risen, so only the gain in combat power stands beside it.
    if (gain.power) open(Open::GainTips{{.item_num = gain.power - gain.powerBefore}, "战斗力"});
    return;
  }
  if (gain.lines.empty())
    open(Open::HudFightChangeTips{gain.power, gain.powerBefore});
  else
    open(Open::HudAttrChangeTips{std::move(gain.lines)});
}

/// Shows the player's gains. Returns false for those of the hero, which are shown elsewhere.
bool HudTipsController::playerAttrChange(const Ask::playerAttrChange& q) {
  HudGain gain;
  for (auto& [name, by] : q.gains)
    if (by > 0) gain.lines.push_back(text("%s +%s", name, by));
  if (!q.hero && !gain.lines.empty()) show(std::move(gain));
  return !q.hero;
}
/// Shows how much combat power the player has gained. Returns false for the hero's, which is shown elsewhere.
bool HudTipsController::playerFightChange(const Ask::playerFightChange& q) {
  if (!q.hero && q.value > q.oldvalue) show({.power = q.value, .powerBefore = q.oldvalue});
  return !q.hero;
}
/// A line for each attribute of `rise` that players follow, such as "攻击 +5".
static std::vector<std::string> linesOf(const Attributes& rise) {
  constexpr Attr shown[] = {Attr::max_hp,          Attr::max_sp,   Attr::atk_min, Attr::matk_min, Attr::datk_min,
                            Attr::def_min,         Attr::mdef_min, Attr::hit,     Attr::flee,     Attr::critical,
                            Attr::critical_damage, Attr::tenacity, Attr::holy_atk};
  auto gains = getTheAttrFormatTable(rise, {.forceShow = true});
  std::erase_if(gains, [&](auto& gain) { return !std::ranges::count(shown, gain.key); });
  for (auto& gain : gains)
    if (!gain.low) gain.low = std::exchange(gain.high, 0);  // only the larger value of a pair has risen
  constexpr std::string_view green = "#3ce50e";
  auto lines = formatTheAttrTabToStrTab(gains, {.colorName = green, .colorValue = green, .noBr = true});
  constexpr std::string_view colon = "：";
  for (auto& line : lines)  // "攻击：5" becomes "攻击 +5"
    if (const size_t at = line.find(colon); at != line.npos) line.replace(at, colon.size(), " +");
  return lines;
}
/// Shows which attributes have risen. The first ones after the login are no gain. Changes at almost the same time, as when several pieces
/// are put on at once, are added up.
void HudTipsController::onAttributes(const Event::AttributesChange& e) {
  constexpr double burst = 0.3;
  if (e.hero) return;
  const Attributes now = the<MainPlayData>().attributes;
  const auto last = std::exchange(known, now);
  if (!last) {
    beforeBurst = now;
    return;
  }
  const bool isNewBurst = gameTime() - lastChange > burst;
  lastChange = gameTime();
  if (isNewBurst) beforeBurst = *last;
  auto lines = linesOf(beforeBurst.riseTo(now));
  if (!lines.empty()) show({.lines = std::move(lines)});
}

void HudTipsController::addZoneThreeTip(std::string text) { open(Open::HudTextTips{std::move(text)}); }
void HudTipsController::showRunTip(std::string text, i64 times) { open(Open::HudRunTips{std::move(text), times}); }
void HudTipsController::rumor(const s2c::rumor& m) {
  const auto row = table<RumorConfig>().find(m.id);
  if (!row) return;
  const std::string text = rumorText(row->msg, m.values);
  if (row->utype == RUMOR_GUILD) return dispatch(Event::GuildNews{m.id, text});  // stands in the guild's window
  if (!isOnScreen(*row)) return;
  addZoneThreeTip(text);
  if (row->utype == RUMOR_BANNER_AND_MARQUEE) showRunTip(text);
}
void HudTipsController::showProgress(double seconds, std::function<void()> onFinish) {
  open(Open::TipProgressView{seconds, std::move(onFinish)});
}
void HudTipsController::onGathering(const Event::GatheringChange& e) {
  if (e.seconds)
    showProgress(e.seconds, {});
  else
    hideProgress();
}
void HudTipsController::hideProgress() { the<ViewManager>().close("TipProgressView"); }
