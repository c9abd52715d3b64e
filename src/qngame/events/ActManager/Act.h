#pragma once
#include <limits>

#include "core/data/literal.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

/// Acts are pages that are there for some days, in the activity hall or at a festival. What they offer is worked out here, without a
/// window, so that the page, its badge and the local server agree.

/// Shops number their goods: shelf * 100 + place, both from 1. Returns null where nothing has that number.
template <class T> const T* goodsOf(const std::vector<std::vector<T>>& shelves, i64 number) {
  const size_t shelf = size_t(number / 100) - 1, place = size_t(number % 100) - 1;
  return shelf < shelves.size() && place < shelves[shelf].size() ? &shelves[shelf][place] : nullptr;
}

/// What a page hands out for one press: how the server is asked for it, whether it can be had now, and the number that remembers it.
struct Deal {
  i64 operation = 0;
  Claim claim = Claim::Locked;
  std::vector<Goods> goods{};
  bool forHero = false;  // equipment among the goods is made for the hero, not for the player
  std::vector<Goods> cost{};
  bool earned = false;     // for something that the player has reached, not in exchange for something
  i64 key = 0, value = 0;  // when it is handed out, the player's number `key` becomes `value`
  ModuleType module{};     // the module of that number; none: the page's own
  bool operator==(const Deal&) const = default;
  bool isSame(const Deal& o) const { return operation == o.operation && key == o.key && value == o.value && goods == o.goods; }
};

/// The keys in the page's row of the table, at which the player's numbers for it begin. Reading one that the row lacks throws.
struct ActKeys : std::span<const i64> {
  using span::span;
  ActKeys(std::span<const i64> keys) : span(keys) {}
  i64 operator[](size_t place) const {
    if (place >= size()) throw Error(text("the row of the page has only %s keys, but its code reads key number %s", size(), place + 1));
    return span::operator[](place);
  }
};

/// A page as it stands for a player now.
struct Act {
  const PlayerFacts* player;
  i64 id = 0;                 // as in jump commands: "@use,3,35,ID"
  i64 badge = 0;              // its row of RedDotConfig; no two acts share one
  i64 festival = 0;           // the festival that it belongs to; 0: it is in the hall
  i64 script = 0, index = 0;  // requests to the server name the page by these
  std::string_view view{}, title{};
  const Value* conf = nullptr;  // its entry in the hand-written tables
  ModuleType module{};          // where the player's numbers for it are kept,
  ActKeys keys{};               // and the keys at which they begin
  double begin = 0, end = 0;
  static constexpr double forEver = std::numeric_limits<double>::infinity();
  i64 stage = 0;                    // which set of its tables counts now; 0: it has only one
  bool open = false, seen = false;  // seen: looked at since the login

  i64 number(i64 key) const { return player->numbers(module)[key]; }
  i64 day() const;  // 1 for the first 24 hours after its begin
  std::string getTimeText() const;
  std::string getRules() const;
  std::vector<Goods> leftovers() const;  // items that only this act takes; num: the yuanbao that each is worth when the act is over
  const Value& operator[](std::string_view name) const { return (*conf)[name]; }
  /// One of its tables; for an act that comes back, the one of this stage.
  const Value& staged(std::string_view name) const { return stage ? (*this)[name][stage] : (*this)[name]; }
  template <class T> const std::vector<T>& table(std::string_view name) const { return literal<std::vector<T>>(staged(name)); }
  /// A prize that can be taken once: bit n of the player's number `word` says that it has been.
  Deal prize(i64 operation, bool reached, std::vector<Goods> goods, i64 word, i64 n, ModuleType elsewhere = {}) const;
};
bool isReady(const Deal& deal);
/// Whether a badge may call the player to it: it is ready, they can pay for it, and some of it is of use to them.
bool isTempting(const PlayerFacts& player, const Deal& deal);

const Value& getFestivalTable(i64 festival);  // an empty value for a festival that this client doesn't know
/// The table of the page with that id: of that festival, if it has such a page, otherwise of the hall.
const Value& confOfPage(i64 id, i64 festival = 0);

/// Where acts come from: the hall and the festivals. `add` lists all that there are now, open or not. `recall` may say how a page looked at
/// a festival that is over.
struct ActSource : Registered<ActSource> {
  using Add = void (*)(const PlayerFacts& player, std::vector<Act>& acts);
  using Recall = std::optional<Act> (*)(const PlayerFacts& player, std::string_view view);
  ActSource(int order, Add add, Recall recall = nullptr) : Registered(order), add(add), recall(recall) {}
  Add add;
  Recall recall;
};
std::vector<Act> getActs(const PlayerFacts& player);
std::optional<Act> recallAct(const PlayerFacts& player, std::string_view view);

/// What can be asked about a page without opening it. `view` is the name of its view.
struct ActRules : Registered<ActRules> {
  using Says = bool (*)(const Act& act);
  using Deals = std::vector<Deal> (*)(const Act& act);
  ActRules(std::string_view view, Says isRed, Says isOpen, Deals deals)
      : Registered(0), view(view), isRed(isRed), isOpen(isOpen), deals(deals) {}
  std::string_view view;
  Says isRed, isOpen;  // isOpen is asked on the page's days only: it may close the page earlier
  Deals deals;
  static Found<ActRules> of(std::string_view view);
};
