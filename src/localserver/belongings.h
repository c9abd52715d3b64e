#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Item.h"

/// Called whenever the player spends money, apart from the money of single features (FeatureMoney.h).
struct OnSpend : Registered<OnSpend> {
  explicit OnSpend(void (*spent)(Session&, Money, i64 amount)) : Registered(0), spent(spent) {}
  void (*spent)(Session&, Money, i64 amount);
};

/// Called whenever the player is given something, just before it reaches the bag.
struct OnGain : Registered<OnGain> {
  explicit OnGain(void (*gained)(Session&, i64 item_type, i64 num)) : Registered(0), gained(gained) {}
  void (*gained)(Session&, i64 item_type, i64 num);
};

/// Items that a player needs only once, such as eggs. `usable` returns how many more the player can use; each item beyond that becomes
/// `inOne` pieces of `material`.
struct UsedOnce : Registered<UsedOnce> {
  using Usable = i64 (*)(Session&, i64 item_type);
  UsedOnce(i64 first, i64 last, Usable usable, i64 material, i64 inOne)
      : Registered(0), first(first), last(last), usable(usable), material(material), inOne(inOne) {}
  i64 first, last;
  Usable usable;
  i64 material, inOne;
};

/// The items and money of the server's one character, by package. The features' answers take and give through this class, which sends each
/// change to the client at once:
///   Belongings own(session);
///   if (own.pay({{stone, 5}, {YuanBao, 100}})) own.give(prize);  // pay() takes all of this, or nothing
class Belongings {
 public:
  enum Voice { Tells, Silent };  // Silent: sends nothing, and calls no OnGain
  explicit Belongings(Session& session, Voice voice = Tells);
  i64 count(i64 item_type) const;
  i64 count(Money money) const = delete;  // use money()
  i64 money(Money money) const;

  /// Also gives money, by its number. What a full bag has no room for waits in the storage of boss prizes. The client learns the source of
  /// items.
  void give(i64 item_type, i64 num = 1, ItemSource source = ITEM_GET_ELSEWHERE);
  void put(Item item);                                          // puts the item into the package and cell that it names
  void store(PackageType storage, i64 item_type, i64 num = 1);  // puts the items onto a stack of their kind, or else behind the last one
  [[nodiscard]] bool take(i64 item_type, i64 num);  // takes items from the bag; false if there aren't enough, and then takes nothing
  [[nodiscard]] bool pay(const List& item_ids, const std::map<i64, i64>& counts);  // counts: by item type; takes only from these stacks
  [[nodiscard]] bool spend(Money money, i64 amount);
  [[nodiscard]] bool putAside(Money money, i64 amount);      // for money that may come back, such as a bid; no goal counts it as spent
  void countSpent(Money money, i64 amount);                  // counts money as spent that was put aside and won't come back
  [[nodiscard]] bool pay(const std::map<i64, i64>& prices);  // takes items and money by their numbers: all of them, or nothing
  Item* find(i64 item_id);
  void remove(Item item, i64 num);                        // takes a copy, since the stack itself may end
  void move(i64 item_id, PackageType package, i64 cell);  // an item that lies in that cell changes places with it
  std::optional<i64> freeCell() const;
  i64 cellBehind(PackageType storage) const;  // the cell after the last one in use
  bool joinsOthers(i64 item_type) const;      // whether the bag has a stack that such an item would join
  bool hasRoomFor(i64 item_type) const;       // whether such an item can join a stack, has a free cell, or lies outside the bag
  bool takesIn(i64 item_type) const;          // whether the bag takes such an item in, even if a common one has to leave for it

  void tellAll();  // sends every package and all money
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
  bool join(PackageType package, i64 item_type, i64 num);  // false if there is no stack to join, or each piece needs its own cell
  void tellItem(const Item& item);
  void tellMoney(Money money);
  template <class M> void sendUnlessSilent(const M& m) {
    if (voice == Tells) session.send(m);
  }
  Session& session;
  Owned& owned;
  Voice voice;
};
/// What the ready character owns of a feature's things; stands beside the feature's answers. Tests call it again to refill what they have
/// used. Without it, a page for things that must be earned would be empty, and the tests that press every button would pass without having
/// tried any:
///   const ReadyWith stones{[](Session&, Belongings& own) { own.give(60020001, 999); }};
struct ReadyWith : Registered<ReadyWith> {
  using Equip = void (*)(Session&, Belongings&);
  explicit ReadyWith(Equip equip) : Registered(0), equip(equip) {}
  Equip equip;
};
template <> std::string kept::write(const ItemFields& fields);
template <> void kept::read(ItemFields& fields, const Value& from);

/// Gives prizes whose numbers are final: their experience has grown with the player's level already, or never does. Tables name a warrior's
/// equipment; the player gets the same piece for their own job.
void givePrizes(Session& session, std::span<const Item> prizes);
/// Gives what windows show by itemsOf(goods): equipment fits the player, or the hero, and experience grows with the player's level.
void giveGoods(Session& session, std::span<const Goods> goods, bool forHero = false);
/// Gives what windows show by awardsOf(types, nums): the prizes that a table lists. Experience grows with the player's level.
inline void giveAwards(Session& session, std::span<const i64> types, std::span<const i64> nums) {
  giveGoods(session, goodsIn(types, nums));
}
void giveAwards(Session& session, std::span<const Item> awards);
/// Also adds what the player gets to the lists of a message that shows it.
void giveAwards(Session& session, std::span<const i64> types, std::span<const i64> nums, List& shownTypes, List& shownNums);
/// What this player would get by giveAwards() now.
std::vector<Item> awardsFor(const Session& session, std::span<const i64> types, std::span<const i64> nums);
/// How many the player gets, if a table has `count` of that type.
i64 awardNumFor(const Session& session, i64 type, i64 count);
Wearer playerOf(const Session& session);
Wearer heroOf(const Session& session);
/// A person's look, by which the client knows job and sex.
constexpr i64 lookOf(Wearer who) { return who.job * 10 + who.sex; }
constexpr Wearer personOf(i64 look) { return {look / 10, look % 10}; }
/// The item type of a piece of ordinary equipment. What is made for the left hand fits the right one, too. `level` is that of the piece,
/// not of its wearer.
i64 pieceFor(Wearer wearer, i64 position, i64 level);
i64 bestPieceFor(Wearer wearer, i64 position, i64 wholeLevel);  // the best for that wearer; wholeLevel: turns * 10000 + level
