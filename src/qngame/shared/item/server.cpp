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
  constexpr i64 perTurn = 10000;
  const i64 wholeLevel = perTurn * turnsOf(s, OfHero) + heroLevelOf(s);  // turns of reincarnation and level, as one number
  for (i64 position = 1; position <= 10; ++position)
    own.put({.item_type = bestPieceFor(heroOf(s), position, wholeLevel), .grid = position, .package_type = PACKAGE_TYPE_HERO_ZSZB});
}
/// Dresses a character that begins at a higher level: in ordinary equipment, and in five pieces of god equipment of the first level.
void dressReady(Belongings& own, Wearer wearer, bool hero) {
  constexpr i64 firstGodPiece = 3, lastGodPiece = 7, firstLevel = 1;
  for (i64 position = 1; position <= 10; ++position) {
    const i64 level = position <= POSITION_ARMOR ? 7 : 6;  // weapons and armour have odd levels, the others even ones
    own.put({.item_type = pieceFor(wearer, position, level),
             .grid = position,
             .package_type = hero ? PACKAGE_TYPE_HERO_ZSZB : PACKAGE_TYPE_EQUIP_NORMAL});
  }
  for (i64 position = firstGodPiece; position <= lastGodPiece; ++position)
    own.put({.item_type = getTheLegendEquipIdByRules(hero ? ITEM_SORT_HERO_SZ : ITEM_SORT_RXSZ, position, firstLevel, wearer),
             .grid = position,
             .package_type = hero ? PACKAGE_TYPE_HERO_SZ : PACKAGE_TYPE_RXSZ});
}
/// For a character that begins at a higher level: gives some of everything that early windows ask for.
void equip(Session& s) {
  Belongings own(s, Belongings::Silent);
  const Wearer player = playerOf(s);
  constexpr i64 betterWeapon = 9, betterHelmet = 8;  // levels above those of the pieces that dressReady() puts on
  dressReady(own, player, OfPlayer);
  if (hasHero(s)) {
    dressReady(own, heroOf(s), OfHero);
    own.give(pieceFor(heroOf(s), POSITION_WEAPON, betterWeapon));
  }
  own.give(pieceFor(player, POSITION_WEAPON, betterWeapon));
  own.give(pieceFor(player, POSITION_HELMET, betterHelmet));
  for (auto [type, num] : {std::pair<i64, i64>{60020001, 999},  // enhancement stones
                           {60035001, 200},                     // realm pills
                           {60021002, 99},                      // jades, which can be ground to enhancement stones
                           {60021031, 50},                      // pills for the player's mount
                           {60036003, 80},                      // essence for the gear of mounts
                           {60036004, 80},                      // essence for the gear of wings
                           {60021032, 50},                      // pills for the hero's mount
                           {60161002, 50},                      // pills for the hero's wings
                           {60280001, 50},                      // infusion stones
                           {60110112, 20}})                     // tokens for challenges to bosses
    own.give(type, num);
  for (auto [money, amount] :
       {std::pair<Money, i64>{YuanBao, 500000}, {GoldCoin, 80000000}, {Diamond, 30000}, {Badge, 2000}, {Honor, 1500}, {Merit, 900}})
    own.give(money, amount);
  ReadyWith::callEach("the ready account", [&](auto& more) { more.equip(s, own); });
}
/// Puts equal runes and pieces of equipment into cells of their own. Earlier versions piled them up, and putting one on took the whole
/// pile.
void splitOldPiles(Session& s) {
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
void fitOldPiecesToJobs(Session& s) {
  Belongings own(s, Belongings::Silent);
  const auto packages = own.packages();
  for (auto& [package, items] : packages)
    for (auto& [cell, item] : items)
      if (!getJobByItemType(item.item_type))
        own.find(item.item_id)->item_type = fittedTo(s, item.item_type, isHeroPackage(package) ? heroOf(s) : playerOf(s));
}
const OnEnter enter{OnEnter::Bag, [](Session& s) {
                      splitOldPiles(s);
                      fitOldPiecesToJobs(s);
                      const bool hasNothing =
                          std::ranges::all_of(Belongings(s).packages(), [](auto& package) { return package.second.empty(); });
                      if (hasNothing && s.character.isNew())
                        equipNewcomer(s);
                      else if (hasNothing)  // the character begins at a higher level
                        equip(s);
                      Belongings(s).tellAll();
                    }};

/// What was kept in the bag for the hero when its job was last chosen. If that is the player's own job, the pieces fit both, and their
/// job doesn't tell the next choice whose they are.
struct HeroPieces {
  List ids;
};
const Kept<HeroPieces> waiting{"HeroPieces"};
/// Whether a piece that fits both the player and the hero is kept for the hero: if it is an ordinary one, and no gain for the player on
/// either hand.
bool isSpare(Session& s, const Item& item) {
  return getNewItemType(item.item_type) == ITEM_SORT_NORMAL_EQUIPMENT &&
         !outranksWorn(item.item_type, ServerPlayer(s).package(PACKAGE_TYPE_EQUIP_NORMAL));
}
/// Whether the hero wears the piece, or it is kept in the bag for the hero. If the hero had the player's job until now (hadPlayersJob),
/// pieces in the bag fit both of them: those that the player doesn't need are the hero's.
bool isOfHero(Session& s, const Item& item, bool hadPlayersJob) {
  if (judge_is_ondress_equip(item)) return isHeroPackage(item.package_type);
  const bool fitsHero = judge_is_equip(item) && packageFor(item.item_type, OfHero);
  if (!fitsHero) return false;
  const bool fitsPlayer = packageFor(item.item_type, OfPlayer) && checkEquipBelong(item, ServerPlayer(s).character(OfPlayer));
  if (!fitsPlayer) return true;
  const bool wasHerosBefore = std::ranges::count(s.character.part<HeroPieces>().ids, item.item_id);
  if (wasHerosBefore) return true;
  return hadPlayersJob && isSpare(s, item);
}
/// The same piece in the form for the hero's present job, with the ordinary piece that it may carry.
Item inFormForHero(Session& s, Item piece) {
  piece.item_type = getMainPlayerEquip(piece.item_type, heroOf(s));
  if (const i64 carried = piece.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP])
    piece.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, getMainPlayerEquip(carried, heroOf(s)));
  return piece;
}
bool isForPlayersJob(Session& s, const Item& piece) { return getJobByItemType(piece.item_type) == playerOf(s).job; }
/// When the hero gets another job, the hero's pieces change to the form for that job.
const OnHero onNewJob{[](Session& s) {
  Belongings own(s);
  if (!own.packages().contains(PACKAGE_TYPE_HERO_ZSZB)) dressNewHero(s, own);
  const auto packages = own.packages();  // a copy, since the loop changes the packages
  // The worn pieces still have the form for the hero's former job. If that was the player's job, the job of a piece in the bag doesn't tell
  // whether it is the hero's or the player's.
  const bool hadPlayersJob =
      std::ranges::any_of(packages.at(PACKAGE_TYPE_HERO_ZSZB), [&](auto& worn) { return isForPlayersJob(s, worn.second); });
  List keptInBag;
  for (auto& [package, items] : packages)
    for (auto& [position, item] : items) {
      if (!isOfHero(s, item, hadPlayersJob)) continue;
      if (!judge_is_ondress_equip(item)) keptInBag.push_back(item.item_id);
      own.put(inFormForHero(s, item));
    }
  s.character.part<HeroPieces>().ids = keptInBag;  // isOfHero() needs them at the next change of job
}};

