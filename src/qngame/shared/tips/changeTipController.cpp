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

static const Controller<changeTipController> controller{108};

bool ChangeTip::offersTheSameAs(const ChangeTip& other) const {
  if (kind != other.kind || skill_id != other.skill_id) return false;
  return kind == Use || item.item_id == other.item.item_id;
}

namespace {
using Family = std::pair<i64, i64>;
bool isOf(std::span<const Family> families, i64 item_type) {
  return std::ranges::any_of(families, [&](auto& f) { return item_type >= f.first && item_type <= f.second; });
}
const KeptForLater potions{60015201, 60015202}, wine{60021046, 60021047}, wayHome{60021043}, healing{60021049};
const KeptForLater strengthForRuins{60390021};
const KeptForLater experience{60011101};           // works for an hour, which goes on while the player is away
const KeptForLater heroPills{60014301, 60014304};  // only work at few levels, at which an icon offers them

/// Whether the item does something by itself, as boxes, bags and pills do, and isn't kept for later.
bool worksByItself(i64 item_type) {
  const auto isKept = [&](auto* kept) { return item_type >= kept->first && item_type <= kept->last; };
  const auto row = getItemData(item_type);
  if (!row || getNewItemType(item_type) != NEW_ITEM_TYPE_ITEM) return false;
  const bool isMaterial = row->use_bottom, leadsToPage = !row->use_jump.empty();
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
      if (bead.req_id[i] == jade) needed += bead.req_num[i];
  return needed;
}
/// Whether to offer such items for use. Items that players save up are offered only when the bag holds twice as many as are saved.
/// Otherwise there would be an offer for each single item that comes.
bool changeTipController::canBeOpened(i64 item_type) {
  return worksByItself(item_type) && the<BagController>().getItemCount(item_type) >= 2 * savedUp(item_type);
}
bool changeTipController::isUsedUpAtOnce(i64 item_type) {
  constexpr Family oneByOne[] = {
      {60016504, 60016505}, {60021041, 60021041}, {60021050, 60021051},  // these open a wheel
      {60320004, 60320004}, {60320009, 60320009}, {60340005, 60340005},  // these open a wheel, too
      {60037001, 60037003}, {60039101, 60039101},                        // a map leads somewhere, a gift lets the player choose
      {60290001, 60290002}, {60490016, 60490017}, {60360301, 60360399},  // names and titles
      {60061201, 60061203}, {60090021, 60090027}, {60274001, 60274003},  // these teach something once
  };
  return worksByItself(item_type) && !isOf(oneByOne, item_type);
}
/// Whether to offer the hero a piece that the player has just changed for a better one: it must be better than the hero's. If the hero
/// wears none in that place, the player has just taken this piece off the hero, and shouldn't be asked.
static bool isHandedDown(const Item& changed) {
  const auto& bag = the<BagController>();
  const auto item = bag.getItemDataByItemId(changed.item_id);
  if (!item || item->package_type != PACKAGE_TYPE_NORMAL) return false;
  const auto use = wearableNow(*item);
  return use.isBetter && isHeroPackage(*use.package) && bag.getHasWearEquipByPos(use.position, *use.package);
}
void changeTipController::onItems(const Event::UpdateItemEnd& e) {
  if (e.package_type != PACKAGE_TYPE_NORMAL) return;
  for (auto& item : e.items) {
    if (judge_is_equip(item)) {
      if (item.type == ITEM_INFO_ADD || isHandedDown(item)) dealOneTypeEquipData(item);
      continue;
    }
    const i64 held = the<BagController>().getItemCount(item.item_type);
    const i64 before = std::exchange(openable[item.item_type], held);  // `openable` keeps how many were held
    if (held > before && canBeOpened(item.item_type)) offerToOpen(item);
  }
}
/// Counts what the bag holds at the login. Things that a new day brings come later, but before the player has entered, and are offered like
/// all other gains.
void changeTipController::onBag() {
  openable.clear();
  for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType()) openable[item.item_type] += item.item_num;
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
  const i64 now = characterOf(hero).getAllLevel(), before = std::exchange(reached[hero], now);
  if (now == before || !the<GameData>().isInScene) return;
  const auto hasWaited = [&](const Item& item) {
    const auto row = getItemData(item.item_type);
    return row && before < row->level_require && row->level_require <= now;
  };
  constexpr i64 turn = 10000;
  const bool isNewTurn = now / turn != before / turn;
  if (isNewTurn)
    offerPieces();
  else
    for (auto& piece : piecesByWorth(hasWaited)) dealOneTypeEquipData(piece);
  if (hero) return;  // items to be used ask for the player's level
  for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType())
    if (!judge_is_equip(item) && canBeOpened(item.item_type) && hasWaited(item)) offerToOpen(item);
}
constexpr double untilAskedAgain = 2 * Time::minute;
/// All that comes while the player reads or fights waits as one offer. More of an item that was just used is offered only after a while.
void changeTipController::offerToOpen(const Item& item) {
  const i64 type = item.item_type;
  if (!takeTurn(type, item.item_id, the<BagController>().getItemCount(type))) return;
  if (!std::ranges::count(toOpen, type)) toOpen.push_back(type);
  if (!justUsed.contains(type)) showTipView({ChangeTip::Use});
}
std::vector<Item> changeTipController::getToOpen() const {
  std::vector<Item> left;
  for (i64 type : toOpen)
    if (const i64 num = the<BagController>().getItemCount(type) - savedUp(type); num > 0)
      left.push_back({.item_type = type, .item_num = num});
  return left;
}
/// Offers the strongest pieces first. When the turn of a weaker one comes, it is no longer a gain, and is left out.
void changeTipController::offerPieces() {
  offered.clear();
  for (auto& item : piecesByWorth([](auto&) { return true; })) dealOneTypeEquipData(item);
}
static bool isOrdinary(const Item& item) { return getNewItemType(item.item_type) == ITEM_SORT_NORMAL_EQUIPMENT; }
/// Whether the piece should replace the worn one in that place. It shouldn't if that is a dragon-slayer piece that would gain by carrying
/// it.
static bool isBetterAt(const Item& item, const BagController::Use& where) {
  if (!where.isBetter) return false;
  const auto& bag = the<BagController>();
  const auto worn = bag.getHasWearEquipByPos(where.position, *where.package);
  return !worn || !bag.judgeIsCanCCEquip(item, *worn);
}
i64 changeTipController::getGain(const ChangeTip& tip) const {
  i64 gain = 0;
  for (auto& [piece, where] : getOutfit(tip.item)) gain += powerGainAt(piece, where);
  return gain;
}
/// All pieces of a sort are one offer: five artifacts aren't five questions, nor are twenty rings of one type.
static i64 sortOf(const Item& piece) { return getNewItemType(piece.item_type); }
/// Only offers to wear a piece take a turn here: those to use items have taken theirs in offerToOpen(), and news need none.
bool changeTipController::takeTurn(const ChangeTip& tip) {
  return tip.kind != ChangeTip::Wear || takeTurn(sortOf(tip.item), tip.item.item_id, getGain(tip));
}
/// Only ordinary pieces are put on by themselves: special ones may open a window of their own.
bool changeTipController::isWornByItself(const ChangeTip& tip) { return tip.kind == ChangeTip::Wear && isOrdinary(tip.item); }
/// Puts ordinary pieces on: players who let the game hunt by itself would otherwise fight in poor equipment for hours.
void changeTipController::onUnanswered(const ChangeTip& tip) {
  if (isWornByItself(tip))
    accept(tip);
  else if (tip.kind == ChangeTip::Wear)
    onUnanswered(sortOf(tip.item));  // notes that the offer has timed out
}
/// Offers a piece of that sort again: a player who has declined it may have changed their mind.
void changeTipController::remind(i64 sort) {
  forgetOffer(sort);
  for (auto& piece : piecesByWorth([=](const Item& item) { return sortOf(item) == sort; }))
    if (isBetterAt(piece, wearableNow(piece))) return showTipView({ChangeTip::Wear, piece});
}
/// An offer shows one piece for all that would be better. If the player has put on or sold that piece, the others are offered now.
void changeTipController::offerTheRest(const ChangeTip& lapsed) {
  if (lapsed.kind != ChangeTip::Wear) return;
  const i64 sort = sortOf(lapsed.item);
  const auto last = offered.find(sort);
  const bool wasTheLast = last != offered.end() && last->second.item_id == lapsed.item.item_id;
  if (wasTheLast && !last->second.hasTimedOut) remind(sort);
}
bool changeTipController::Offered::letsPass(i64 sort, i64 nextItem, i64 nextWorth) const {
  constexpr i64 muchMore = 2;
  if (gameTime() >= restsUntil || nextWorth >= muchMore * worth) return true;
  const bool wasInterrupted = nextItem == item_id && !hasTimedOut;  // by a window, a fight or another popup
  if (!wasInterrupted) return false;
  constexpr i64 leastType = 1000000;  // the least type of a piece or item; sorts of pieces have smaller numbers
  const bool isToWear = sort < leastType;
  return isToWear || nextWorth == worth;  // a piece's worth may change, as it depends on what is put on with it
}
bool changeTipController::takeTurn(i64 sort, i64 item_id, i64 worth) {
  if (!item_id) return true;  // the offer isn't about an item of the bag
  const auto last = offered.find(sort);
  if (last != offered.end() && !last->second.letsPass(sort, item_id, worth)) return false;
  constexpr double rest = 10 * Time::minute;
  offered[sort] = {.item_id = item_id, .worth = worth, .restsUntil = gameTime() + rest};
  return true;
}
std::vector<changeTipController::Fitting> changeTipController::bestForEachPlace(const std::vector<Item>& pieces) {
  std::vector<Fitting> outfit;
  std::set<std::pair<PackageType, i64>> taken;
  for (auto& item : pieces)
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
  if (tip.kind == ChangeTip::Use) return getToOpen();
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
  if (tip.kind != ChangeTip::Wear || !tip.item.item_id) return true;
  const auto item = the<BagController>().getItemDataByItemId(tip.item.item_id);
  return item && item->package_type == PACKAGE_TYPE_NORMAL && wearableNow(*item).isBetter;
}
void changeTipController::showTipView(ChangeTip tip) { open(Open::ChangeTipView{std::move(tip)}); }
void changeTipController::accept(const ChangeTip& tip) {
  if (tip.kind == ChangeTip::Use) return openAll();
  forgetOffer(sortOf(tip.item));
  if (tip.callFunc) return tip.callFunc();
  if (tip.kind == ChangeTip::Wear)
    for (auto& [piece, where] : getOutfit(tip.item)) the<BagController>().equipPutOn(piece, where);
}
/// Uses all that was offered. Of the items that open a window of their own, such as a wheel, only the first is used now; the others are
/// offered again.
void changeTipController::openAll() {
  bool isWindowOpen = false;
  for (i64 type : std::exchange(toOpen, {})) {
    const bool opensWindow = !isUsedUpAtOnce(type);
    if (opensWindow && isWindowOpen) {
      toOpen.push_back(type);
      continue;
    }
    if (opensWindow)
      isWindowOpen = true;
    else
      justUsed.insert(type);
    forgetOffer(type);
    the<BagController>().useAll(type, savedUp(type));
  }
  const auto offerOthers = [this] {
    if (!toOpen.empty()) showTipView({ChangeTip::Use});
  };
  offerOthers();
  // While an item is in justUsed, more of it only gathers in toOpen. After this time, all that has gathered is offered together.
  gathering = after(untilAskedAgain, [this, offerOthers] {
    justUsed.clear();
    offerOthers();
  });
}
void changeTipController::decline(const ChangeTip& tip) {
  if (tip.kind == ChangeTip::Use) toOpen.clear();  // takeTurn() lets declined pieces rest
}
