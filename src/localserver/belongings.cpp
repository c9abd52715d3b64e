#include "localserver/belongings.h"

#include <set>

#include "localserver/fitted.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "qngame/shared/character/FeatureMoney.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/RuneData.h"
#include "qngame/shared/item/bagMessages.h"

static constexpr i64 bagCells = 200;
/// What is stored and sent of an item besides its type and number.
static constexpr ItemField fields[] = {ITEM_FIELD_DATA_BIND,
                                       ITEM_FIELD_DATA_EXPIRE_TIME,
                                       ITEM_FIELD_DATA_MERGED_LEVEL,
                                       ITEM_FIELD_DATA_DRAGON_EQUIP,
                                       ITEM_FIELD_DATA_EXPIRE_LUCKY,
                                       ITEM_FIELD_DATA_PILE_NUM,
                                       ITEM_FIELD_DATA_SAMSARA_EQUIP_STAR_LEVEL,
                                       ITEM_FIELD_DATA_GOD_STAR_LEVEL,
                                       ITEM_FIELD_DATA_FUWEN_LEVEL};
template <> std::string kept::write(const ItemFields& v) {
  std::map<i64, i64> set;
  for (auto field : fields)
    if (v[field]) set[field] = v[field];
  return write(set);
}
template <> void kept::read(ItemFields& to, const Value& from) {
  std::map<i64, i64> set;
  read(set, from);
  for (auto [field, value] : set) to.set(ItemField(field), value);
}

const Kept<Belongings::Owned> Belongings::kept{"Belongings", "Belongings::Owned"};
Belongings::Belongings(Session& session, Voice voice) : session(session), owned(session.character.part<Owned>()), voice(voice) {}

template <class M> static M messageOf(PackageType package, std::span<const Item> items) {
  M m{};
  m.package_type = package;
  for (auto& item : items) {
    m.item_ids.push_back(item.item_id);
    m.item_types.push_back(item.item_type);
    m.nums.push_back(item.item_num);
    m.grids.push_back(item.grid);
    for (auto field : fields)
      if (const i64 value = item.exdata[field]) {
        m.field_items.push_back(item.item_id);
        m.field_keys.push_back(field);
        m.field_values.push_back(value);
      }
  }
  return m;
}
void Belongings::tellItem(const Item& item) { sendUnlessSilent(messageOf<s2c::bag_update>(item.package_type, std::span(&item, 1))); }
void Belongings::tell(PackageType package) {
  std::vector<Item> items;
  for (auto& [cell, item] : owned.packages[package]) items.push_back(item);
  sendUnlessSilent(messageOf<s2c::bag_synchro>(package, items));
}
void Belongings::tellMoney(Money money) {
  constexpr std::pair<Money, RoleAttribute> keys[] = {{YuanBao, ROLEATTRIB_GOLD},    {GoldCoin, ROLEATTRIB_MONEY},
                                                      {Diamond, ROLEATTRIB_DIAMOND}, {Badge, ROLEATTRIB_BADGE},
                                                      {Honor, ROLEATTRIB_HONOR},     {Merit, ROLEATTRIB_MERIT}};
  for (auto& [kind, key] : keys)
    if (kind == money) sendUnlessSilent(s2c::role_attrib{OfPlayer, {key}, {owned.money[money]}});
}
void Belongings::tellAll() {
  sendUnlessSilent(s2c::bag_capacity{PACKAGE_TYPE_NORMAL, bagCells});
  for (auto& [package, items] : owned.packages) tell(package);
  for (auto& [money, amount] : owned.money) tellMoney(money);
}

i64 Belongings::count(i64 item_type) const {
  i64 n = 0;
  for (auto& [cell, item] : owned.packages[PACKAGE_TYPE_NORMAL])
    if (item.item_type == item_type) n += item.item_num;
  return n;
}
i64 Belongings::money(Money money) const {
  const auto* feature = featureMoneyOf(money);
  return feature ? moduleValue(session, feature->module, feature->key) : owned.money[money];
}
Item* Belongings::find(i64 item_id) {
  for (auto& [package, items] : owned.packages)
    for (auto& [cell, item] : items)
      if (item.item_id == item_id) return &item;
  return nullptr;
}
std::optional<i64> Belongings::freeCell() const {
  for (i64 cell = 1; cell <= bagCells; ++cell)
    if (!owned.packages[PACKAGE_TYPE_NORMAL].contains(cell)) return cell;
  return {};
}
bool Belongings::joinsOthers(i64 item_type) const { return !isSingle(item_type) && count(item_type); }
bool Belongings::hasRoomFor(i64 item_type) const { return liesOutsideBag(item_type) || joinsOthers(item_type) || freeCell(); }
bool Belongings::takesIn(i64 item_type) const {
  if (hasRoomFor(item_type)) return true;
  const bool isRare = !isCommon(item_type);
  return isRare && leastOf(owned.packages[PACKAGE_TYPE_NORMAL]);  // a rare item takes the place of the weakest common one
}

