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

/// A box gives a piece of equipment, each time for the next position. The piece has the box's level. Players who have outgrown that level
/// get the best piece that their own level allows.
struct Opened {
  i64 pieces = 0;
};
const Kept<Opened> opened{"Opened"};
void givePiece(Session& s, i64 levelOfBox) {
  auto& given = s.character.part<Opened>();
  const i64 position = 1 + given.pieces % POSITION_RING_R;  // each position in turn
  ++given.pieces;
  // Weapons and armour have odd levels from 3 on, the others even ones.
  const i64 levelOfPiece = position <= POSITION_ARMOR ? std::max<i64>(3, levelOfBox | 1) : (levelOfBox + 1) / 2 * 2;
  const Wearer owner = playerOf(s);
  const i64 ofBox = pieceFor(owner, position, levelOfPiece);
  const i64 ofPlayersLevel = bestPieceFor(owner, position, ServerPlayer(s).character(OfPlayer).getAllLevel());
  const i64 better = std::max(ofBox, ofPlayersLevel);  // of two pieces for one position, the better one has the higher type
  give(s, better, 1);
}
/// The first item of a family gives the least amount, each further one ten times as much as the one before.
template <i64 Type, i64 Least> void giveTenfold(Session& s, i64 place) {
  i64 amount = Least;
  for (i64 n = 1; n < place; ++n) amount *= 10;
  give(s, Type, amount);
}

/// Gives the experience of some monsters of the player's level, and at least an amount that counts for beginners. If the amount were fixed,
/// it would soon be worth less than one kill.
void giveExperience(Session& s, i64 size) {
  constexpr i64 monsters[] = {10, 30, 60, 250};
  constexpr i64 least[] = {100'000, 1'000'000, 10'000'000, 100'000'000};
  give(s, TASK_PRIZE_TYPE_EXP, std::max(nth(monsters, size) * expPerKill(s), nth(least, size)));
}

struct GiftItemTypeData {
  std::span<const i64> item_types, item_nums;
};

void giveStones(Session& s, i64 grade) {
  constexpr i64 stone = 60020001;
  constexpr i64 stones[] = {5, 16, 50};  // a jade's worth in stones; three jades make one of the next grade
  give(s, stone, nth(stones, grade));
}

void tellUse(Session& s, const Item& item, i64 num) { s.send(s2c::server_tip{text("使用了%s×%s", getItemName(item.item_type), num)}); }

const UseItem purses[] = {
    {60012001, 60012003, giveTenfold<GoldCoin, 10000>},
    {60012004, 60012005, giveTenfold<YuanBao, 10000>},
    {60013001, 60013003, giveTenfold<Diamond, 10>},
};
const UseItem boxes[] = {
    {60016403, 60016414, givePiece, UseItem::Things},
    {60039002, 60039013, givePiece, UseItem::Things},
};
const UseItem experience[] = {
    {60011902, 60011905, giveExperience},
    {60018001, 60018002, giveTenfold<TASK_PRIZE_TYPE_EXP, 1000000>},
};
const UseItem others[] = {
    {60021002, 60021004, giveStones, UseItem::Things},
    {60110113, [](Session& s, i64) { give(s, 60110112, 10); }, UseItem::Things},
};

/// Uses items one by one, until their rule refuses one. wanted: how many the player wants to use. It is 0 if the player presses the button
/// in the item's own window: this uses one, and no tip says so.
void useOneByOne(Session& s, const UseUnspentItem& rule, const Item& item, i64 wanted) {
  Belongings own(s);
  const i64 had = own.count(item.item_type);
  const i64 most = std::max<i64>(1, wanted);
  i64 used = 0;
  for (i64 tries = 1; tries <= most; ++tries) {
    rule.use(s, Item(*own.find(item.item_id)), wanted);  // uses only one, however many are wanted
    used = had - own.count(item.item_type);
    const bool hasUsedOneEachTime = used == tries;
    if (!hasUsedOneEachTime) break;
  }
  if (used > 0 && wanted) tellUse(s, item, used);
}

/// Removes items from the bag because the player uses them. If they hold things for which the bag has no room, refuses that and returns
/// false.
bool useUp(Session& s, const Item& item, i64 num, bool holdsThings) {
  Belongings own(s);
  const bool needsCell = holdsThings && num < item.item_num;  // the last one frees its own cell
  if (needsCell && !own.freeCell()) {
    s.refuse("你背包已满，请整理");
    return false;
  }
  own.remove(item, num);
  return true;
}
void openGifts(Session& s, const GiftItemTypeData& contents, const Item& item, i64 num) {
  const bool holdsThings = !std::ranges::all_of(contents.item_types, isMoney);
  if (!useUp(s, item, num, holdsThings)) return;
  countForEver(s, BoxesOpened, num);
  for (i64 i = 0; i < num; ++i) giveAwards(s, contents.item_types, contents.item_nums);
}
void useByRule(Session& s, const UseItem& rule, const Item& item, i64 num) {
  const bool holdsThings = rule.holds == UseItem::Things;
  if (!useUp(s, item, num, holdsThings)) return;
  const auto isOneOf = [&](auto& rules) { return std::ranges::any_of(rules, [&](auto& each) { return &each == &rule; }); };
  const bool isBox = isOneOf(boxes);
  const bool isPurse = isOneOf(purses);
  if (isBox || isPurse) countForEver(s, BoxesOpened, num);  // goals that ask for opened boxes count purses, too
  if (!isBox) tellUse(s, item, num);                        // what a box held is shown as a gain instead
  const i64 placeInFamily = item.item_type - rule.first + 1;
  for (i64 i = 0; i < num; ++i) rule.use(s, placeInFamily);
}

const Answer<c2s::use_item> use{[](Session& s, const c2s::use_item& m) {
  const Item* found = Belongings(s).find(m.item_id);
  const i64 num = std::max<i64>(1, m.num);
  if (!found || found->package_type != PACKAGE_TYPE_NORMAL || found->item_num < num) return s.refuse("物品不存在");
  const Item item = *found;
  if (const auto* rule = ruleFor<UseUnspentItem>(item.item_type))
    return useOneByOne(s, *rule, item, m.num);  // not num: a 0 has a meaning there
  if (const auto contents = table<GiftItemTypeData>().find(item.item_type)) return openGifts(s, *contents, item, num);
  if (const auto* rule = ruleFor<UseItem>(item.item_type)) return useByRule(s, *rule, item, num);
  s.refuse("该物品不能直接使用");
}};
}  // namespace

/// The piece in the player's form; if the player has one as good, in the form for the hero, who may have another job.
static i64 wantedPiece(Session& s, ItemSort sort, i64 position, i64 level) {
  const Belongings own(s);
  const i64 piece = getTheLegendEquipIdByRules(sort, position, level, playerOf(s));
  const auto worn = own.packages().find(*packageOf(sort, OfPlayer));
  const bool wearsAsGood = worn != own.packages().end() && worn->second.contains(position) &&
                           getEquipLevelByItemType(worn->second.at(position).item_type) >= level;
  const bool isForHero = hasHero(s) && (wearsAsGood || own.count(piece));
  return isForHero ? getTheLegendEquipIdByRules(sort, position, level, heroOf(s)) : piece;
}
void givePieces(Session& s, ItemSort sort, i64 level) {
  for (i64 position = 1; position <= suitSize(sort); ++position) give(s, wantedPiece(s, sort, position, level), 1);
}
