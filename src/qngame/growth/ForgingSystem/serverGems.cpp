#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "qngame/growth/ForgingSystem/Gems.h"

namespace {
/// Changes the soul stones of the player or of the hero.
class GemBench {
 public:
  GemBench(Session& s, bool hero) : session(s), player(s), gems({player, hero}), package(hero ? PACKAGE_TYPE_HERO_GEM : PACKAGE_TYPE_GEM) {}

  void inlay(i64 place, i64 slot, i64 item_id) {
    const auto stored = gems.getTheGemItemsByGemType(slot);
    const auto gem = std::ranges::find(stored, item_id, &Item::item_id);
    if (const Can can = gems.canInlay(place, slot); !can) return session.refuse(can);
    if (gem == stored.end()) return session.refuse("物品不存在");
    own.remove(*gem, 1);
    dismount(place, slot);
    set(place, slot, gem->item_type);
  }
  /// Takes the gem out of the slot, and puts it into the storage of gems.
  void dismount(i64 place, i64 slot) {
    const auto gem = gems.inlaid(place, slot);
    if (!gem) return;
    const Item taken = *gem;
    own.remove(taken, taken.item_num);
    own.give(taken.item_type);
  }
  /// Raises a gem with stored ones, the smallest first. If they are worth more than the price, the player gets the rest back in gems.
  void upgrade(i64 place, i64 slot) {
    const auto gem = gems.inlaid(place, slot);
    if (!gem || !gems.haveGemCanSJCheck(*gem)) return session.refuse("升级材料不足");
    const i64 level = getGemLvByItemType(gem->item_type);
    const i64 price = getGemExp(level + 1) - getGemExp(level);
    const i64 paid = payInGems(slot, price);
    giveChange(slot, paid - price);
    set(place, slot, getGemItemTypeByRule(slot, level + 1));
  }
  void inlayAll(i64 place) {
    for (i64 slot = 1; slot <= EQUIP_POS_MAX_GEM_NUM; ++slot)  // from Replace on: a better gem is stored, or the slot is empty
      if (gems.stateOf(place, slot) >= Gems::Replace) inlay(place, slot, gems.getTheGemItemsByGemType(slot).front().item_id);
  }
  void upgradeAll(i64 place) {
    for (i64 slot = 1; slot <= EQUIP_POS_MAX_GEM_NUM; ++slot)
      if (gems.stateOf(place, slot) == Gems::Upgrade) upgrade(place, slot);
  }
  /// Merges stored gems by threes into the next level, up to the level `highest`. Returns how many were made.
  i64 merge(i64 type, i64 highest) {
    i64 madeInAll = 0;
    for (i64 level = 1; level < std::min(highest, GEM_MAX_LEVEL); ++level)
      for (auto& stored : gems.getTheGemItemsByGemType(type)) {
        const i64 made = getGemCount(stored) / 3;
        if (!made || getGemLvByItemType(stored.item_type) != level) continue;
        own.remove(stored, 3 * made);
        own.give(getGemItemTypeByRule(type, level + 1), made);
        madeInAll += made;
      }
    return madeInAll;
  }

