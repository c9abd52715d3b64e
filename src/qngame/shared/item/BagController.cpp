/*
 * Keeps the client's copy of what the player's packages hold, as the server's messages describe
 * it. Items lie by cell within their package, counts sum them by type, and places leads from an
 * item_id back to its package and cell; place() and remove() change these three together, which
 * the lookups rely on. The bag messages first bring the store up to date and then dispatch events,
 * so listeners already read the new state. Acting on an item checks what the client can judge,
 * then sends a request and leaves the store as it is.
 */
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/gift.h"

#include "base/log.h"
#include "core/data/language.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<BagController> controller{7};

BagController::BagController() {
  receive<&BagController::bag_synchro, &BagController::bag_update, &BagController::bag_move, &BagController::bag_capacity,
          &BagController::recycle_result>();
}
BagController::~BagController() = default;
// Both go together: a place left behind would send remove() to a cell that no longer exists. The
// capacities go too, so getClientCapacity() gives its usual number again.
void BagController::userInfoReset() {
  packages.clear();
  places.clear();
}

// ---- messages of the server ----

template <class M> static std::vector<Item> itemsOf(const M& m) {
  // The message holds columns: entry i of each one describes item i.
  std::vector<Item> items;
  for (size_t i = 0; i < m.item_ids.size(); ++i)
    items.push_back({.item_id = m.item_ids[i],
                     .item_type = valueAt(m.item_types, i),
                     .item_num = valueAt(m.nums, i),
                     .grid = valueAt(m.grids, i),
                     .package_type = PackageType(m.package_type)});
  // The extra fields are a second set of columns, with a row for each field instead of each item.
  // An item with three fields has its id three times in field_items, one without fields doesn't
  // occur there, and a field whose item isn't in the message is dropped.
  for (size_t i = 0; i < m.field_items.size(); ++i)
    if (auto item = std::ranges::find(items, m.field_items[i], &Item::item_id); item != items.end())
      item->exdata.set(ItemField(valueAt(m.field_keys, i)), valueAt(m.field_values, i));
  return items;
}

void BagController::bag_synchro(const s2c::bag_synchro& m) {
  const auto package = PackageType(m.package_type);
  auto& store = packages[package];
  // Must come before the items are cleared, since they tell which ids to forget. The capacity
  // stays, as it has a message of its own.
  for (auto& [cell, item] : store.items) places.erase(item.item_id);
  store.items.clear();
  store.counts.clear();
  for (auto& item : itemsOf(m)) place(std::move(item));
  dispatch(Event::BagMoudel_SynchroEnd{package});
  dispatch(Event::UpdateItemEnd{package});  // after a lost connection, open pages show what has changed meanwhile
}
void BagController::bag_update(const s2c::bag_update& m) {
  std::vector<Event::ItemChange> changes;
  for (auto& item : itemsOf(m)) {
    const bool wasThere = places.contains(item.item_id);
    const bool isThere = item.item_num > 0;
    // The old stack leaves with its old number before the new one enters. If 5 become 3, the count
    // loses 5 and gains 3. An item that has 0 left and wasn't known causes no change.
    remove(item.item_id);
    if (isThere) {
      place(item);
      changes.push_back({item, wasThere ? ITEM_INFO_UPDATE : ITEM_INFO_ADD});
    } else if (wasThere) {
      changes.push_back({item, ITEM_INFO_DELETE});
    }
  }
  announce(PackageType(m.package_type), std::move(changes));
}
/// Moves items to other packages or cells. Two items may exchange their places, so all leave before the first one arrives. The package
/// that an item leaves announces a change, and so does the one where it arrives.
void BagController::bag_move(const s2c::bag_move& m) {
  std::map<PackageType, std::vector<Event::ItemChange>> changes;
  std::vector<Item> underway;
  for (size_t i = 0; i < std::min({m.item_ids.size(), m.packages.size(), m.grids.size()}); ++i) {
    const auto known = getItemDataByItemId(m.item_ids[i]);
    if (!known) continue;
    // A copy, because remove() erases the stored item while this one still has to travel. A move
    // within one package lists the item twice there, once for leaving and once for arriving.
    Item item = *known;
    changes[item.package_type].push_back({item, ITEM_INFO_UPDATE});
    remove(item.item_id);
    item.package_type = PackageType(m.packages[i]);
    item.grid = m.grids[i];
    underway.push_back(item);
  }
  for (auto& item : underway) {
    place(item);
    const bool isPutOn = judge_is_ondress_equip(item);  // listeners recognise such a piece by ITEM_INFO_ADD
    changes[item.package_type].push_back({item, isPutOn ? ITEM_INFO_ADD : ITEM_INFO_UPDATE});
  }
  for (auto& [package, items] : changes) announce(package, std::move(items));
}
void BagController::place(Item item) {
  if (!getItemData(item.item_type)) log_error(text("ItemTypeData has no item %s", item.item_type));
  auto& store = packages[item.package_type];
  // A cell holds one item, so whatever lies there goes first, along with its count and place.
  // Otherwise its id would lead to the newcomer.
  if (const auto there = store.items.find(item.grid); there != store.items.end()) remove(there->second.item_id);
  remove(item.item_id);
  store.counts[item.item_type] += item.item_num;
  places[item.item_id] = {item.package_type, item.grid};
  // Comes last, since the lines above still read the item that is moved away here.
  store.items[item.grid] = std::move(item);
}
void BagController::remove(i64 item_id) {
  const auto at = places.find(item_id);
  if (at == places.end()) return;
  const auto [package, cell] = at->second;
  auto& store = packages[package];
  // Used without a check for end(): each entry in places must point to an occupied cell.
  const auto item = store.items.find(cell);
  store.counts[item->second.item_type] -= item->second.item_num;
  store.items.erase(item);
  places.erase(at);
}
// Expects the store to be up to date already. Without changes, the two closing events are still
// sent.
void BagController::announce(PackageType package, std::vector<Event::ItemChange> changes) {
  for (auto& c : changes) {
    dispatch(Event::UpdateItem{package});  // once for each item, although it only names the package
    dispatch(Event::UpdateItemEventType{getNewItemType(c.item_type), c});
  }
  dispatch(Event::ItemCountChange{package});
  dispatch(Event::UpdateItemEnd{package, std::move(changes)});
}
void BagController::bag_capacity(const s2c::bag_capacity& m) {
  constexpr i64 most = 10000;  // a limit, since windows show each cell
  // A capacity of 0 counts as not yet known: getClientCapacity() then answers with its usual
  // number.
  packages[PackageType(m.package_type)].capacity = within(m.cells, 0, most);
  dispatch(Event::UpdateItemEnd{PackageType(m.package_type)});
}
void BagController::recycle_result(const s2c::recycle_result& m) { dispatch(Event::RecycleEquipResult{m.flag}); }

