#pragma once
#include <limits>

#include "core/data/literal.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Can.h"

/// An act is a page that is open for some days, in the activity hall or at a festival. Its offers are worked out here, without a window, so
/// that the page, its badge and the local server agree. When an act has ended, the server puts prizes into the bag that the player had
/// earned there but not taken.

/// Returns the ware with that number, which is shelf * 100 + place, both from 1. Returns null if there is none.
template <class T> const T* goodsOf(const std::vector<std::vector<T>>& shelves, i64 number) {
  const size_t shelf = size_t(number / 100) - 1;
  const size_t place = size_t(number % 100) - 1;
  return shelf < shelves.size() && place < shelves[shelf].size() ? &shelves[shelf][place] : nullptr;
}

/// The n-th entry of a list from a page's table or, if n lies beyond an end, the one at that end. An empty list is an error.
template <class L> const auto& nearest(const L& list, i64 n) { return nth(list, std::max<i64>(1, std::min<i64>(n, std::ssize(list)))); }

/// What a page hands out for one press: the request to the server, whether the player can have it now, and the number that remembers it.
struct Deal {
  i64 operation = 0;
  Claim claim = Claim::Locked;
  std::vector<Goods> goods{};
  bool forHero = false;  // whether equipment among the goods is for the hero instead of the player
  bool isExact = false;  // whether the player gets just this much experience; otherwise experience among the goods grows with their level
  std::vector<Goods> cost{};
  bool isPrize = false;    // whether the server hands it out if the player forgets to take it; not if it has a cost
  i64 key = 0, value = 0;  // once it is handed out, the player's number `key` becomes `value`
  ModuleType module{};     // the module of that number; if 0, the page's own
  bool operator==(const Deal&) const = default;
  /// Whether both bring the same, even if only one of them is ready.
  bool isSame(const Deal& o) const { return operation == o.operation && key == o.key && value == o.value && goods == o.goods; }
};

/// The keys where the player's numbers for a page begin, as its row in the table lists them. Each page names the places in this list by an
/// enum: act.number(act.keys[Bought]). Reading a missing key throws an error.
struct ActKeys : std::span<const i64> {
  using span::span;
  ActKeys(std::span<const i64> keys) : span(keys) {}
  i64 operator[](size_t place) const {
    if (place >= size()) throw Error(text("the row of the page has only %s keys, but its code reads key number %s", size(), place + 1));
    return span::operator[](place);
  }
};

template <class T> struct Unnamed {
  std::vector<T> list;
};
/// What only the local server needs to know about a page, as PageSupply.table says.
const Value& supplyOf(i64 festival, std::string_view view);
/// A page in its current state for one player.
struct Act {
  const PlayerFacts* player;
  i64 id = 0;                 // as in jump commands: "@use,3,35,ID"
  i64 badge = 0;              // its row in RedDotConfig; each act has a row of its own
  i64 festival = 0;           // the festival to which it belongs; 0: it is in the activity hall
  i64 script = 0, index = 0;  // numbers that name the page in requests to the server
  std::string_view view{}, title{};
  std::string_view tag{};       // the name of its present stage, as a mark on its tab
  const Value* conf = nullptr;  // its entry in ActivityConf_SCRIPT.table or in the festival's table
  ModuleType module{};          // where the server keeps the player's numbers for this act
  ActKeys keys{};               // the keys of these numbers
  double begin = 0, end = 0;
  static constexpr double forEver = std::numeric_limits<double>::infinity();
  i64 stage = 0;                    // which set of its tables is in use now; 0: it has only one
  bool open = false, seen = false;  // seen: whether the player has opened it since the login
  bool news = false;                // whether its badge is lit after each login until the player opens it, whatever it offers
  bool failed = false;              // whether it would be open, but its code has failed today, see tryPage()