/// A whole suit gives attributes of its own, besides those of its pieces.
const GivesAttributes suits{[](Session& s, bool hero) {
  List ids;
  for (auto& suit : getWholeSuits(ServerPlayer(s), hero)) ids.push_back(suit->attribute_id);
  return ids;
}};

/// Lets a dragon-slayer piece in the bag take over all improvements of the worn piece that it will cover. If the worn piece is an ordinary
/// one, the new piece carries it from now on, and it is no longer an item of its own. A worn dragon-slayer piece hands over what it has
/// carried, and stays in its place without any improvements.
void takeOver(Belongings& own, const Item& piece, const Item& worn) {
  const Item improved = inPlaceOf(piece, worn);
  own.put(improved);  // it is still in the bag
  const bool isWornOrdinary = getNewItemType(worn.item_type) != ITEM_SORT_DRAGON_SLAYER;
  if (isWornOrdinary) return own.remove(worn, 1);
  Item bare = worn;
  bare.exdata = {};
  own.put(bare);  // changes the worn piece in its place
}
void beforeWornChanges(Session& s, PackageType package) {
  for (auto* each : OnWear::inOrder())
    if (each->package == package) each->before(s);
}
/// Whether such pieces are worn in this package, which is the player's or the hero's.
bool isWornIn(PackageType package, i64 itemType) { return package == packageFor(itemType) || package == packageFor(itemType, OfHero); }
const Answer<c2s::put_on_equip> putOn{[](Session& s, const c2s::put_on_equip& m) {
  Belongings own(s);
  const auto package = PackageType(m.package_type);
  const Item* item = own.find(m.item_id);
  if (!item || item->package_type != PACKAGE_TYPE_NORMAL) return s.refuse("物品不存在");
  const bool fits = fitsPlace(item->item_type, m.position) && isWornIn(package, item->item_type);
  if (!fits) return s.refuse("该装备不能穿戴在这里");
  if (judge_is_equip(*item))
    if (const Can can = mayWear(ServerPlayer(s), isHeroPackage(package), *item); !can) return s.refuse(can);

  const bool isDragonSlayer = getNewItemType(item->item_type) == ITEM_SORT_DRAGON_SLAYER;
  const bool carriesAPiece = item->exdata[ITEM_FIELD_DATA_DRAGON_EQUIP] != 0;
  if (isDragonSlayer && !carriesAPiece)  // it goes over the worn piece, and carries that one from then on
    if (const auto worn = Grower{ServerPlayer(s), isHeroPackage(package)}.worn(package, m.position))
      takeOver(own, Item(*item), Item(*worn));  // passes copies, since it changes the originals
  beforeWornChanges(s, package);
  own.move(m.item_id, package, m.position);
  updateAttributes(s);
}};
const Answer<c2s::take_off_equip> takeOff{[](Session& s, const c2s::take_off_equip& m) {
  Belongings own(s);
  const auto cell = own.freeCell();
  if (!cell) return s.refuse("你背包已满，请整理");
  if (const Item* worn = own.find(m.item_id)) beforeWornChanges(s, worn->package_type);
  own.move(m.item_id, PACKAGE_TYPE_NORMAL, *cell);
  updateAttributes(s);
}};
/// The item_ids of all prizes in the treasure storage. Materials come first, as they need little room in the bag.
List drawnPrizes(Belongings& own) {
  List ids;
  if (const auto storage = own.packages().find(PACKAGE_TYPE_TREASURE); storage != own.packages().end())
    for (auto& [cell, item] : storage->second) ids.push_back(item.item_id);
  std::ranges::stable_partition(ids, [&](i64 id) { return !isSingle(own.find(id)->item_type); });
  return ids;
}
/// Moves an item from a storage into the bag. Returns false if the bag has no room for it.
bool moveIntoBag(Belongings& own, const Item& item) {
  const bool isPlain = item.exdata.empty();  // so that nothing is lost if it is given anew
  const bool joinsStack = isPlain && own.joinsOthers(item.item_type);
  const auto cell = own.freeCell();
  if (!cell && !joinsStack) return false;
  const bool wasDrawn = isPlain && item.package_type == PACKAGE_TYPE_TREASURE;
  if (joinsStack || wasDrawn) {
    own.remove(item, item.item_num);
    own.give(item.item_type, item.item_num);  // unlike move(), this counts as a gain: a drawn prize hasn't counted yet
  } else {
    own.move(item.item_id, PACKAGE_TYPE_NORMAL, *cell);
  }
  return true;
}
const Answer<c2s::treasure_storage_get> takeOut{[](Session& s, const c2s::treasure_storage_get& m) {
  Belongings own(s);
  const List wanted = m.item_id ? List{m.item_id} : drawnPrizes(own);
  if (wanted.empty()) return s.refuse("仓库中没有物品");
  bool isFull = false;
  for (i64 id : wanted) {
    const Item* item = own.find(id);
    const bool isStored = item && (item->package_type == PACKAGE_TYPE_TREASURE || item->package_type == PACKAGE_TYPE_BOSS_PRIZE_STORAGE);
    if (!isStored) continue;
    const bool isMoved = moveIntoBag(own, Item(*item));
    if (!isMoved) isFull = true;  // the loop goes on: things that join a stack can still be taken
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

/// Puts a dragon-slayer piece that was made for the hero over the ordinary piece that the hero wears. In the bag, it would be offered to
/// the player first. If the hero wears another dragon-slayer piece, the new one goes into the bag all the same.
void coverHerosPiece(Session& s, i64 item_type) {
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
  OnGain::callEach("a gain", [&](auto& step) { step.gained(s, item_type, 1); });
}
/// Moves an item into the bag, or, if that is full, into the storage of boss prizes.
void putAway(Belongings& own, i64 item_id) {
  if (const auto cell = own.freeCell()) return own.move(item_id, PACKAGE_TYPE_NORMAL, *cell);
  own.move(item_id, PACKAGE_TYPE_BOSS_PRIZE_STORAGE, own.cellBehind(PACKAGE_TYPE_BOSS_PRIZE_STORAGE));
}
/// Puts on a new piece, or gives it into the bag if it can't be worn or something as good is worn in its place. What it replaces goes into
/// the bag, too.
void putOnIfBetter(Session& s, i64 item_type, bool hero) {
  Belongings own(s);
  const ServerPlayer player(s);
  const auto package = packageFor(item_type, hero);
  if (!package || !mayWear(player, hero, {.item_type = item_type})) return own.give(item_type);
  const i64 place = getEquipPosByItemType(item_type);
  const auto worn = Grower{player, hero}.worn(*package, place);
  if (worn && getEquipLevelByItemType(worn->item_type) >= getEquipLevelByItemType(item_type)) return own.give(item_type);
  beforeWornChanges(s, *package);
  if (worn) putAway(own, worn->item_id);
  own.put({.item_type = item_type, .grid = place, .package_type = *package});
}
/// Gives what was just made. A single piece of equipment is put on at once, unless it is of a kind that players put on themselves. A
/// dragon-slayer piece for the hero goes over the ordinary piece that the hero wears.
void handOver(Session& s, i64 item_type, i64 num, bool isForHero) {
  const bool isSinglePiece = num == 1 && judge_is_equip(item_type);
  if (!isSinglePiece) return Belongings(s).give(item_type, num);
  const auto sort = getNewItemType(item_type);
  const bool hero = isForHero && packageOf(sort, OfHero);  // the player gets the pieces that heroes can't wear
  const bool isDragonSlayer = sort == ITEM_SORT_DRAGON_SLAYER;
  if (isDragonSlayer && hero && hasHero(s)) return coverHerosPiece(s, item_type);
  const bool playersPutItOn = isDragonSlayer || judgeIsZsEquip(sort);
  if (playersPutItOn) return Belongings(s).give(item_type);
  putOnIfBetter(s, item_type, hero);
}
void afterMaking(Session& s, i64 item_type, bool hero) {
  OnMade::callEach("a made item", [&](auto& next) { next.follow(s, item_type, hero); });
  if (judge_is_equip(item_type)) updateAttributes(s);
}
/// To make a zodiac piece from the sixth level on, a character must wear all twelve of the level below.
Can hasZodiacBelow(const Grower& who, i64 item_type) {
  constexpr i64 firstMade = 6;
  const i64 level = getEquipLevelByItemType(item_type);
  if (getNewItemType(item_type) != ITEM_SORT_SXZB || level < firstMade) return {};
  for (i64 place = 1; place <= suitSize(ITEM_SORT_SXZB); ++place) {
    const auto worn = who.worn(*packageOf(ITEM_SORT_SXZB, who.hero), place);
    if (!worn || getEquipLevelByItemType(worn->item_type) < level - 1) return text("穿戴整套%s阶生肖后解锁", level - 1);
  }
  return {};
}
const Answer<c2s::item_formula> make{[](Session& s, const c2s::item_formula& m) {
  constexpr i64 most = 1'000'000'000;  // a limit, so that the sum of the materials can't overflow
  const ServerPlayer player(s);
  if (m.num < 1 || m.num > most) return s.refuse("材料不足，无法合成");
  if (const Can can = hasZodiacBelow({player, m.is_hero}, m.item_type); !can) return s.refuse(can);
  if (!payStep(s, stepOfFormula({player, m.is_hero}, m.item_type, m.num), m.item_ids)) return;
  countForEver(s, Exchanged, m.num);
  handOver(s, m.item_type, m.num, m.is_hero);
  afterMaking(s, m.item_type, m.is_hero);
  s.send(s2c::option_suc{OP_HC_SUC});
}};
const Answer<c2s::item_upgrade> raise{[](Session& s, const c2s::item_upgrade& m) {
  Belongings own(s);
  const Item* item = own.find(m.item_id);
  if (!item || item->package_type != m.package_type) return s.refuse("物品不存在");
  const bool inBag = item->package_type == PACKAGE_TYPE_NORMAL && risesInBag(item->item_type);
  if (!inBag && !judge_is_ondress_equip(*item)) return s.refuse("物品不存在");
  if (std::ranges::count(m.item_ids, m.item_id)) return s.refuse("材料不足，无法合成");  // it can't be its own material
  Item raised = *item;
  const ServerPlayer player(s);
  const bool isForBoth = inBag || raised.package_type == PACKAGE_TYPE_HJZB;  // m.is_hero then says whose level counts
  const bool hero = isForBoth ? m.is_hero : isHeroPackage(raised.package_type);
  if (!payStep(s, stepOfPiece({player, hero}, raised), m.item_ids)) return;
  raised.item_type = getItemUpgradeData(raised.item_type)->target_itemtype;
  own.put(raised);
  afterMaking(s, raised.item_type, hero);
  s.send(s2c::option_suc{OP_UP_SUC});
}};
const Answer<c2s::equipment_recycling> recycle{[](Session& s, const c2s::equipment_recycling& m) {
  Belongings own(s);
  const ServerPlayer player(s);
  const auto canGo = [&](const Item& item) { return !judge_is_ondress_equip(item) && isRecyclable(player, item.item_type); };
  std::vector<Item> gone;
  for (i64 id : m.item_ids) {
    const Item* item = own.find(id);
    if (!item || item->package_type != m.package_type || !canGo(*item)) continue;
    gone.push_back(*item);
    own.remove(gone.back(), item->item_num);
  }
  for (auto& item : getRecycleAward(player, gone)) own.give(item.item_type, item.item_num);
  s.send(s2c::recycle_result{!gone.empty()});
  countForTask(s, TASK_RECYCLE, 0, i64(gone.size()));
}};
}  // namespace