// ---- what is there ----

const Package& BagController::getItemDatasByPackageType(PackageType package) const {
  // Static, because a reference to it is returned. Asking about an unknown package thus doesn't
  // create one.
  static const Package none;
  const auto store = packages.find(package);
  return store == packages.end() ? none : store->second.items;
}
/// The item in that cell of any package, not only of those for worn pieces.
Found<Item> BagController::getHasWearEquipByPos(i64 position, PackageType package) const {
  const auto& items = getItemDatasByPackageType(package);
  const auto item = items.find(position);
  return item == items.end() ? nullptr : &item->second;
}
Found<Item> BagController::getItemDataByItemId(i64 item_id) const {
  const auto at = places.find(item_id);
  if (at == places.end()) return nullptr;
  const auto [package, cell] = at->second;
  return getHasWearEquipByPos(cell, package);
}
std::vector<Item> BagController::getItemDataByTypeId(i64 item_type) const {
  std::vector<Item> found;
  // The running count spares a walk through the bag if there is nothing to find. The result holds
  // copies, which stay valid when the store changes.
  if (getItemCount(item_type))
    for (auto& [cell, item] : getItemDatasByPackageType())
      if (item.item_type == item_type) found.push_back(item);
  return found;
}
/// The item_ids of the stacks in the bag that have this item type.
List BagController::getItemsById(i64 item_type) const {
  List ids;
  for (auto& item : getItemDataByTypeId(item_type)) ids.push_back(item.item_id);
  return ids;
}
i64 BagController::getItemCount(i64 item_type, PackageType package) const {
  const auto store = packages.find(package);
  if (store == packages.end()) return 0;
  const auto count = store->second.counts.find(item_type);
  return count == store->second.counts.end() ? 0 : count->second;
}
bool BagController::hasRoomFor(i64 item_type) const {
  if (liesOutsideBag(item_type) || !pakageIsFull()) return true;
  const bool joinsStack = !isSingle(item_type) && getItemCount(item_type);
  const bool isRare = !isCommon(item_type);  // a rare item pushes the weakest common one out
  return joinsStack || (isRare && leastOf(getItemDatasByPackageType()));
}
i64 BagController::getClientCapacity(PackageType package) const {
  constexpr i64 usual = 200;  // counts until the server has sent the capacity
  const auto store = packages.find(package);
  return store == packages.end() || !store->second.capacity ? usual : store->second.capacity;
}
i64 BagController::getFreeCells(PackageType package) const {
  // The size is unsigned and is converted before subtracting. With 205 items in 200 cells the
  // answer is 0, not -5 or a huge number.
  return std::max<i64>(0, getClientCapacity(package) - i64(getItemDatasByPackageType(package).size()));
}
i64 BagController::getSuitLvByType(ItemSort sort, bool hero) const {
  const auto package = packageOf(sort, hero);
  return package ? suitLevelOf(getItemDatasByPackageType(*package), sort) : 0;
}