  i64 number(i64 key) const { return player->numbers(module)[key]; }
  i64 day() const;                        // today as a day of the act: 1 during its first 24 hours, then 2
  i64 dayOfFestival() const;              // today as a day of its festival, which may have begun before the act
  i64 dayOfServer(bool fromMerge) const;  // today as a day of the server: 1 when it opened or, with fromMerge, when it was last merged
  std::string getTimeText() const;        // how long it stays open, or until it opens
  std::string getRulesText() const;       // the explanation for players
  std::vector<Goods> leftovers() const;   // items that only this act uses; num: yuanbao paid for each after the act
  const Value& operator[](std::string_view name) const { return (*conf)[name]; }
  const Value& supply(std::string_view name) const { return supplyOf(festival, view)[name]; }
  /// One of the act's tables. If the act comes back in stages, it is the table of the current stage.
  const Value& staged(std::string_view name) const { return stage ? (*this)[name][stage] : (*this)[name]; }
  const Value& ofStageOrLast(std::string_view name) const;  // the same, but later stages may go without an entry of their own
  /// A list of the act, under the first of these names that its table has; "list" means the entries without a name. It is empty if there is
  /// nothing for the current stage.
  template <class T> const std::vector<T>& table(std::convertible_to<std::string_view> auto... names) const {
    static const std::vector<T> none;
    const std::string_view all[] = {names...};
    for (auto name : all) {
      if (name == "list") return literal<Unnamed<T>>(*conf).list;
      if (!(*this)[name]) continue;
      const Value& rows = staged(name);
      return rows ? literal<std::vector<T>>(rows) : none;
    }
    throw TableError(text("%s is missing", all[0]));
  }
  /// The first row of a list that counts today: its merge_times and end_merge_times say after how many merges, its startDay and endDay on
  /// which days of the server.
  const Value& ofToday(std::string_view name) const;
  i64 dayForEnd(const Value& row) const;  // today, as the endDay of such a row counts it
  /// A prize that can be taken once. Bit n of the player's number `claimsKey` says whether it was taken. `elsewhere` is the module of that
  /// number if it isn't the act's own.
  Deal prize(i64 operation, bool reached, std::vector<Goods> goods, i64 claimsKey, i64 n, ModuleType elsewhere = {}) const;
};
/// The number by which requests to the server name what they are for: usually that of their page. For some buttons, a field of the page's
/// table names another; `usual` is the number if the table has no such field.
///   constexpr RequestNumber newEggs{"reset_module_id", 7};
struct RequestNumber {
  std::string_view field{};  // without a field, the page's own number
  std::optional<i64> usual{};
  i64 of(const Act& act) const;
  bool isIn(const Act& act) const { return field.empty() || usual || act[field]; }  // whether the page has this number
};
bool isReady(const Deal& deal);
Can canPay(const PlayerFacts& player, const Deal& deal);  // whether the player owns what the deal costs
/// Whether a badge may be lit for the deal: it is ready, the player can pay for it, and something in it is useful.
bool isTempting(const PlayerFacts& player, const Deal& deal);

/// A page, or the entry in a table from which a page would be made.
struct PageId {
  i64 festival;  // 0: the activity hall
  i64 number;    // the badge of the page, or for some entries their place
  bool isEntry = false;
  auto operator<=>(const PageId&) const = default;
};
bool hasFailed(const PageId& page, double now);
void closeForToday(const PageId& page, double now, std::string_view name, const std::exception& error);
/// Runs code of a page. If that fails, perhaps since the page's table lacks something, the error is reported, and the page is closed for
/// the rest of the day. So all other pages go on, and nobody is kept from the game. Returns whether the page still works: once it has
/// failed, its code isn't run again on that day.
template <class F> bool tryPage(const PageId& page, double now, std::string_view name, F run) {
  if (hasFailed(page, now)) return false;
  try {
    run();
    return true;
  } catch (const std::exception& e) {
    closeForToday(page, now, name, e);
    return false;
  }
}
template <class F> bool tryPage(const Act& act, F run) {
  return tryPage({act.festival, act.badge}, act.player->now(), act.view, std::move(run));
}
std::string placeOfTable(const PageId& page);  // where the page's table stands, for errors

const Value& getFestivalTable(i64 festival);  // an empty value if this client doesn't know the festival
/// The table of the page with that id. If the festival has no such page, it comes from the activity hall.
const Value& confOfPage(i64 id, i64 festival = 0);

/// Where acts come from: the activity hall and the festivals. `add` lists acts, whether they are open now or not. `recall` may return
/// a page of a festival that isn't held now.
struct ActSource : Registered<ActSource> {
  using Add = void (*)(const PlayerFacts& player, std::vector<Act>& acts);
  using Recall = std::optional<Act> (*)(const PlayerFacts& player, std::string_view view);
  ActSource(int order, Add add, Recall recall = nullptr) : Registered(order), add(add), recall(recall) {}
  Add add;
  Recall recall;
};
std::vector<Act> getActs(const PlayerFacts& player);
std::optional<Act> recallAct(const PlayerFacts& player, std::string_view view);

/// Answers questions about a page without opening it. `view` is the name of its view. If the page's code fails, the answer is false or
/// empty.
class ActRules : public Registered<ActRules> {
 public:
  using Question = bool (*)(const Act& act);
  using Deals = std::vector<Deal> (*)(const Act& act);
  ActRules(std::string_view view, Question red, Question openToday, Deals allDeals)
      : Registered(0), view(view), red(red), openToday(openToday), allDeals(allDeals) {}
  const std::string_view view;
  bool isRed(const Act& act) const;   // whether the page's badge is lit
  bool isOpen(const Act& act) const;  // asked only on the page's days; may keep the page closed on some of them
  std::vector<Deal> deals(const Act& act) const;
  static Found<ActRules> of(std::string_view view);

 private:
  Question red, openToday;
  Deals allDeals;
};
