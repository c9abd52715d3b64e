#include "qngame/shared/tips/Gains.h"

#include "core/account/connection.h"
#include "core/run/game.h"
#include "core/ui/audio.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FeatureMoney.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/changeTipController.h"

static const Service<Gains> service{Life::Game, 219};

Gains::Gains() { listen<&Gains::onBag, &Gains::onPlayer, &Gains::onNumbers, &Gains::onStart, &Gains::onLostLine, &Gains::onEnter>(); }

/// Whether new things arrive in that package: in the bag, in the storage of their sort, or in the one where they wait while the bag is
/// full.
static bool takesGains(PackageType package) {
  return package == PACKAGE_TYPE_NORMAL || package == PACKAGE_TYPE_GEM_STORAGE || package == PACKAGE_TYPE_RUNE_STORAGE ||
         package == PACKAGE_TYPE_BOSS_PRIZE_STORAGE;
}
void Gains::onBag(const Event::BagMoudel_SynchroEnd& e) {
  auto& known = stacks[e.package_type];
  known.clear();
  for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType(e.package_type)) known[item.item_id] = item.item_num;
}
/// Gold coins aren't shown: they come with each fight, and the player sees them on the ground.
void Gains::onPlayer(const Event::PlayerDataUpdate& e) {
  constexpr std::pair<RoleAttribute, Money> kinds[] = {
      {ROLEATTRIB_GOLD, YuanBao}, {ROLEATTRIB_GOLD_BIND, YuanBao}, {ROLEATTRIB_DIAMOND, Diamond}, {ROLEATTRIB_DIAMOND_BIND, Diamond},
      {ROLEATTRIB_BADGE, Badge},  {ROLEATTRIB_HONOR, Honor},       {ROLEATTRIB_MERIT, Merit}};
  const auto kind = std::ranges::find(kinds, e.key, &std::pair<RoleAttribute, Money>::first);
  if (kind != std::end(kinds)) countMoney(kind->second);
}
/// Reads all money of the module again, also what the message leaves out: `purse` may still hold that of the last character.
void Gains::onNumbers(const Event::ModuleInfoChange& e) {
  for (auto& money : allFeatureMoney())
    if (money.module == e.type) countMoney(money.itemtype);
}
void Gains::countMoney(i64 type) {
  const i64 now = myself().owned(type);
  const i64 gained = now - std::exchange(purse[type], now);
  if (gained > 0 && the<MainPlayData>().login_finish) add({type, gained});
}

static bool isAny(PackageType) { return true; }
static bool isLoose(PackageType package) { return takesGains(package) || package == PACKAGE_TYPE_TREASURE; }
std::map<i64, i64> Gains::wealthIn(bool (*isMeant)(PackageType)) const {
  auto all = purse;
  for (i64 n = PACKAGE_TYPE_NORMAL; n <= PACKAGE_TYPE_BONE_10; ++n)
    if (const auto package = PackageType(n); isMeant(package))
      for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType(package)) all[item.item_type] += item.item_num;
  return all;
}
void Gains::onLostLine(const Event::DisconnectEvent&) {
  if (!before) before = {wealthIn(isAny), wealthIn(isLoose)};  // a connection lost again before all has come changes nothing
}
/// If the answer to a press was lost with the connection, shows now what the press has brought, by comparing what the player owns with what
/// they had before.
void Gains::onEnter(const Event::EnterGameEnd&) {
  auto had = std::exchange(before, {});
  if (!had) return;
  const auto has = wealthIn(isAny);
  for (auto [type, loose] : wealthIn(isLoose)) {
    const i64 moreLoose = loose - had->loose[type];
    const i64 more = has.at(type) - had->all[type];
    // Only what is new both in the bag and in total: no piece that was just taken off, nor one that was made of a worn piece.
    const i64 gained = std::min(moreLoose, more);
    if (gained <= 0) continue;
    add({type, gained});
    the<changeTipController>().offerAll(type);
  }
}

i64 Gains::countGrowth(PackageType package, const Event::ItemChange& item) {
  const bool isGone = item.type == ITEM_INFO_DELETE;
  const bool isGemTakenOut = isGone && (package == PACKAGE_TYPE_GEM || package == PACKAGE_TYPE_HERO_GEM);
  if (isGemTakenOut) hideGain({item.item_type, 1});  // the gem comes back into its storage now, which is no gain
  if (!takesGains(package)) return 0;
  auto& known = stacks[package];
  const auto stack = known.find(item.item_id);
  const bool isKnown = stack != known.end();
  if (isGone) {
    if (!isKnown) return 0;
    const bool goesIntoTheBag = package == PACKAGE_TYPE_BOSS_PRIZE_STORAGE;
    if (goesIntoTheBag) hideGain({item.item_type, stack->second});  // it was shown when it came into the storage
    known.erase(stack);
    return 0;
  }
  i64 before = item.item_num;  // an unknown stack that isn't new was only moved here, and hasn't grown
  if (isKnown)
    before = stack->second;
  else if (item.type == ITEM_INFO_ADD)
    before = 0;
  known[item.item_id] = item.item_num;
  return item.item_num - before;
}

void Gains::add(ItemGain gain) {
  constexpr double moment = 0.1;  // seconds to wait: the page that shows how the thing was won may get its message a moment later
  const auto same = std::ranges::find(waiting, gain.item_type, &ItemGain::item_type);
  if (same == waiting.end())
    waiting.push_back(gain);
  else
    same->item_num += gain.item_num;
  if (!nextShow) showIn(std::max(moment, heldBackUntil - gameTime()));
}
/// Puts off showing gains, since a page first shows how they were won.
void Gains::waitFor(double seconds) {
  heldBackUntil = gameTime() + seconds;
  if (nextShow) showIn(seconds);
}
void Gains::showIn(double seconds) {
  nextShow = after(seconds, [this] { showWaiting(); });
}
void Gains::showWaiting() {
  if (!waiting.empty()) the<Audio>().playEffect("pick");
  const auto known = std::exchange(seen, {});
  // If the player has already seen a part of a gain, the whole gain is shown all the same.
  for (auto& [type, num] : std::exchange(waiting, {}))
    if (const auto at = known.find(type); at == known.end() || at->second < num) the<TipController>().showGain({type, num});
}
