#include "qngame/shared/tips/Gains.h"

#include "core/ui/audio.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"

static const Service<Gains> service{Life::Game, 219};

void Gains::onBag(const Event::BagMoudel_SynchroEnd& e) {
  if (e.package_type != PACKAGE_TYPE_NORMAL) return;
  stacks.clear();
  for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType()) stacks[item.item_id] = item.item_num;
}
/// Gold coins are left out: they come with each fight, and lie there to be seen.
void Gains::onPlayer(const Event::PlayerDataUpdate& e) {
  constexpr std::pair<RoleAttribute, Money> kinds[] = {
      {ROLEATTRIB_GOLD, YuanBao}, {ROLEATTRIB_GOLD_BIND, YuanBao}, {ROLEATTRIB_DIAMOND, Diamond}, {ROLEATTRIB_DIAMOND_BIND, Diamond},
      {ROLEATTRIB_BADGE, Badge},  {ROLEATTRIB_HONOR, Honor},       {ROLEATTRIB_MERIT, Merit}};
  const auto kind = std::ranges::find(kinds, e.key, &std::pair<RoleAttribute, Money>::first);
  if (kind == std::end(kinds)) return;
  const auto& me = the<MainPlayData>();
  const i64 now = me.getPlayerMoneyByType(kind->second), gained = now - std::exchange(purse[kind->second], now);
  if (gained > 0 && me.login_finish) add({i64(kind->second), gained});
}
i64 Gains::grow(const Event::ItemChange& item) {
  if (item.type == ITEM_INFO_DELETE) return stacks.erase(item.item_id), 0;
  const auto [stack, fresh] = stacks.try_emplace(item.item_id, item.type == ITEM_INFO_ADD ? 0 : item.item_num);  // else it was moved here
  return item.item_num - std::exchange(stack->second, item.item_num);
}

void Gains::add(ItemGain gain) {
  constexpr double moment = 0.1;  // what shows it may hear of it later
  const auto same = std::ranges::find(waiting, gain.item_type, &ItemGain::item_type);
  same == waiting.end() ? waiting.push_back(gain) : void(same->item_num += gain.item_num);
  if (!telling) tellIn(std::max(moment, shownUntil - gameTime()));
}
void Gains::waitFor(double seconds) {
  shownUntil = gameTime() + seconds;
  if (telling) tellIn(seconds);
}
void Gains::tellIn(double seconds) {
  telling = after(seconds, [this] { tell(); });
}
void Gains::tell() {
  if (!waiting.empty()) the<Audio>().playEffect("pick");
  const auto known = std::exchange(seen, {});
  for (auto& [type, num] : std::exchange(waiting, {}))
    if (const auto at = known.find(type); at == known.end() || at->second < num) the<TipController>().showGain({type, num});
}