 private:
  /// Takes stored gems, the smallest first, until they are worth the price. Returns what they were worth.
  i64 payInGems(i64 slot, i64 price) {
    i64 paid = 0;
    auto smallest = gems.getTheGemItemsByGemType(slot);
    std::ranges::reverse(smallest);
    for (auto& stored : smallest) {
      if (paid >= price) break;
      const i64 worth = getGemExp(getGemLvByItemType(stored.item_type));
      const i64 needed = (price - paid + worth - 1) / worth;  // rounded up
      const i64 spent = std::min(needed, getGemCount(stored));
      own.remove(stored, spent);
      paid += spent * worth;
    }
    return paid;
  }
  /// Gives gems that are worth that much together, of the highest levels that are possible.
  void giveChange(i64 slot, i64 worth) {
    for (i64 level = GEM_MAX_LEVEL; level > 0; --level) {
      const i64 num = worth / getGemExp(level);
      if (num) own.give(getGemItemTypeByRule(slot, level), num);
      worth %= getGemExp(level);
    }
  }
  void set(i64 place, i64 slot, i64 item_type) {
    own.put({.item_type = item_type, .grid = getGemPos(place, slot), .package_type = package});
  }
  Session& session;
  const ServerPlayer player;
  const Gems gems;
  const PackageType package;
  Belongings own{session};
};

bool isSlot(i64 place, i64 slot) { return place >= 1 && place <= 10 && slot >= 1 && slot <= EQUIP_POS_MAX_GEM_NUM; }
template <class M, bool hero>
const Answer<M> inlay{[](Session& s, const M& m) {
  if (!isSlot(m.pos, m.slot)) return;
  GemBench(s, hero).inlay(m.pos, m.slot, m.item_id);
  updateAttributes(s);
}};
template <class M, bool hero>
const Answer<M> dismount{[](Session& s, const M& m) {
  if (!isSlot(m.pos, m.slot)) return;
  GemBench(s, hero).dismount(m.pos, m.slot);
  updateAttributes(s);
}};
template <class M, bool hero>
const Answer<M> upgrade{[](Session& s, const M& m) {
  if (!isSlot(m.pos, m.slot)) return;
  GemBench(s, hero).upgrade(m.pos, m.slot);
  updateAttributes(s);
}};
template <class M, bool hero>
const Answer<M> inlayAll{[](Session& s, const M& m) {
  GemBench(s, hero).inlayAll(m.pos);
  updateAttributes(s);
}};
template <class M, bool hero>
const Answer<M> upgradeAll{[](Session& s, const M& m) {
  GemBench(s, hero).upgradeAll(m.pos);
  updateAttributes(s);
}};
template const Answer<c2s::inlaid_gem> inlay<c2s::inlaid_gem, OfPlayer>;
template const Answer<c2s::inlaid_hero_gem> inlay<c2s::inlaid_hero_gem, OfHero>;
template const Answer<c2s::dismount_gem> dismount<c2s::dismount_gem, OfPlayer>;
template const Answer<c2s::dismount_hero_gem> dismount<c2s::dismount_hero_gem, OfHero>;
template const Answer<c2s::upgrade_gem> upgrade<c2s::upgrade_gem, OfPlayer>;
template const Answer<c2s::upgrade_hero_gem> upgrade<c2s::upgrade_hero_gem, OfHero>;
template const Answer<c2s::onekey_inlaid_gem> inlayAll<c2s::onekey_inlaid_gem, OfPlayer>;
template const Answer<c2s::onekey_inlaid_hero_gem> inlayAll<c2s::onekey_inlaid_hero_gem, OfHero>;
template const Answer<c2s::onekey_upgrade_gem> upgradeAll<c2s::onekey_upgrade_gem, OfPlayer>;
template const Answer<c2s::onekey_upgrade_hero_gem> upgradeAll<c2s::onekey_upgrade_hero_gem, OfHero>;
const Answer<c2s::onekey_merge_gem> merge{[](Session& s, const c2s::onekey_merge_gem& m) {
  i64 made = 0;
  for (i64 type : m.types) made += GemBench(s, OfPlayer).merge(type, m.level);
  if (!made) return s.refuse("没有可合成的魂石");
  countForEver(s, Exchanged, made);
}};

/// The suit of all gems in slots. The attributes of each single gem are counted with the worn pieces.
const GivesAttributes suit{[](Session& s, bool hero) {
  const auto row = table<GemSuitData>().find(Gems({ServerPlayer(s), hero}).getGemSuitLv());
  return row ? List{row->attribute_id} : List();
}};
const ReadyWith stones{[](Session&, Belongings& own) {
  for (i64 type = 1; type <= EQUIP_POS_MAX_GEM_NUM; ++type) {
    own.give(getGemItemTypeByRule(type, 1), 12);
    own.give(getGemItemTypeByRule(type, 3), 4);
  }
}};
}  // namespace
