#include "base/chance.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "qngame/growth/ForgingSystem/Blessing.h"
#include "qngame/growth/ForgingSystem/Fusion.h"

/// Crafts that change a worn piece itself.
namespace {
void fuse(Session& s, const Fusion::Piece& piece, const List& copies) {
  const auto isCopy = [&](i64 id) { return std::ranges::count(piece.copies, id) > 0; };
  if (!std::ranges::all_of(copies, isCopy)) return s.refuse("材料不足");
  if (!payStep(s, piece, copies)) return;
  Belongings(s).put(piece.fused());
  s.send(s2c::item_merge_succ{});
  updateAttributes(s);
}
const Answer<c2s::item_merge> merge{[](Session& s, const c2s::item_merge& m) {
  const ServerPlayer player(s);
  for (auto& kind : Fusion::kinds)
    for (auto& piece : Fusion({player, kind.hero}, kind).steps)
      if (piece.item.item_id && piece.item.item_id == m.item_id) return fuse(s, piece, m.item_ids);
  s.refuse("未找到可融合装备");
}};

const ReadyWith materials{[](Session& s, Belongings& own) {
  own.give(BAG_ITEM_TYPE_ID_ZFY, 30);  // oil, for blessings of the weapon
  constexpr i64 levelOfWorn = 7;
  own.give(pieceFor(playerOf(s), POSITION_WEAPON, levelOfWorn), 2);  // copies of the worn weapon, for a fusion
}};

/// Returns the luck after a blessing. The higher the luck, the less often it rises. One failure in three lowers it.
i64 blessed(i64 luck) {
  const bool rises = below(10) >= luck;
  if (rises) return luck + 1;
  const bool falls = below(3) == 0;
  return falls ? luck - 1 : luck;
}
const Answer<c2s::weapon_lucky> bless{[](Session& s, const c2s::weapon_lucky& m) {
  const ServerPlayer player(s);
  const bool hero = m.package_type == PACKAGE_TYPE_HERO_ZSZB;
  const auto& kind = Blessing::kinds[hero];
  const Blessing now({player, kind.hero}, kind);
  const Step& step = now.steps.front();
  Belongings own(s);
  if (now.weapon.item_id != m.item_id) return s.refuse("没有穿戴合适的武器");
  const bool canBeBlessed = now.weapon.item_type && !step.top;
  const bool lacksOil = canBeBlessed && !step.isReady();
  const bool buysOil = lacksOil && m.auto_buy;
  const bool isPaid = buysOil ? own.spend(Diamond, now.price) : payStep(s, step);
  // payStep() has sent the reason. Missing diamonds need none: without them, the page refuses to buy oil before it sends anything.
  if (!isPaid) return;
  Item weapon = now.weapon;
  weapon.exdata.set(ITEM_FIELD_DATA_EXPIRE_LUCKY, blessed(step.level));
  own.put(weapon);
  updateAttributes(s);
}};
const GivesAttributes luck{[](Session& s, bool hero) {
  Attributes set;
  set[Attr::lucky] = double(Blessing({ServerPlayer(s), hero}, Blessing::kinds[hero]).steps.front().level);
  return set;
}};
}  // namespace
