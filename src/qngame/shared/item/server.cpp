#include "localserver/belongings.h"
#include "localserver/fitted.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/onwear.h"
#include "localserver/serverplayer.h"
#include "localserver/steps.h"
#include "localserver/tasks.h"
#include "localserver/turns.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/item/WornSuit.h"

namespace {
void equipNewcomer(Session& s) {
  constexpr i64 least = 3;  // the level of the first weapon
  Belongings own(s, Belongings::Silent);
  own.put({.item_type = pieceFor(playerOf(s), POSITION_WEAPON, least), .grid = POSITION_WEAPON, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  own.give(GoldCoin, 1000);
}
/// A hero who joins the player wears what the hero's level allows.
void dressNewHero(Session& s, Belongings& own) {
  constexpr i64 turn = 10000;
  for (i64 position = 1; position <= 10; ++position)
    own.put({.item_type = bestPieceFor(heroOf(s), position, turn * turnsOf(s, OfHero) + heroLevelOf(s)),
             .grid = position,
             .package_type = PACKAGE_TYPE_HERO_ZSZB});
}
void dressReadyHero(Session& s, Belongings& own) {
  const Wearer hero = heroOf(s);
  for (i64 position = 1; position <= 10; ++position)
    own.put({.item_type = pieceFor(hero, position, position <= 2 ? 7 : 6), .grid = position, .package_type = PACKAGE_TYPE_HERO_ZSZB});
  for (i64 position = 3; position <= 7; ++position)
    own.put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_HERO_SZ, position, 1, hero),
             .grid = position,
             .package_type = PACKAGE_TYPE_HERO_SZ});
  own.give(pieceFor(hero, POSITION_WEAPON, 9));
}
/// For a character that begins at a higher level: gives some of everything that early windows ask for.
void equip(Session& s) {
  Belongings own(s, Belongings::Silent);
  const Wearer player = playerOf(s);
  for (i64 position = 1; position <= 10; ++position)
    own.put({.item_type = pieceFor(player, position, position <= 2 ? 7 : 6), .grid = position, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  for (i64 position = 3; position <= 7; ++position)
    own.put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, position, 1, player),
             .grid = position,
             .package_type = PACKAGE_TYPE_RXSZ});
  if (hasHero(s)) dressReadyHero(s, own);
  own.give(pieceFor(player, POSITION_WEAPON, 9));
  own.give(pieceFor(player, POSITION_HELMET, 8));
  for (auto [type, num] : {std::pair<i64, i64>{60020001, 999},
                           {60035001, 200},
                           {60021002, 99},
                           {60021031, 50},
                           {60036003, 80},
                           {60036004, 80},
                           {60021032, 50},
                           {60161002, 50},
                           {60280001, 50},
                           {60110112, 20}})
    own.give(type, num);
  for (auto [money, amount] :
       {std::pair<Money, i64>{YuanBao, 500000}, {GoldCoin, 80000000}, {Diamond, 30000}, {Badge, 2000}, {Honor, 1500}, {Merit, 900}})
    own.give(money, amount);
  for (auto* more : ReadyWith::inOrder()) more->equip(s, own);
}
/// Puts equal runes and pieces of equipment into cells of their own. Earlier versions piled them up, and putting one on took the whole
/// pile.
void partDoubles(Session& s) {
  Belongings own(s, Belongings::Silent);
  const auto packages = own.packages();  // a copy, since the loop changes the packages
  for (auto& [package, items] : packages)
    for (auto& [cell, pile] : items) {
      if (pile.item_num <= 1 || !isSingle(pile.item_type)) continue;
      own.find(pile.item_id)->item_num = 1;  // find() again: the pile may have moved, as rarer things take its place in a full bag
      own.give(pile.item_type, pile.item_num - 1);
    }
}
/// Earlier versions gave pieces without a job, which can't be raised. These get the form for their wearer's job.
void fitToJobs(Session& s) {
  Belongings own(s, Belongings::Silent);
  const auto packages = own.packages();
  for (auto& [package, items] : packages)
    for (auto& [cell, item] : items)
      own.find(item.item_id)->item_type =
          getJobByItemType(item.item_type) ? item.item_type : fittedTo(s, item.item_type, isHeroPackage(package) ? heroOf(s) : playerOf(s));
}
const OnEnter enter{OnEnter::Bag, [](Session& s) {
                      partDoubles(s);
                      fitToJobs(s);
                      const bool hasNothing =
                          std::ranges::all_of(Belongings(s).packages(), [](auto& package) { return package.second.empty(); });
                      if (hasNothing) {
                        if (s.character.isNew())
                          equipNewcomer(s);
                        else
                          equip(s);
                      }
                      Belongings(s).tellAll();
                    }};

