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
  return row && getNewItemType(item_type) == NEW_ITEM_TYPE_ITEM && !row->use_bottom && row->use_jump.empty() &&
         std::ranges::none_of(KeptForLater::inOrder(), isKept) && the<BagController>().checkUseLevel(item_type);
}
}  // namespace
/// How many items of a type players save up. All better beads together take this many jades. Jades beyond that number are worth seven
/// levels of experience after a week.
static i64 savedUp(i64 item_type) {
  constexpr i64 jade = 60018001;
  if (item_type != jade) return 0;
  i64 needed = 0;
  for (auto& bead : table<ItemFormulaData>().all())
    for (size_t i = 0; i < bead.req_id.size(); ++i)
      if (bead.req_id[i] == jade) needed += bead.req_num[i];
  return needed;
}
/// Whether the bag holds enough of an item to offer it for use. Of items that players save up, it must hold twice as many as they save: a
/// heap is offered, not each single item above that number.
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
/// Whether a piece that the player has changed for a better one is better than the hero's. If the hero wears none in that place, the player
/// has just taken it off the hero.
static bool isHandedDown(const Item& changed) {
  const auto& bag = the<BagController>();
  const auto item = bag.getItemDataByItemId(changed.item_id);
  const auto use = item && item->package_type == PACKAGE_TYPE_NORMAL ? wearableNow(*item) : BagController::Use();
  return use.isBetter && isHeroPackage(*use.package) && bag.getHasWearEquipByPos(use.position, *use.package);
}
void changeTipController::onItems(const Event::UpdateItemEnd& e) {
  if (e.package_type != PACKAGE_TYPE_NORMAL) return;
  for (auto& item : e.items) {
    if (judge_is_equip(item)) {
      if (item.type == ITEM_INFO_ADD || isHandedDown(item)) dealOneTypeEquipData(item);
    } else {
      const i64 held = the<BagController>().getItemCount(item.item_type);
      if (held > std::exchange(openable[item.item_type], held) && canBeOpened(item.item_type)) offerToOpen(item);
    }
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
  constexpr i64 turn = 10000;
  const auto waited = [&](const Item& item) {
    const auto row = getItemData(item.item_type);
    return row && before < row->level_require && row->level_require <= now;
  };
  if (now / turn != before / turn)
    offerPieces();
  else
    for (auto& piece : piecesByWorth(waited)) dealOneTypeEquipData(piece);
  for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType())
    if (!hero && !judge_is_equip(item) && canBeOpened(item.item_type) && waited(item)) offerToOpen(item);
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
/// Whether the piece is better than the worn one in that place. A worn dragon-slayer piece doesn't count: it should carry the other one.
static bool isBetterAt(const Item& item, const BagController::Use& where) {
  const auto& bag = the<BagController>();
  const auto worn = where.isBetter ? bag.getHasWearEquipByPos(where.position, *where.package) : nullptr;
  return where.isBetter && !(worn && bag.judgeIsCanCCEquip(item, *worn));
}
i64 changeTipController::getGain(const ChangeTip& tip) const {
  i64 gain = 0;
  for (auto& [piece, where] : getOutfit(tip.item)) gain += powerGainAt(piece, where);
  return gain;
}
/// All pieces of a sort are one offer: five artifacts aren't five questions, nor are twenty rings of one type.
static i64 sortOf(const Item& piece) { return getNewItemType(piece.item_type); }
bool changeTipController::takeTurn(const ChangeTip& tip) {
  return tip.kind != ChangeTip::Wear || takeTurn(sortOf(tip.item), tip.item.item_id, getGain(tip));
}
/// Only ordinary pieces are put on by themselves: special ones may open a window of their own.
bool changeTipController::isWornByItself(const ChangeTip& tip) { return tip.kind == ChangeTip::Wear && isOrdinary(tip.item); }
/// Puts ordinary pieces on: players who let the game hunt by itself would otherwise fight in rags for hours.
void changeTipController::unanswered(const ChangeTip& tip) {
  if (isWornByItself(tip))
    accept(tip);
  else if (tip.kind == ChangeTip::Wear)
    unanswered(sortOf(tip.item));
}
/// Offers a piece of that sort again: a player who has declined it may have changed their mind.
void changeTipController::remind(i64 sort) {
  answered(sort);
  for (auto& piece : piecesByWorth([=](const Item& item) { return sortOf(item) == sort; }))
    if (isBetterAt(piece, wearableNow(piece))) return showTipView({ChangeTip::Wear, piece});
}
/// An offer shows one piece for all that would be better. If the player has put on or sold that piece, the others are offered anew.
void changeTipController::lapse(const ChangeTip& tip) {
  if (tip.kind != ChangeTip::Wear) return;
  const auto last = offered.find(sortOf(tip.item));
  if (last != offered.end() && last->second.item_id == tip.item.item_id && !last->second.isUnanswered) remind(last->first);
}
/// Whether an offer may be shown now. After each offer, others of its sort rest for a while, unless they are worth far more. An offer that
/// something larger has interrupted comes back at once.
bool changeTipController::takeTurn(i64 sort, i64 item_id, i64 worth) {
  if (!item_id) return true;  // the offer isn't about an item of the bag
  constexpr double rest = 10 * Time::minute;
  constexpr i64 muchMore = 2;
  const double now = gameTime();
  if (const auto last = offered.find(sort); last != offered.end()) {
    const auto& [known, was, restsUntil, isUnanswered] = last->second;
    constexpr i64 leastType = 1000000;     // the least type of a piece or item; sorts and money have smaller numbers
    const bool isWorn = sort < leastType;  // the worth of a piece depends on what is put on with it
    const bool comesBack = !isUnanswered && known == item_id && (isWorn || was == worth);
    if (!comesBack && now < restsUntil && worth < muchMore * was) return false;
  }
  offered[sort] = {item_id, worth, now + rest};
  return true;
}
std::vector<changeTipController::Fitting> changeTipController::fit(const std::vector<Item>& pieces) {
  std::vector<Fitting> outfit;
  std::set<std::pair<PackageType, i64>> places;
  for (auto& item : pieces)
    for (const auto& where : placesNow(item))
      if (isBetterAt(item, where) && places.emplace(*where.package, where.position).second) {
        outfit.push_back({item, where});
        break;
      }
  return outfit;
}
std::vector<changeTipController::Fitting> changeTipController::getOutfit(const Item& offered) const {
  return fit(piecesByWorth([sort = sortOf(offered)](const Item& item) { return sortOf(item) == sort; }));
}
std::vector<Item> changeTipController::getOffered(const ChangeTip& tip) const {
  if (tip.kind == ChangeTip::Use) return getToOpen();
  if (tip.kind != ChangeTip::Wear) return {tip.item};
  std::vector<Item> items;
  for (auto& piece : getOutfit(tip.item)) items.push_back(piece.item);
  std::ranges::stable_sort(items, std::greater(), powerGainOf);
  return items;
}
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
  answered(sortOf(tip.item));
  if (tip.callFunc) return tip.callFunc();
  if (tip.kind == ChangeTip::Wear)
    for (auto& [piece, where] : getOutfit(tip.item)) the<BagController>().equipPutOn(piece, where);
}
/// Uses all that was offered. Of the items that open a window of their own, such as a wheel, only the first is used now; the others are
/// offered again.
void changeTipController::openAll() {
  bool hasWindow = false;
  for (i64 type : std::exchange(toOpen, {})) {
    if (!isUsedUpAtOnce(type) && std::exchange(hasWindow, true)) {
      toOpen.push_back(type);
      continue;
    }
    answered(type);
    if (isUsedUpAtOnce(type)) justUsed.insert(type);
    the<BagController>().useAll(type, savedUp(type));
  }
  const auto offerTheRest = [this] {
    if (!toOpen.empty()) showTipView({ChangeTip::Use});
  };
  offerTheRest();
  gathering = after(untilAskedAgain, [this, offerTheRest] {
    justUsed.clear();
    offerTheRest();
  });
}
void changeTipController::decline(const ChangeTip& tip) {
  if (tip.kind == ChangeTip::Use) toOpen.clear();
}
