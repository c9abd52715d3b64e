#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Item.h"

/// For whatever counts the money that the player spends.
struct OnSpend : Registered<OnSpend> {
  explicit OnSpend(void (*spent)(Session&, Money, i64 amount)) : Registered(0), spent(spent) {}
  void (*spent)(Session&, Money, i64 amount);
};

/// What follows when the player has been given something.
struct OnGain : Registered<OnGain> {
  explicit OnGain(void (*gained)(Session&, i64 item_type, i64 num)) : Registered(0), gained(gained) {}
  void (*gained)(Session&, i64 item_type, i64 num);
};

/// Items that are of use only once, such as eggs. `wanted` says how many more the player can use; each one beyond that becomes `inOne`
/// pieces of `material`.
struct UsedOnce : Registered<UsedOnce> {
  using Wanted = i64 (*)(Session&, i64 item_type);
  UsedOnce(i64 first, i64 last, Wanted wanted, i64 material, i64 inOne)
      : Registered(0), first(first), last(last), wanted(wanted), material(material), inOne(inOne) {}
  i64 first, last;
  Wanted wanted;
  i64 material, inOne;
};

/// What the server's one character owns: items by package, and money. The features' answers take and give through it, and the client is
/// told of each change at once:
///   Belongings own(session);
///   if (own.pay(m.item_ids, {{stone, 5}}) && own.spend(YuanBao, 100)) own.give(prize);
class Belongings {
 public:
  enum Voice { Tells, Silent };
  explicit Belongings(Session& session, Voice voice = Tells);
  i64 count(i64 item_type) const;
  i64 count(Money money) const = delete;  // that is money()
  i64 money(Money money) const;

  void give(i64 item_type, i64 num = 1);                        // also money, under its number; what a full bag has no room for isn't lost
  void put(Item item);                                          // into the package and cell that it names
  void store(PackageType storage, i64 item_type, i64 num = 1);  // onto the stack of its kind, or else behind all that lies there
  [[nodiscard]] bool take(i64 item_type, i64 num);              // from the bag; false: there is not enough, and nothing happens
  [[nodiscard]] bool pay(const List& item_ids, const std::map<i64, i64>& counts);  // counts: by type; takes them from these stacks alone
  [[nodiscard]] bool spend(Money money, i64 amount);
  [[nodiscard]] bool putAside(Money money, i64 amount);      // it may come back, as a bid does: no goal counts it as spent
  void countSpent(Money money, i64 amount);                  // what was put aside is gone for good
  [[nodiscard]] bool pay(const std::map<i64, i64>& prices);  // items and money by their numbers: all of it, or nothing
  Item* find(i64 item_id);
  void remove(Item item, i64 num);                        // item: a copy, since the stack itself may end
  void move(i64 item_id, PackageType package, i64 cell);  // an item that lies in that cell changes places with it
  std::optional<i64> freeCell() const;
  i64 cellBehind(PackageType storage) const;  // the cell after the last one in use
  bool joinsOthers(i64 item_type) const;      // whether the bag has a stack of its kind that it would join
  bool hasRoomFor(i64 item_type) const;       // whether it can join a stack, has a free cell, or lies outside the bag
  bool takesIn(i64 item_type) const;          // whether the bag takes it in, even if something common has to leave for it

  void tellAll();  // every package and all money
  void tell(PackageType package);
  const std::map<PackageType, Package>& packages() const { return owned.packages; }
  void sort(PackageType package);

 private:
  struct Owned {
    std::map<PackageType, Package> packages;
    std::map<Money, i64> money;
    i64 lastId = 0;
  };
  static const Kept<Owned> kept;
  bool join(PackageType package, i64 item_type, i64 num);  // false: nothing of its kind lies there, or each piece needs its own cell
  void tellItem(const Item& item);
  void tellMoney(Money money);
  template <class M> void say(const M& m) {
    if (voice == Tells) session.send(m);
  }
  Session& session;
  Owned& owned;
  Voice voice;
};
/// What the ready character owns of a feature's things; it stands beside the feature's answers. Tests call it again to refill what they
/// have used. Without it, a page whose things must be earned first would be empty for the tests that press every button, and they would
/// pass without having tried it:
///   const ReadyWith stones{[](Session&, Belongings& own) { own.give(60020001, 999); }};
struct ReadyWith : Registered<ReadyWith> {
  using Equip = void (*)(Session&, Belongings&);
  explicit ReadyWith(Equip equip) : Registered(0), equip(equip) {}
  Equip equip;
};
template <> std::string kept::write(const ItemFields& fields);
template <> void kept::read(ItemFields& fields, const Value& from);

/// Gives prizes from a table. Tables name a warrior's equipment; the player gets the same piece for their own job.
void givePrizes(Session& session, std::span<const Item> prizes);
inline void givePrizes(Session& session, std::span<const i64> types, std::span<const i64> nums) {
  givePrizes(session, itemsOf(types, nums));
}
void giveGoods(Session& session, std::span<const Goods> goods, bool forHero = false);  // equipment fits the player, or the hero
Wearer playerOf(const Session& session);
Wearer heroOf(const Session& session);
/// A piece of ordinary equipment. What is made for the left hand fits the right one, too. The level is the piece's own, not the wearer's.
i64 pieceFor(Wearer wearer, i64 position, i64 level);
i64 bestPieceFor(Wearer wearer, i64 position, i64 wholeLevel);  // the best that they may wear; wholeLevel: a turn counts as 10000 levels
