#include "base/chance.h"
#include "core/data/time.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/population.h"
#include "localserver/world.h"
#include "qngame/dungeons/Treasure/server.h"
#include "qngame/shared/world/leaving.h"

namespace {
/// The next box of the vault.
struct Offer {
  std::optional<i64> price{};
  double since = 0;  // the time from which the player could have opened the box
};
/// The vault to which a map has led. The first box is free, and each further one costs more than the one before.
class Vault {
 public:
  explicit Vault(Session& s) : s(s), dig(s.character.part<Digging>()), row(treasureMapOf(s, dig.vault)) {}
  bool isOn(i64 map) const { return row && !dig.taken.empty() && map == row->map_id; }
  /// Whether a map leads the player to the vault, but they haven't entered it yet.
  bool isOnTheWayThere() const { return row && dig.taken.empty(); }
  void enter() {
    dig.taken.assign(row->vault_types.size(), false);
    s.character.temporary<Offer>() = {};
    World(s).enterMap(row->map_id);
    tellBoxes();
  }
  void tellBoxes() const {
    s2c::treasure_map_show boxes{{}, {}, List(dig.taken.begin(), dig.taken.end())};
    for (auto& prize : awardsFor(s, row->vault_types, row->vault_nums)) {
      boxes.itemtypes.push_back(prize.item_type);
      boxes.nums.push_back(prize.item_num);
    }
    s.send(boxes);
  }
  /// The price of the next box; nothing if all boxes are open, or if the vault is on another map.
  std::optional<i64> priceOn(i64 map) const {
    const auto opened = size_t(std::ranges::count(dig.taken, true));
    if (!isOn(map) || opened >= std::min(dig.taken.size(), row->prices.size())) return {};
    return row->prices[opened];
  }
  void openBox() {
    const auto price = priceOn(World(s).getMap());
    if (!price) return s.refuse("没有可开启的宝箱");
    if (!Belongings(s).spend(Diamond, *price)) return s.refuse(Diamond);
    const i64 box = takeAny();
    // The free box also lies on the vault's ground. It is always the first to be opened, and must be gone now.
    Population(s).removeThingsNoLongerOffered();
    s.send(s2c::treasure_map_open_box{box});
  }
  /// Players who have left the vault without opening its free box still get the prize: the best maps give nothing else.
  void openFreeBoxFromAfar() {
    if (row && priceOn(row->map_id) == 0) takeAny();
  }

 private:
  i64 takeAny() {  // opens any closed box
    auto box = size_t(below(i64(dig.taken.size())));
    while (dig.taken[box]) box = (box + 1) % dig.taken.size();
    dig.taken[box] = true;
    countForEver(s, BoxesOpened);
    giveAwards(s, row->vault_types.subspan(box, 1), row->vault_nums.subspan(box, 1));
    return i64(box) + 1;
  }
  Session& s;
  Digging& dig;
  Found<TreasureMapData> row;
};

/// Returning players continue in their vault, even if they were still on the way to it. If all its boxes are open, they are led out.
const OnEnter back{OnEnter::OnMap, [](Session& s) {
                     Vault vault(s);
                     if (vault.isOnTheWayThere()) return vault.enter();
                     const i64 here = World(s).getMap();
                     if (!vault.isOn(here)) return;
                     const bool hasClosedBoxes = vault.priceOn(here).has_value();
                     if (hasClosedBoxes)
                       vault.tellBoxes();
                     else
                       World(s).leave();
                   }};
const Answer<c2s::enter_treasure_map> enter{[](Session& s, const c2s::enter_treasure_map& m) {
  Vault vault(s);
  if (!vault.isOnTheWayThere() || s.character.part<Digging>().vault != m.item_type) return s.refuse("没有通往宝库的路");
  vault.enter();
}};
/// Ends the stay in the vault when the player can't pay for the next box, or hasn't opened it for ten minutes. The free box is opened for
/// them before that.
const OnTick offerEnds{OnTick::Features, [](Session& s) {
                         constexpr double patience = 10 * Time::minute;
                         const i64 map = World(s).getMap();
                         Vault vault(s);
                         const bool isInVault = TreasureConst::firstBoxOn(map);
                         if (!isInVault) return vault.openFreeBoxFromAfar();
                         const auto price = vault.priceOn(map);  // nothing if all boxes are open
                         const double now = s.server.calendar.now();
                         auto& offer = s.character.temporary<Offer>();
                         if (!offer.since || offer.price != price) offer = {price, now};
                         const bool hasWaitedTooLong = now - offer.since > patience;
                         const bool isFree = price == 0;
                         if (hasWaitedTooLong && isFree) {
                           vault.openBox();
                           offer.price = vault.priceOn(map);  // the ten minutes that have passed also count for the next box
                           return;
                         }
                         const bool canPay = price && *price <= Belongings(s).money(Diamond);
                         const bool isStayOver = !canPay || hasWaitedTooLong;
                         World(s).showFight({.isOver = isStayOver});  // auto-battle leaves a map whose fight is over
                       }};
const Answer<c2s::open_treasure_box> open{[](Session& s, const c2s::open_treasure_box&) { Vault(s).openBox(); }};
const Answer<c2s::use_diamond_open_treasure_box> autoBuy{[](Session&, const c2s::use_diamond_open_treasure_box&) {}};

/// The free box also lies on the vault's ground, where auto-battle may open it.
const Gathering freeBox{[](Session& s, i64 map) {
                          std::vector<Gathering::Thing> things;
                          const auto* box = TreasureConst::firstBoxOn(map);
                          if (Vault(s).priceOn(map) == 0) things.push_back({box->config, "宝箱", box->at});
                          return things;
                        },
                        [](Session& s, i64 thing) {
                          const bool isBox = std::ranges::count(TreasureConst::ARROW_BOX, thing, &TreasureConst::FirstBox::config);
                          if (!isBox) return;
                          const bool isStillClosed = Vault(s).priceOn(World(s).getMap()) == 0;  // all boxes after the free one have a price
                          if (isStillClosed) Vault(s).openBox();
                        }};
const OwnMap vaults[] = {OwnMap(TreasureConst::ARROW_BOX[0].map), OwnMap(TreasureConst::ARROW_BOX[1].map)};
}  // namespace