void Belongings::put(Item item) {
  if (!item.item_id) item.item_id = ++owned.lastId;
  owned.packages[item.package_type][item.grid] = item;
  tellItem(item);
}
/// Adds new items to the stack of their kind, if there is one.
bool Belongings::join(PackageType package, i64 item_type, i64 num) {
  if (isSingle(item_type)) return false;
  for (auto& [cell, item] : owned.packages[package])
    if (item.item_type == item_type) {
      item.item_num += num;
      tellItem(item);
      return true;
    }
  return false;
}
i64 Belongings::cellBehind(PackageType storage) const {
  const auto stored = owned.packages.find(storage);
  return stored == owned.packages.end() || stored->second.empty() ? 1 : stored->second.rbegin()->first + 1;
}
/// How many of these items can come at once: of pieces that take a cell each, a table could ask for more than there is memory.
static i64 limited(i64 item_type, i64 num) {
  constexpr i64 mostPieces = 1000;
  return isSingle(item_type) ? std::min(num, mostPieces) : num;
}
void Belongings::store(PackageType storage, i64 item_type, i64 num) {
  if (storage != PACKAGE_TYPE_TREASURE && join(storage, item_type, num)) return;  // each prize of a treasure hunt keeps a cell of its own
  num = limited(item_type, num);
  const i64 each = isSingle(item_type) ? 1 : num;
  for (; num > 0; num -= each) put({.item_type = item_type, .item_num = each, .grid = cellBehind(storage), .package_type = storage});
}
/// Returns a cell for a rare item, which is of use only in the bag, and may have been paid for. If the bag is full, the weakest common item
/// goes to the storage of boss prizes. Its old cell isn't emptied: the caller puts the rare item over it at once, so that others may loop
/// over the bag meanwhile.
static std::optional<i64> makeRoomForRareItem(Belongings& own) {
  if (const auto cell = own.freeCell()) return cell;
  const Item* least = leastOf(own.packages().at(PACKAGE_TYPE_NORMAL));
  if (!least) return {};
  const i64 cell = least->grid;
  Item outside = *least;
  outside.package_type = PACKAGE_TYPE_BOSS_PRIZE_STORAGE;
  outside.grid = own.cellBehind(outside.package_type);
  own.put(outside);
  return cell;
}
/// If the item is experience, gives it to whom it is meant for. False for all other items.
static bool gainIfExperience(Session& s, i64 item_type, i64 num) {
  constexpr i64 ofPacks = 60011981, ofPlayerAlone = 7, ofHeroAlone = 27, ofHeroAtEvents = 28;
  switch (item_type) {
    case TASK_PRIZE_TYPE_EXP:
    case ofPacks: gainExperience(s, num); return true;
    case ofPlayerAlone: gainExperienceAlone(s, OfPlayer, num); return true;
    case ofHeroAlone:
    case ofHeroAtEvents: gainExperienceAlone(s, OfHero, num); return true;
    default: return false;
  }
}
void Belongings::give(i64 item_type, i64 num, ItemSource source) {
  if (voice == Tells) OnGain::callEach("a gain", [&](auto& step) { step.gained(session, item_type, num); });
  for (auto* rule : UsedOnce::inOrder()) {  // what the player can no longer use becomes material
    if (item_type < rule->first || item_type > rule->last) continue;
    i64 kept = num;  // stays so if a faulty table hides how many the player can use
    protect("items that are used once", [&] { kept = within(rule->usable(session, item_type) - count(item_type), 0, num); });
    if (kept < num) give(rule->material, rule->inOne * (num - kept));
    num = kept;
    if (!num) return;
  }
  if (gainIfExperience(session, item_type, num)) return;
  if (const auto* feature = featureMoneyOf(item_type))
    return setModule(session, feature->module, feature->key, moduleValue(session, feature->module, feature->key) + num);
  if (isMoney(item_type)) {
    owned.money[Money(item_type)] += num;
    if (item_type == Honor && voice == Tells) countGoal(session, HonourGained, num);
    return tellMoney(Money(item_type));
  }
  sendUnlessSilent(s2c::synchro_item_num{.item_type = item_type, .num = num, .source = source});
  if (isRune(item_type)) return store(PACKAGE_TYPE_RUNE_STORAGE, item_type, num);
  if (getNewItemType(item_type) == ITEM_SORT_GEM) return store(PACKAGE_TYPE_GEM_STORAGE, item_type, num);
  if (!getItemData(item_type)) return report("giving an item", Error(text("ItemTypeData has no row %s", item_type)));
  if (join(PACKAGE_TYPE_NORMAL, item_type, num)) return;
  num = limited(item_type, num);
  const i64 each = isSingle(item_type) ? 1 : num;
  for (; num > 0; num -= each)
    if (const auto cell = isCommon(item_type) ? freeCell() : makeRoomForRareItem(*this))
      put({.item_type = item_type, .item_num = each, .grid = *cell});
    else
      store(PACKAGE_TYPE_BOSS_PRIZE_STORAGE, item_type, each);  // the item waits there while the bag is full
}
void Belongings::remove(Item item, i64 num) {
  auto& items = owned.packages[item.package_type];
  item.item_num -= num;
  if (item.item_num > 0) {
    items[item.grid] = item;
  } else {
    items.erase(item.grid);
    item.item_num = 0;
  }
  tellItem(item);
}
bool Belongings::take(i64 item_type, i64 num) {
  if (count(item_type) < num) return false;
  List stacks;
  for (auto& [cell, item] : owned.packages[PACKAGE_TYPE_NORMAL])
    if (item.item_type == item_type) stacks.push_back(item.item_id);
  return pay(stacks, {{item_type, num}});
}
bool Belongings::pay(const List& item_ids, const std::map<i64, i64>& counts) {
  auto owed = counts;
  std::vector<std::pair<Item, i64>> taken;
  for (i64 id : std::set(item_ids.begin(), item_ids.end())) {
    const Item* item = find(id);
    if (!item || item->package_type != PACKAGE_TYPE_NORMAL) continue;
    const auto price = owed.find(item->item_type);
    if (price == owed.end() || price->second <= 0) continue;
    const i64 num = std::min(price->second, item->item_num);
    price->second -= num;
    taken.push_back({*item, num});
  }
  if (std::ranges::any_of(owed, [](auto& price) { return price.second > 0; })) return false;
  for (auto& [item, num] : taken) remove(item, num);
  return true;
}
/// Takes money that may come back, such as a bid. Unlike after spend(), no goal counts it as spent.
bool Belongings::putAside(Money money, i64 amount) {
  if (amount < 0 || this->money(money) < amount) return false;
  if (featureMoneyOf(money)) {
    give(money, -amount);
    return true;
  }
  owned.money[money] -= amount;
  if (amount) tellMoney(money);
  return true;
}
bool Belongings::spend(Money money, i64 amount) {
  if (!putAside(money, amount)) return false;
  countSpent(money, amount);
  return true;
}
void Belongings::countSpent(Money money, i64 amount) {
  const bool isOfOneFeature = featureMoneyOf(money);  // such as rune essence, which OnSpend leaves out
  if (!amount || isOfOneFeature) return;
  OnSpend::callEach("spending money", [&](auto& step) { step.spent(session, money, amount); });
}
bool Belongings::pay(const std::map<i64, i64>& prices) {
  const auto hasEnough = [this](auto& entry) {
    const auto& [type, price] = entry;
    return (isMoney(type) ? money(Money(type)) : count(type)) >= price;
  };
  if (!std::ranges::all_of(prices, hasEnough)) return false;
  for (auto [type, price] : prices) {
    const bool isPaid = isMoney(type) ? spend(Money(type), price) : take(type, price);
    if (!isPaid) return false;
  }
  return true;
}
void Belongings::move(i64 item_id, PackageType package, i64 cell) {
  const Item* found = find(item_id);
  if (!found) return;
  const Item item = *found;
  owned.packages[item.package_type].erase(item.grid);
  std::optional<Item> other;  // lies in the cell, and changes places with the item
  if (const auto& there = owned.packages[package]; there.contains(cell)) other = there.at(cell);

  s2c::bag_move moved{};
  const auto layInto = [&](PackageType newPackage, i64 newCell, Item what) {
    what.package_type = newPackage;
    what.grid = newCell;
    owned.packages[newPackage][newCell] = what;
    moved.item_ids.push_back(what.item_id);
    moved.packages.push_back(newPackage);
    moved.grids.push_back(newCell);
  };
  layInto(package, cell, item);
  if (other) layInto(item.package_type, item.grid, *other);
  sendUnlessSilent(moved);
}
void Belongings::sort(PackageType package) {
  std::vector<Item> items;
  for (auto& [cell, item] : owned.packages[package]) items.push_back(item);
  const auto order = [](const Item& item) { return std::pair(!judge_is_equip(item), -item.item_type); };  // equipment comes first
  std::ranges::stable_sort(items, {}, order);
  auto& sorted = owned.packages[package];
  sorted.clear();
  for (auto& item : items) {
    item.grid = i64(sorted.size()) + 1;
    sorted[item.grid] = item;
  }
  tell(package);
}

