#include "qngame/shared/tips/changeTipController.h"

#include <ranges>

#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/view.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/world/leaving.h"

static const Controller<changeTipController> controller{108};

bool ChangeTip::offersTheSameAs(const ChangeTip& other) const {
  if (kind != other.kind || skill_id != other.skill_id) return false;
  return kind == Use || item.item_id == other.item.item_id;  // one offer shows all items that can be used
}

namespace {
using Family = std::pair<i64, i64>;
bool isOf(std::span<const Family> families, i64 item_type) {
  return std::ranges::any_of(families, [&](auto& f) { return item_type >= f.first && item_type <= f.second; });
}
const KeptForLater potions{60015201, 60015202}, wine{60021046, 60021047}, wayHome{60021043}, healing{60021049};
const KeptForLater strengthForRuins{60390021}, challengeOfToday{60021052};
const KeptForLater experience{60011101};           // works for an hour, which goes on while the player is away
const KeptForLater heroPills{60014301, 60014304};  // only work at few levels, at which an icon offers them

/// Whether the player can use the item now, and it does something by itself, as boxes, bags and pills do. False for items that players keep
/// for later.
bool isForUseNow(i64 item_type) {
  const auto isKept = [&](auto* kept) { return item_type >= kept->first && item_type <= kept->last; };
  const auto row = getItemData(item_type);
  if (!row || getNewItemType(item_type) != NEW_ITEM_TYPE_ITEM) return false;
  const bool isMaterial = row->use_bottom;
  const bool leadsToPage = !row->use_jump.empty();
  if (isMaterial || leadsToPage) return false;
  return std::ranges::none_of(KeptForLater::inOrder(), isKept) && the<BagController>().checkUseLevel(item_type);
}
}  // namespace
/// How many items of a type players save up: of jades, as many as it takes to make all better beads. The jades beyond that are offered for
/// use, since they give experience.
static i64 savedUp(i64 item_type) {
  constexpr i64 jade = 60018001;
  if (item_type != jade) return 0;
  i64 needed = 0;
  for (auto& bead : table<ItemFormulaData>().all())
    for (size_t i = 0; i < bead.req_id.size(); ++i)
      if (bead.req_id[i] == jade) needed += valueAt(bead.req_num, i);
  return needed;
}
/// Whether to offer such items for use. Items that players save up are offered only when the bag holds twice as many as are saved.
/// Otherwise there would be an offer for each single item that comes.
bool changeTipController::isOfferedForUse(i64 item_type) {
  return isForUseNow(item_type) && the<BagController>().getItemCount(item_type) >= 2 * savedUp(item_type);
}
/// Whether one press uses the whole pile of such items.
bool changeTipController::isUsedUpByOnePress(i64 item_type) {
  constexpr Family oneByOne[] = {
      {60016504, 60016505}, {60021041, 60021041}, {60021050, 60021051},  // these open a wheel
      {60320004, 60320004}, {60320009, 60320009}, {60340005, 60340005},  // these open a wheel, too
      {60037001, 60037003}, {60039101, 60039101},                        // a map leads somewhere, a gift lets the player choose
      {60290001, 60290002}, {60490016, 60490017}, {60360301, 60360399},  // names and titles
      {60061201, 60061203}, {60090021, 60090027}, {60274001, 60274003},  // these teach something once
  };
  return isForUseNow(item_type) && !isOf(oneByOne, item_type);
}
/// Whether to offer the hero a piece that the player has just replaced by a better one. It must be better than the hero's.
static bool shouldOfferToHero(const Item& replaced) {
  const auto& bag = the<BagController>();
  const auto item = bag.getItemDataByItemId(replaced.item_id);
  if (!item || item->package_type != PACKAGE_TYPE_NORMAL) return false;
  const auto use = wearableNow(*item);
  if (!use.isBetter || !isHeroPackage(*use.package)) return false;
  const auto wornByHero = bag.getHasWearEquipByPos(use.position, *use.package);
  return bool(wornByHero);  // if that place is empty, the player has just taken this piece off the hero, and shouldn't be asked
}
void changeTipController::onItems(const Event::UpdateItemEnd& e) {
  if (e.package_type != PACKAGE_TYPE_NORMAL) return;
  for (auto& item : e.items) {
    if (judge_is_equip(item)) {
      if (item.type == ITEM_INFO_ADD || shouldOfferToHero(item)) dealOneTypeEquipData(item);
      continue;
    }
    const i64 held = the<BagController>().getItemCount(item.item_type);
    i64& lastCount = lastCounts[item.item_type];
    const bool hasMore = held > lastCount;
    lastCount = held;
    if (hasMore && isOfferedForUse(item.item_type)) offerToOpen(item);
  }
}
void changeTipController::offerAll(i64 item_type) {
  for (auto& item : the<BagController>().getItemDataByTypeId(item_type))
    if (judge_is_equip(item))
      dealOneTypeEquipData(item);
    else if (isOfferedForUse(item_type))
      offerToOpen(item);
}
/// Counts what the bag holds at the login. Things that a new day brings come later, but before the player has entered, and are offered like
/// all other gains.
void changeTipController::onBag() {
  lastCounts.clear();
  for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType()) lastCounts[item.item_type] += item.item_num;
}
void changeTipController::onEntry(const Event::FirstEnterGameEnd&) { offerPieces(); }
/// The pieces in the bag for which isMeant holds, the strongest first.
template <class Which> static std::vector<Item> piecesByWorth(Which isMeant) {
  const auto& bag = the<BagController>();
  std::multimap<i64, Item, std::greater<>> byWorth;
  for (auto& [cell, item] : bag.getItemDatasByPackageType())
    if (judge_is_equip(item) && isMeant(item)) byWorth.emplace(bag.getEquipAllFightValue(item), item);
  const auto pieces = byWorth | std::views::values;
  return {pieces.begin(), pieces.end()};
}
/// Offers what waited in the bag for this level. With a new turn of reincarnation, offers that were left unanswered come again, too.
void changeTipController::onLevel(bool hero) {
  const i64 now = characterOf(hero).getAllLevel();
  const i64 before = std::exchange(reached[hero], now);
  if (now == before || !the<GameData>().isInScene) return;
  const auto hasWaited = [&](const Item& item) {
    const auto row = getItemData(item.item_type);
    return row && before < row->level_require && row->level_require <= now;
  };
  const auto turnsIn = [](i64 level) { return level / 10000; };  // getAllLevel() is turns * 10000 + level
  const bool isNewTurn = turnsIn(now) != turnsIn(before);
  if (isNewTurn)
    offerPieces();
  else
    for (auto& piece : piecesByWorth(hasWaited)) dealOneTypeEquipData(piece);
  if (hero) return;  // items to be used ask for the player's level
  for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType())
    if (!judge_is_equip(item) && isOfferedForUse(item.item_type) && hasWaited(item)) offerToOpen(item);
}
constexpr double untilAskedAgain = 5 * Time::minute;
/// Adds the item's type to the offer to use items. There is only one such offer, for all types together.
void changeTipController::offerToOpen(const Item& item) {
  const i64 type = item.item_type;
  if (!admit(type, item.item_id, the<BagController>().getItemCount(type))) return;  // the last offer of that type was a short time ago
  if (!std::ranges::count(toOpen, type)) toOpen.push_back(type);
  if (gathering) {
    hasGathered = true;
    return;
  }
  showTipView({ChangeTip::Use});
}
/// Treasure maps lead to other maps: during an event and in a dungeon, they have to wait.
static bool leadsAway(i64 item_type) {
  constexpr Family treasureMaps[] = {{60037001, 60037003}};
  return isOf(treasureMaps, item_type);
}
static bool isUsableHere(i64 item_type) { return !leadsAway(item_type) || !isActivityMap(the<MainPlayData>().mapId); }
std::vector<Item> changeTipController::getToOpen() const {
  std::vector<Item> left;
  for (i64 type : toOpen)
    if (const i64 num = the<BagController>().getItemCount(type) - savedUp(type); num > 0 && isUsableHere(type))
      left.push_back({.item_type = type, .item_num = num});
  return left;
}
/// Once the player has left an event or a dungeon, offers the treasure maps that had to wait.
void changeTipController::onMap(const Event::MapChange& e) {
  const bool couldNotTravel = isActivityMap(std::exchange(map, e.mapId));
  if (couldNotTravel && !isActivityMap(map) && std::ranges::any_of(toOpen, leadsAway)) showOfferToOpen();
}
/// Offers the strongest pieces first. When the turn of a weaker one comes, it is no longer a gain, and is left out.
void changeTipController::offerPieces() {
  offered.clear();
  for (auto& item : piecesByWorth([](auto&) { return true; })) dealOneTypeEquipData(item);
}
static bool isOrdinary(const Item& item) { return getNewItemType(item.item_type) == ITEM_SORT_NORMAL_EQUIPMENT; }
/// Whether the piece should replace what is worn in that place. A worn dragon-slayer piece stays if it would gain by carrying the new one.
static bool isBetterAt(const Item& item, const BagController::Use& where) {
  if (!where.isBetter) return false;
  const auto& bag = the<BagController>();
  const auto worn = bag.getHasWearEquipByPos(where.position, *where.package);
  const bool shouldBeCarried = worn && bag.judgeIsCanCCEquip(item, *worn);
  return !shouldBeCarried;
}
i64 changeTipController::getGain(const ChangeTip& tip, bool hero) const {
  i64 gain = 0;
  for (auto& [piece, where] : getOutfit(tip.item))
    if (where.package && isHeroPackage(*where.package) == hero) gain += powerGainAt(piece, where);
  return gain;
}
/// All pieces of a sort are one offer: five artifacts aren't five questions, nor are twenty rings of one type.
static i64 sortOf(const Item& piece) { return getNewItemType(piece.item_type); }
bool changeTipController::admit(const ChangeTip& tip) {
  if (tip.kind != ChangeTip::Wear) return true;  // news may always be shown, and offerToOpen() has already admitted items to be used
  return admit(sortOf(tip.item), tip.item.item_id, getGain(tip, OfPlayer) + getGain(tip, OfHero));
}
/// Only ordinary pieces are put on by themselves: special ones may open a window of their own.
bool changeTipController::isWornByItself(const ChangeTip& tip) { return tip.kind == ChangeTip::Wear && isOrdinary(tip.item); }
/// If nobody answers, an ordinary piece is put on: players who let the game hunt by itself would otherwise fight in poor equipment for
/// hours. Other pieces aren't offered again for some minutes.
void changeTipController::onUnanswered(const ChangeTip& tip) {
  if (isWornByItself(tip))
    accept(tip);
  else if (tip.kind == ChangeTip::Wear)
    noteTimeout(sortOf(tip.item));
  else if (tip.kind == ChangeTip::Use)
    gatherFinds();
}
/// Offers a piece of that sort again: a player who has declined it may have changed their mind.
void changeTipController::remind(i64 sort) {
  forgetOffer(sort);
  for (auto& piece : piecesByWorth([=](const Item& item) { return sortOf(item) == sort; }))
    if (isBetterAt(piece, wearableNow(piece))) return showTipView({ChangeTip::Wear, piece});
}
/// An offer shows a single piece, and lapses when the player puts on or sells that piece. The bag may still hold other pieces of its sort
/// that are better than the worn ones. These are offered now.
void changeTipController::offerTheRest(const ChangeTip& lapsed) {
  if (lapsed.kind != ChangeTip::Wear) return;
  const i64 sort = sortOf(lapsed.item);
  const auto last = offered.find(sort);
  const bool wasTheLast = last != offered.end() && last->second.item_id == lapsed.item.item_id;
  if (!wasTheLast) return;
  if (last->second.hasTimedOut) return;  // nobody has answered the offer, so all pieces of its sort rest
  remind(sort);
}
/// Whether the next offer of the same sort may be shown, although this one was made a short time ago.
bool changeTipController::Offered::letsPass(bool isToWear, i64 nextItem, i64 nextWorth) const {
  constexpr i64 muchMore = 2;
  if (gameTime() >= restsUntil || nextWorth >= muchMore * worth) return true;
  const bool wasInterrupted = nextItem == item_id && !hasTimedOut;  // by a window, a fight or another popup
  if (!wasInterrupted) return false;
  if (isToWear) return true;  // its worth may have changed meanwhile, as it depends on what is put on with it
  // The worth of items to be used is their number. If one more of them brought the offer back, a hunter would see it after each find.
  const bool haveMoreCome = nextWorth != worth;
  return !haveMoreCome;
}
bool changeTipController::admit(i64 sort, i64 item_id, i64 worth) {
  if (!item_id) return true;  // the offer isn't about an item of the bag
  constexpr i64 leastItemType = 1000000;
  const bool isToWear = sort < leastItemType;  // an offer to use items has their type as its sort
  const auto last = offered.find(sort);
  if (last != offered.end() && !last->second.letsPass(isToWear, item_id, worth)) return false;
  constexpr double rest = 10 * Time::minute;
  offered[sort] = {.item_id = item_id, .worth = worth, .restsUntil = gameTime() + rest};
  return true;
}
std::vector<changeTipController::Fitting> changeTipController::bestForEachPlace(const std::vector<Item>& strongestFirst) {
  std::vector<Fitting> outfit;
  std::set<std::pair<PackageType, i64>> taken;
  for (auto& item : strongestFirst)
    for (const auto& where : placesNow(item)) {
      const std::pair place{*where.package, where.position};
      if (taken.contains(place) || !isBetterAt(item, where)) continue;
      taken.insert(place);
      outfit.push_back({item, where});
      break;
    }
  return outfit;
}
std::vector<changeTipController::Fitting> changeTipController::getOutfit(const Item& offered) const {
  return bestForEachPlace(piecesByWorth([sort = sortOf(offered)](const Item& item) { return sortOf(item) == sort; }));
}
std::vector<Item> changeTipController::getOffered(const ChangeTip& tip) const {
  if (tip.kind == ChangeTip::Use) return getToOpen();  // all items to be used are one offer
  if (tip.kind != ChangeTip::Wear) return {tip.item};
  std::vector<Item> items;
  for (auto& piece : getOutfit(tip.item)) items.push_back(piece.item);
  std::ranges::stable_sort(items, std::greater(), powerGainOf);
  return items;
}
/// Offers the piece if the player or the hero would be better off with it.
void changeTipController::dealOneTypeEquipData(const Item& item) {
  if (ask(Ask::offerToCarry{item})) return;
  if (wearableNow(item).isBetter) showTipView({ChangeTip::Wear, item});
}
bool changeTipController::makesSense(const ChangeTip& tip) const {
  if (tip.kind == ChangeTip::Use) return !getToOpen().empty();
  if (tip.kind != ChangeTip::Wear) return true;  // news always makes sense
  if (!tip.item.item_id) return true;            // the offer isn't about an item of the bag
  const auto item = the<BagController>().getItemDataByItemId(tip.item.item_id);
  return item && item->package_type == PACKAGE_TYPE_NORMAL && wearableNow(*item).isBetter;
}
void changeTipController::showTipView(ChangeTip tip) {
  if (tip.kind == ChangeTip::Raised)
    open(Open::RaisedTipView{std::move(tip)});
  else
    open(Open::ChangeTipView{std::move(tip)});
}
void changeTipController::accept(const ChangeTip& tip) {
  if (tip.kind == ChangeTip::Use) return openAll();
  forgetOffer(sortOf(tip.item));
  if (tip.callFunc) return tip.callFunc();
  if (tip.kind == ChangeTip::Wear)
    for (auto& [piece, where] : getOutfit(tip.item)) the<BagController>().equipPutOn(piece, where);
}
void changeTipController::showOfferToOpen() {
  if (!getToOpen().empty()) showTipView({ChangeTip::Use});
}
/// Uses all that was offered. Of the items that open a window of their own, such as a wheel, only the first is used now; the others are
/// offered again.
void changeTipController::openAll() {
  const auto usable = std::ranges::stable_partition(toOpen, std::not_fn(isUsableHere));
  const List types(usable.begin(), usable.end());
  toOpen.erase(usable.begin(), usable.end());
  bool isWindowOpen = false;
  for (const i64 type : types) {
    const bool opensWindow = !isUsedUpByOnePress(type);
    if (opensWindow && isWindowOpen) {
      toOpen.push_back(type);
      continue;
    }
    if (opensWindow) isWindowOpen = true;
    forgetOffer(type);
    const i64 kept = savedUp(type);
    the<BagController>().useAll(type, kept);
  }
  showOfferToOpen();
  gatherFinds();
}
/// For a while, further finds aren't offered one by one. They gather in toOpen, and are offered together at the end.
void changeTipController::gatherFinds() {
  hasGathered = false;
  gathering = after(untilAskedAgain, [this] {
    if (hasGathered) showOfferToOpen();
  });
}
/// Declined pieces to wear need nothing here: once a piece has been offered, no other of its sort is offered for some minutes.
void changeTipController::decline(const ChangeTip& tip) {
  if (tip.kind != ChangeTip::Use) return;
  std::erase_if(toOpen, isUsableHere);
  gatherFinds();
}