/// What was kept in the bag for the hero when its job was last chosen. If that is the player's own job, the pieces fit both, and the next
/// choice couldn't tell whose they are.
struct HeroPieces {
  List ids;
};
const Kept<HeroPieces> waiting{"HeroPieces"};
/// Whether it is an ordinary piece that is no gain for the player, on either hand. While player and hero have the same job, such pieces are
/// kept for the hero.
bool isSpare(Session& s, const Item& item) {
  return getNewItemType(item.item_type) == ITEM_SORT_NORMAL_EQUIPMENT &&
         !outranksWorn(item.item_type, ServerPlayer(s).package(PACKAGE_TYPE_EQUIP_NORMAL));
}
/// Whether the hero wears the piece, or it is kept in the bag for the hero.
bool isOfHero(Session& s, const Item& item, bool hadPlayersJob) {
  if (judge_is_ondress_equip(item)) return isHeroPackage(item.package_type);
  const bool fitsPlayer = packageFor(item.item_type, OfPlayer) && checkEquipBelong(item, ServerPlayer(s).character(OfPlayer));
  const bool waits = std::ranges::count(s.character.part<HeroPieces>().ids, item.item_id);
  return judge_is_equip(item) && packageFor(item.item_type, OfHero) && (!fitsPlayer || waits || (hadPlayersJob && isSpare(s, item)));
}
/// With the hero's job, the pieces of the hero change to the form for that job.
const OnHero newHero{[](Session& s) {
  Belongings own(s);
  if (!own.packages().contains(PACKAGE_TYPE_HERO_ZSZB)) dressNewHero(s, own);
  const auto packages = own.packages();  // a copy, since the loop changes the packages
  const bool hadPlayersJob = std::ranges::any_of(
      packages.at(PACKAGE_TYPE_HERO_ZSZB), [job = playerOf(s).job](auto& worn) { return getJobByItemType(worn.second.item_type) == job; });
  List waits;
  for (auto& [package, items] : packages)
    for (auto [position, item] : items) {
      if (!isOfHero(s, item, hadPlayersJob)) continue;
      if (!judge_is_ondress_equip(item)) waits.push_back(item.item_id);
      item.item_type = getMainPlayerEquip(item.item_type, heroOf(s));
      if (const i64 carried = item.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP])
        item.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, getMainPlayerEquip(carried, heroOf(s)));
      own.put(item);
    }
  s.character.part<HeroPieces>().ids = waits;
}};

/// Whole suits give more than their pieces do.
const GivesAttributes suits{[](Session& s, bool hero) {
  List ids;
  for (auto& suit : getWholeSuits(ServerPlayer(s), hero)) ids.push_back(suit->attribute_id);
  return ids;
}};