/// Puts each prize into the bag. An error costs only the prize that it is about: the others come, and the caller goes on to note that they
/// were taken.
static void hand(Session& s, std::span<const Item> prizes) {
  for (auto& prize : prizes) protect("giving a prize", [&] { Belongings(s).give(prize.item_type, prize.item_num); });
}
void givePrizes(Session& s, std::span<const Item> prizes) {
  std::vector<Item> fitting(prizes.begin(), prizes.end());
  for (auto& prize : fitting) prize.item_type = fittedTo(s, prize.item_type, playerOf(s));
  hand(s, fitting);
}
/// The goods as they reach the bag.
static std::vector<Item> received(const Session& s, std::span<const Goods> goods, Wearer who) {
  std::vector<Item> items;
  for (auto& g : goods) items.push_back({.item_type = fittedTo(s, g.itemtype, who), .item_num = awardNumFor(s, g.itemtype, g.num)});
  return items;
}
void giveGoods(Session& session, std::span<const Goods> goods, bool forHero) {
  const Wearer who = forHero ? heroOf(session) : playerOf(session);
  hand(session, received(session, goods, who));
}
void giveAwards(Session& session, std::span<const Item> awards) {
  std::vector<Goods> goods;
  for (auto& award : awards) goods.push_back({award.item_type, award.item_num});
  giveGoods(session, goods);
}
void giveAwards(Session& s, std::span<const i64> types, std::span<const i64> nums, List& shownTypes, List& shownNums) {
  const auto awards = awardsFor(s, types, nums);
  for (auto& award : awards) {
    shownTypes.push_back(award.item_type);
    shownNums.push_back(award.item_num);
  }
  givePrizes(s, awards);
}
std::vector<Item> awardsFor(const Session& s, std::span<const i64> types, std::span<const i64> nums) {
  return received(s, goodsIn(types, nums), playerOf(s));
}
i64 awardNumFor(const Session& session, i64 type, i64 count) { return count * AWARD_COUNT(type, session.character.level); }
/// Tables name some pieces without a job, though each job has its own form. Returns the warrior's form of such a piece, since a piece
/// without a job could never be raised, and any other item as it is.
static i64 withJob(i64 item_type) {
  constexpr i64 perJob = 1000;
  const i64 warriors = item_type + Warrior * perJob;
  const bool lacksJob = judge_is_equip(item_type) && !getJobByItemType(item_type);
  const bool hasForms = lacksJob && getJobByItemType(warriors) && getItemData(warriors);
  return hasForms && getItemName(warriors) == getItemName(item_type) ? warriors : item_type;
}
i64 fittedTo(const Session& s, i64 item_type, Wearer who) {
  const auto sort = getNewItemType(item_type);
  if (!packageOf(sort, OfHero)) who = playerOf(s);
  if (!packageOf(sort, OfPlayer)) who = heroOf(s);
  return getMainPlayerEquip(withJob(item_type), who);
}
Wearer playerOf(const Session& s) { return {s.character.job, s.character.sex}; }
namespace {
struct OwnHero {
  i64 look = -1;  // as in lookOf(); 0: no hero; -1: not decided yet
};
const Kept<OwnHero> ownHero{"OwnHero"};
}  // namespace
static Wearer firstHero(const Session& s) { return {s.character.job == Warrior ? Mage : Warrior, Female}; }
i64 heroLookOf(Session& s) {
  constexpr i64 ready = 80;  // a character that begins at this level has a hero at once; others choose one later
  auto& look = s.character.part<OwnHero>().look;
  const bool isUndecided = look < 0;
  if (isUndecided) look = s.character.level >= ready ? lookOf(firstHero(s)) : 0;
  return look;
}
void setHeroLook(Session& s, i64 look) { s.character.part<OwnHero>().look = look; }
Wearer heroOf(const Session& s) {
  const i64 look = s.character.part<OwnHero>().look;
  return look > 0 ? personOf(look) : firstHero(s);
}
i64 pieceFor(Wearer wearer, i64 position, i64 level) {
  // Rings and the like are worn on both hands, but made for the left one. In the numbers of positions, right follows left.
  const bool isRightHand = isTwoParts(position - 1);
  const i64 madeFor = isRightHand ? position - 1 : position;
  return getTheLegendEquipIdByRules(ITEM_SORT_NORMAL_EQUIPMENT, madeFor, level, wearer);
}
/// wholeLevel: the wearer's level, and 10000 for each turn of reincarnation.
i64 bestPieceFor(Wearer wearer, i64 position, i64 wholeLevel) {
  constexpr i64 levels = 99;  // of pieces
  for (i64 level = levels; level > 0; --level) {
    const i64 piece = pieceFor(wearer, position, level);
    if (const auto row = getItemData(piece); row && row->level_require <= wholeLevel) return piece;
  }
  throw Error(text("there is no equipment for position %s that can be worn at level %s", position, wholeLevel));
}
