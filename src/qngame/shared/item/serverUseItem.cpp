#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/bagMessages.h"

/// Items that do something when they are used.
namespace {
void give(Session& s, i64 item_type, i64 num) { Belongings(s).give(item_type, num); }

/// A box gives a piece of equipment, each time for the next position. It is of the box's level, and never worse than what monsters leave at
/// the player's level.
struct Opened {
  i64 pieces = 0;
};
const Kept<Opened> opened{"Opened"};
void piece(Session& s, i64 level) {
  const i64 position = 1 + s.character.part<Opened>().pieces++ % POSITION_RING_R;
  // Weapons and armour have odd levels, the others even ones.
  const i64 fitting = position <= POSITION_ARMOR ? std::max<i64>(3, level | 1) : (level + 1) / 2 * 2;
  const Wearer owner = playerOf(s);
  give(s, std::max(pieceFor(owner, position, fitting), bestPieceFor(owner, position, ServerPlayer(s).character(OfPlayer).getAllLevel())),
       1);
}
template <i64 Type, i64 Least> void tenfold(Session& s, i64 n) {
  i64 amount = Least;
  while (--n > 0) amount *= 10;
  give(s, Type, amount);
}

/// Gives as much experience as that many monsters of the player's level, and at least an amount that counts for beginners. A fixed amount
/// would soon be worth less than one kill.
void lesson(Session& s, i64 size) {
  constexpr i64 monsters[] = {10, 30, 60, 250}, least[] = {100'000, 1'000'000, 10'000'000, 100'000'000};
  give(s, TASK_PRIZE_TYPE_EXP, std::max(nth(monsters, size) * expPerKill(s), nth(least, size)));
}

struct GiftItemTypeData {
  std::span<const i64> item_types, item_nums;
};

void grind(Session& s, i64 grade) {
  constexpr i64 stone = 60020001, stones[] = {5, 16, 50};  // three jades make one of the next grade
  give(s, stone, nth(stones, grade));
}

void tellUse(Session& s, const Item& item, i64 num) { s.send(s2c::server_tip{text("使用了%s×%s", getItemName(item.item_type), num)}); }

const UseItem purses[] = {
    {60012001, 60012003, tenfold<GoldCoin, 10000>},
    {60012004, 60012005, tenfold<YuanBao, 10000>},
    {60013001, 60013003, tenfold<Diamond, 10>},
};
const UseItem boxes[] = {
    {60016403, 60016414, piece, UseItem::Things},
    {60039002, 60039013, piece, UseItem::Things},
};
const UseItem lessons[] = {
    {60011902, 60011905, lesson},
    {60018001, 60018002, tenfold<TASK_PRIZE_TYPE_EXP, 1000000>},
};
const UseItem others[] = {
    {60021002, 60021004, grind, UseItem::Things},
    {60110113, [](Session& s, i64) { give(s, 60110112, 10); }, UseItem::Things},
};

const Answer<c2s::use_item> use{[](Session& s, const c2s::use_item& m) {
  Belongings own(s);
  const Item* found = own.find(m.item_id);
  const i64 num = std::max<i64>(1, m.num);
  if (!found || found->package_type != PACKAGE_TYPE_NORMAL || found->item_num < num) return s.refuse("物品不存在");
  const Item item = *found;
  if (const auto* rule = ruleFor<UseUnspentItem>(item.item_type)) {
    const auto used = [&, had = own.count(item.item_type)] { return had - own.count(item.item_type); };
    for (i64 n = 0; n < num && used() == n; ++n) rule->use(s, Item(*own.find(m.item_id)), m.num);  // until the rule refuses one
    if (used() > 0 && m.num) tellUse(s, item, used());
    return;
  }
  const auto* rule = ruleFor<UseItem>(item.item_type);
  const auto contents = table<GiftItemTypeData>().find(item.item_type);
  if (!contents && !rule) return s.refuse("该物品不能直接使用");
  const auto isOf = [&](auto& family) { return !contents && std::ranges::any_of(family, [&](auto& each) { return &each == rule; }); };
  const bool holdsThings = contents ? !std::ranges::all_of(contents->item_types, isMoney) : rule->holds;
  const bool fillsBag = holdsThings && num < item.item_num;  // the last one frees its own cell
  if (fillsBag && !own.freeCell()) return s.refuse("你背包已满，请整理");
  own.remove(item, num);
  if (contents || isOf(purses) || isOf(boxes)) countForEver(s, BoxesOpened, num);
  if (!contents && !isOf(boxes)) tellUse(s, item, num);  // things that come into the bag are shown as gains instead
  for (i64 i = 0; i < num; ++i) {
    if (contents)
      givePrizes(s, contents->item_types, contents->item_nums);
    else
      rule->use(s, item.item_type - rule->first + 1);
  }
}};
}  // namespace

/// The piece in the player's form; if the player has one as good, in the form for the hero, who may have another job.
static i64 wantedPiece(Session& s, ItemSort sort, i64 position, i64 level) {
  const Belongings own(s);
  const i64 piece = getTheLegendEquipIdByRules(sort, position, level, playerOf(s));
  const auto worn = own.packages().find(*packageOf(sort, OfPlayer));
  const bool isWorn = worn != own.packages().end() && worn->second.contains(position) &&
                      getEquipLevelByItemType(worn->second.at(position).item_type) >= level;
  return hasHero(s) && (isWorn || own.count(piece)) ? getTheLegendEquipIdByRules(sort, position, level, heroOf(s)) : piece;
}
void givePieces(Session& s, ItemSort sort, i64 level) {
  for (i64 position = 1; position <= suitSize(sort); ++position) give(s, wantedPiece(s, sort, position, level), 1);
}