/// Puts a dragon-slayer piece over a worn one. If the worn one is ordinary, the new piece carries it, and it is no longer an item of its
/// own. If it is a dragon-slayer piece, the new one takes over what it carried, and the old one stays as a bare item.
void cover(Belongings& own, const Item& piece, const Item& worn) {
  own.put(putOver(piece, worn));
  if (getNewItemType(worn.item_type) != ITEM_SORT_DRAGON_SLAYER) return own.remove(worn, 1);
  Item bare = worn;
  bare.exdata = {};
  own.put(bare);
}
void tellWear(Session& s, PackageType package) {
  for (auto* each : OnWear::inOrder())
    if (each->package == package) each->before(s);
}
const Answer<c2s::put_on_equip> putOn{[](Session& s, const c2s::put_on_equip& m) {
  Belongings own(s);
  const auto package = PackageType(m.package_type);
  const Item* item = own.find(m.item_id);
  if (!item || item->package_type != PACKAGE_TYPE_NORMAL) return s.refuse("物品不存在");
  const auto sort = getNewItemType(item->item_type);
  if (!fitsPlace(item->item_type, m.position) || (packageFor(item->item_type) != package && packageFor(item->item_type, OfHero) != package))
    return s.refuse("该装备不能穿戴在这里");
  const Can can = judge_is_equip(*item) ? mayWear(ServerPlayer(s), isHeroPackage(package), *item) : Can();
  if (!can) return s.refuse(can);
  const auto worn = own.packages().find(package);
  if (sort == ITEM_SORT_DRAGON_SLAYER && !item->exdata[ITEM_FIELD_DATA_DRAGON_EQUIP] && worn != own.packages().end())
    if (const auto there = worn->second.find(m.position); there != worn->second.end()) cover(own, Item(*item), Item(there->second));
  tellWear(s, package);
  own.move(m.item_id, package, m.position);
  tellFight(s);
}};
const Answer<c2s::take_off_equip> takeOff{[](Session& s, const c2s::take_off_equip& m) {
  Belongings own(s);
  const auto cell = own.freeCell();
  if (!cell) return s.refuse("你背包已满，请整理");
  if (const Item* worn = own.find(m.item_id)) tellWear(s, worn->package_type);
  own.move(m.item_id, PACKAGE_TYPE_NORMAL, *cell);
  tellFight(s);
}};
const Answer<c2s::treasure_storage_get> takeOut{[](Session& s, const c2s::treasure_storage_get& m) {
  Belongings own(s);
  List wanted{m.item_id};
  if (!m.item_id) {
    wanted.clear();
    if (const auto storage = own.packages().find(PACKAGE_TYPE_TREASURE); storage != own.packages().end())
      for (auto& [cell, item] : storage->second) wanted.push_back(item.item_id);
    if (wanted.empty()) return s.refuse("仓库中没有物品");
    std::ranges::stable_partition(wanted, [&](i64 id) { return !isSingle(own.find(id)->item_type); });  // materials need little room
  }
  bool isFull = false;
  for (i64 id : wanted) {
    const Item* found = own.find(id);
    if (!found || (found->package_type != PACKAGE_TYPE_TREASURE && found->package_type != PACKAGE_TYPE_BOSS_PRIZE_STORAGE)) continue;
    const Item item = *found;
    const bool joins = item.exdata.empty() && own.joinsOthers(item.item_type);
    const auto cell = own.freeCell();
    if (!cell && !joins) {
      isFull = true;  // things that join a stack can still be taken
      continue;
    }
    const bool wasDrawn = item.package_type == PACKAGE_TYPE_TREASURE && item.exdata.empty();  // a drawn prize counts as a gain only now
    if (!joins && !wasDrawn) {
      own.move(id, PACKAGE_TYPE_NORMAL, *cell);
      continue;
    }
    own.remove(item, item.item_num);
    own.give(item.item_type, item.item_num);
  }
  if (isFull) s.refuse("你背包已满，请整理");
}};
const Answer<c2s::sell_item> sell{[](Session& s, const c2s::sell_item& m) {
  Belongings own(s);
  const Item* item = own.find(m.item_id);
  if (!item || item->package_type != PACKAGE_TYPE_NORMAL || m.num < 1 || item->item_num < m.num) return s.refuse("物品不存在");
  const i64 price = getItemData(item->item_type)->price_money * m.num;
  own.remove(*item, m.num);
  own.give(GoldCoin, price);
}};
/// Sorts only the bag: in other packages the place of an item says what it is for.
const Answer<c2s::sort_package> sortBag{[](Session& s, const c2s::sort_package& m) {
  if (m.package_type == PACKAGE_TYPE_NORMAL) Belongings(s).sort(PACKAGE_TYPE_NORMAL);
}};
const Answer<c2s::quick_buy> buy{[](Session& s, const c2s::quick_buy& m) {
  const i64 bought = moduleValue(s, MODULE_TYPE_COMMON_COUNT, m.item_type);
  const auto offer = BagController::getQuickBuyOffer(m.item_type, bought);
  Belongings own(s);
  if (m.num < 1 || m.num > offer.left || !own.spend(offer.money, offer.price * m.num)) return s.refuse("购买失败");
  own.give(m.item_type, m.num);
  setModule(s, MODULE_TYPE_COMMON_COUNT, m.item_type, bought + m.num);
  countForEver(s, Bought);
}};