// ---- paying ----

/// Returns the item_ids of stacks in the bag that together hold the required number of each item type, or as many as there are.
List BagController::getItemsByIdCount(const std::map<i64, i64>& counts) const {
  std::map<i64, i64> left = counts;
  List ids;
  for (auto& [cell, item] : getItemDatasByPackageType()) {
    const auto need = left.find(item.item_type);
    if (need == left.end() || need->second <= 0) continue;
    // May fall below 0, which ends the search for this type. If 10 are needed and the stacks hold
    // 6, 6 and 6, the need goes to 4, then to -2, and the third stack is skipped.
    need->second -= item.item_num;
    ids.push_back(item.item_id);
  }
  return ids;
}
List BagController::getItemsByIdCountReq(std::span<const i64> req_id, std::span<const i64> req_num) const {
  std::map<i64, i64> counts;
  // Adds up, since a type may be listed twice: 3 and 4 of the same one make 7. An id without a
  // number, or the reverse, is ignored.
  for (size_t i = 0; i < std::min(req_id.size(), req_num.size()); ++i) counts[req_id[i]] += req_num[i];
  return getItemsByIdCount(counts);
}

// ---- acting ----

bool BagController::useItem(const Item& item, i64 count) {
  // Returns true only if the request to use the item was sent; a refusal, a jump to another page
  // or an opened window gives false.
  constexpr i64 usedElsewhere = 172;
  // The first check that fails gives the reason, so a level that is too low is named before the
  // other one.
  for (const Can& can : {checkUseLevel(item.item_type), checkCanUseInKuaFu(item.item_type)})
    if (!can) {
      refuse(can);
      return false;
    }
  const auto row = getItemData(item.item_type);
  if (row && !row->use_jump.empty() && !ask(Ask::isAfterItsFestival{item.item_type, row->use_jump})) {
    TransportUtil::split_event_by_str(row->use_jump);
    return false;
  }
  if (row && row->use_bottom) {
    refuse(Can(lang(usedElsewhere)));
    return false;
  }
  // The card is asked about only if no gift window took the item. Once a window has opened,
  // nothing is sent from here.
  const bool opensWindow = ask(Ask::chooseFromGift{item.item_id, item.item_type}) || ask(Ask::useCard{item.item_type});
  if (!opensWindow) send<c2s::use_item>(item.item_id, count, 0);
  return !opensWindow;
}
void BagController::useAll(i64 item_type, i64 kept) {
  for (auto& stack : getItemDataByTypeId(item_type)) {
    // The first stacks are spared until `kept` is used up. With 5 to keep and stacks of 3 and 4,
    // the first stays whole, 2 remain to be kept, and 2 of the second are used.
    const i64 keptOfStack = std::min(kept, stack.item_num);
    kept -= keptOfStack;
    if (keptOfStack < stack.item_num) useItem(stack, stack.item_num - keptOfStack);
  }
}
void BagController::equipPutOn(const Item& item) { equipPutOn(item, wearableNow(item)); }
/// If it is the hero who can't wear the piece yet, the reason names the hero. Otherwise a player who is far above the required level
/// couldn't understand it.
Can whyNobodyWears(const Item& item) {
  // Comes first, because without a package for the piece there is no wearer whose level or job
  // could be the reason.
  if (!the<BagController>().getEquipUsedData(item).package) return "该装备不适合您穿戴";
  Can can = mayWear(myself(), isHerosPiece(item), item);
  if (!can && isHerosPiece(item)) can.why = "英雄" + can.why;
  return can;
}
void BagController::equipPutOn(const Item& item, const Use& use) {
  if (!use.package) return refuse(whyNobodyWears(item));
  send<c2s::put_on_equip>(item.item_id, i64(*use.package), use.position);
}
void BagController::equipPutOff(const Item& worn) {
  // The piece needs a cell in the bag, so a full bag is refused before anything is sent.
  if (pakageIsFull()) return refuse(Can("你背包已满，请整理"));
  send<c2s::take_off_equip>(worn.item_id);
}
void BagController::sell(const Item& item, i64 count) { send<c2s::sell_item>(item.item_id, count); }
void BagController::sortBag(PackageType package) { send<c2s::sort_package>(i64(package)); }
void BagController::OpenSmallBag(SmallBag choice) { open(Open::SmallBagView{std::move(choice)}); }
void BagController::quickBuy(i64 item_type, i64 count) { send<c2s::quick_buy>(item_type, count); }
