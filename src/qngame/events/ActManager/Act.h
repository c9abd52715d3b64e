#pragma once
#include <limits>

#include "core/data/literal.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

/// Timed pages: those of the activity hall and those of festivals. What a page offers is worked out here, without a window, so that the
/// page, its badge and the local server judge alike.

/// Shops call their goods by shelf * 100 + place. Nothing for 0, or when there is no such goods.
template <class T> const T* goodsOf(const std::vector<std::vector<T>>& shelves, i64 number) {
  const size_t shelf = size_t(number / 100) - 1, place = size_t(number % 100) - 1;
  return shelf < shelves.size() && place < shelves[shelf].size() ? &shelves[shelf][place] : nullptr;
}

/// What a page hands out for one press: how the server is asked for it, whether it can be had now, and the number that remembers it.
struct Deal {
  i64 operation = 0;
  Claim claim = Claim::Locked;
  std::vector<Goods> goods{};
  bool forHero = false;  // whose equipment it is
  std::vector<Goods> cost{};
  bool earned = false;     // what the player has reached, not what is exchanged
  i64 key = 0, value = 0;  // of the page's numbers, once it has been had
  ModuleType module{};     // where these stand; none: with all others of the page
  bool operator==(const Deal&) const = default;
  bool isSame(const Deal& o) const { return operation == o.operation && key == o.key && value == o.value && goods == o.goods; }
};

/// Where a page's numbers begin, as its row says. A record that asks for more than stand there is told so.
struct ActKeys : std::span<const i64> {
  using span::span;
  ActKeys(std::span<const i64> keys) : span(keys) {}
  i64 operator[](size_t place) const {
    if (place >= size()) throw Error(text("the page's row has %s keys, and its record asks for number %s", size(), place + 1));
    return span::operator[](place);
  }
};

/// A page as it stands for a player now.
struct Act {
  const PlayerFacts* player;
  i64 id = 0;                 // jump commands call it so: "@use,3,35,ID"
  i64 badge = 0;              // its row of RedDotConfig; no two acts share one
  i64 festival = 0;           // that it belongs to, 0: the hall
  i64 script = 0, index = 0;  // the server calls it so
  std::string_view view{}, title{};
  const Value* conf = nullptr;  // its entry in the hand-written tables
  ModuleType module{};          // the player's numbers for it,
  ActKeys keys{};               // and where they begin in there
  double begin = 0, end = 0;
  static constexpr double forEver = std::numeric_limits<double>::infinity();
  i64 stage = 0;                    // of an act that comes back with other tables; 0: it has but these
  bool open = false, seen = false;  // seen: looked at since the login

  i64 number(i64 key) const { return player->numbers(module)[key]; }
  i64 day() const;  // from 1, each as long as a day, from its begin on
  std::string getTimeText() const;
  std::string getRules() const;
  std::vector<Goods> leftovers() const;  // what only it takes, and the yuanbao that each is worth when its days are over
  const Value& operator[](std::string_view name) const { return (*conf)[name]; }
  /// One of its tables, of an act that comes back this stage's.
  const Value& staged(std::string_view name) const { return stage ? (*this)[name][stage] : (*this)[name]; }
  template <class T> const std::vector<T>& table(std::string_view name) const { return literal<std::vector<T>>(staged(name)); }
  /// Something that can be had once: flag n of the number `word` says that it has been.
  Deal prize(i64 operation, bool reached, std::vector<Goods> goods, i64 word, i64 n, ModuleType elsewhere = {}) const;
};
bool isReady(const Deal& deal);
/// Whether the player is called to it: it is ready, he can pay for it, and some of it is of use to him.
bool isTempting(const PlayerFacts& player, const Deal& deal);

const Value& getFestivalTable(i64 festival);  // nothing for one that this client doesn't know
/// What another page of the hall, or of the same festival, offers, by that page's number.
const Value& confOfPage(i64 id, i64 festival = 0);

/// Who has acts to offer: the hall, the festivals. Each adds all that it knows of now, open or not, and may know how a page looked that
/// none of them has.
struct ActSource : Registered<ActSource> {
  using Add = void (*)(const PlayerFacts& player, std::vector<Act>& acts);
  using Recall = std::optional<Act> (*)(const PlayerFacts& player, std::string_view view);
  ActSource(int order, Add add, Recall recall = nullptr) : Registered(order), add(add), recall(recall) {}
  Add add;
  Recall recall;
};
std::vector<Act> getActs(const PlayerFacts& player);
std::optional<Act> recallAct(const PlayerFacts& player, std::string_view view);

/// What is known of a page without opening it, by the name of its view.
struct ActRules : Registered<ActRules> {
  using Says = bool (*)(const Act& act);
  using Deals = std::vector<Deal> (*)(const Act& act);
  ActRules(std::string_view view, Says isRed, Says isOpen, Deals deals)
      : Registered(0), view(view), isRed(isRed), isOpen(isOpen), deals(deals) {}
  std::string_view view;
  Says isRed, isOpen;  // isOpen: on the days that it has
  Deals deals;
  static Found<ActRules> of(std::string_view view);
};