/// Puts a dragon-slayer piece that was made for the hero over what the hero wears: from the bag, the player would put it on first.
void coverHero(Session& s, i64 item_type) {
  Belongings own(s);
  Item piece{.item_type = item_type, .grid = getEquipPosByItemType(item_type), .package_type = *packageOf(ITEM_SORT_DRAGON_SLAYER, OfHero)};
  if (const auto there = Grower{ServerPlayer(s), OfHero}.worn(piece.package_type, piece.grid)) {
    const Item worn = *there;
    if (getNewItemType(worn.item_type) == ITEM_SORT_DRAGON_SLAYER) return own.give(item_type);
    piece.exdata = worn.exdata;
    piece.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, worn.item_type);
    own.remove(worn, 1);
  }
  own.put(piece);
  for (auto* step : OnGain::inOrder()) step->gained(s, item_type, 1);
}
/// Moves an item into the bag, or, if that is full, into the storage of boss prizes.
void putAway(Belongings& own, i64 item_id) {
  if (const auto cell = own.freeCell()) return own.move(item_id, PACKAGE_TYPE_NORMAL, *cell);
  own.move(item_id, PACKAGE_TYPE_BOSS_PRIZE_STORAGE, own.cellBehind(PACKAGE_TYPE_BOSS_PRIZE_STORAGE));
}
/// Puts on a piece that was just made, unless something as good is worn in its place. What it replaces goes into the bag. Ordinary pieces
/// and the player's dragon-slayer pieces go there as well: players put them on themselves. If only the player can wear the piece, it isn't
/// the hero's.
void handOver(Session& s, i64 item_type, i64 num, bool hero) {
  Belongings own(s);
  const ServerPlayer player(s);
  const auto sort = getNewItemType(item_type);
  hero = hero && packageOf(sort, OfHero);
  if (hero && hasHero(s) && sort == ITEM_SORT_DRAGON_SLAYER && num == 1) return coverHero(s, item_type);
  const auto package =
      judge_is_equip(item_type) && !judgeIsZsEquip(sort) && sort != ITEM_SORT_DRAGON_SLAYER ? packageFor(item_type, hero) : std::nullopt;
  if (num != 1 || !package || !mayWear(player, hero, {.item_type = item_type})) return own.give(item_type, num);
  const i64 place = getEquipPosByItemType(item_type);
  const auto worn = Grower{player, hero}.worn(*package, place);
  if (worn && getEquipLevelByItemType(worn->item_type) >= getEquipLevelByItemType(item_type)) return own.give(item_type, num);
  tellWear(s, *package);
  if (worn) putAway(own, worn->item_id);
  own.put({.item_type = item_type, .grid = place, .package_type = *package});
}
void tellMade(Session& s, i64 item_type, bool hero) {
  for (auto* next : OnMade::inOrder()) next->follow(s, item_type, hero);
  if (judge_is_equip(item_type)) tellFight(s);
}
/// To make a zodiac piece from the sixth level on, a character must wear all twelve of the level below.
Can hasZodiacBelow(const Grower& who, i64 item_type) {
  constexpr i64 firstMade = 6;
  const i64 level = getEquipLevelByItemType(item_type);
  if (getNewItemType(item_type) != ITEM_SORT_SXZB || level < firstMade) return {};
  for (i64 place = 1; place <= suitSize(ITEM_SORT_SXZB); ++place)
    if (const auto worn = who.worn(*packageOf(ITEM_SORT_SXZB, who.hero), place);
        !worn || getEquipLevelByItemType(worn->item_type) < level - 1)
      return text("穿戴整套%s阶生肖后解锁", level - 1);
  return {};
}
const Answer<c2s::item_formula> make{[](Session& s, const c2s::item_formula& m) {
  constexpr i64 most = 1'000'000'000;  // a limit, so that the sum of the materials can't overflow
  const ServerPlayer player(s);
  if (m.num < 1 || m.num > most) return s.refuse("材料不足，无法合成");
  if (const Can can = hasZodiacBelow({player, m.is_hero}, m.item_type); !can) return s.refuse(can);
  if (!takeStep(s, stepOfFormula({player, m.is_hero}, m.item_type, m.num), m.item_ids)) return;
  countForEver(s, Exchanged, m.num);
  handOver(s, m.item_type, m.num, m.is_hero);
  tellMade(s, m.item_type, m.is_hero);
  s.send(s2c::option_suc{OP_HC_SUC});
}};
const Answer<c2s::item_upgrade> raise{[](Session& s, const c2s::item_upgrade& m) {
  Belongings own(s);
  const Item* item = own.find(m.item_id);
  const bool inBag = item && item->package_type == PACKAGE_TYPE_NORMAL && risesInBag(item->item_type);
  if (!item || item->package_type != m.package_type || !(inBag || judge_is_ondress_equip(*item))) return s.refuse("物品不存在");
  if (std::ranges::count(m.item_ids, m.item_id)) return s.refuse("材料不足，无法合成");  // it can't be its own material
  Item raised = *item;
  const ServerPlayer player(s);
  const bool ofBoth = inBag || raised.package_type == PACKAGE_TYPE_HJZB;  // the message says whose level counts
  const bool hero = ofBoth ? m.is_hero : isHeroPackage(raised.package_type);
  if (!takeStep(s, stepOfPiece({player, hero}, raised), m.item_ids)) return;
  raised.item_type = getItemUpgradeData(raised.item_type)->target_itemtype;
  own.put(raised);
  tellMade(s, raised.item_type, hero);
  s.send(s2c::option_suc{OP_UP_SUC});
}};
const Answer<c2s::equipment_recycling> recycle{[](Session& s, const c2s::equipment_recycling& m) {
  Belongings own(s);
  const ServerPlayer player(s);
  std::vector<Item> gone;
  for (i64 id : m.item_ids)
    if (const Item* item = own.find(id);
        item && item->package_type == m.package_type && !judge_is_ondress_equip(*item) && isRecyclable(player, item->item_type)) {
      gone.push_back(*item);
      own.remove(gone.back(), item->item_num);
    }
  for (auto& item : getRecycleAward(player, gone)) own.give(item.item_type, item.item_num);
  s.send(s2c::recycle_result{!gone.empty()});
  taskProgress(s, TASK_RECYCLE, 0, i64(gone.size()));
}};
}  // namespace
