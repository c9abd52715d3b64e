#pragma once
#include "qngame/shared/growth/Step.h"

/// A group in the workshop's menu, where items are made by formulas.
struct PropMenuData {
  i64 kind, id;
  std::string_view name;
  i64 lang;  // id of its help text
  std::span<const i64> item_types;
  i64 merge_cnt;  // how many merges the server must have had
  i64 day;        // the group's first day, counted from the opening of the server, or from its last merge if merge_cnt isn't 0
  i64 req_job;    // 0: for every job
  i64 quiet;      // 1: no badge invites the player to this group, unless it exchanges spare pills
};

/// What the player can make by formulas: things for the bag, or skill books.
struct Props {
  enum Kind { Bag = 1, SkillBooks = 2 };
  static constexpr i64 booksReadOnce = 3;  // id of the group with books that are read only once
  struct Product : Step {
    i64 item_type = 0;
    i64 count = 0;            // how many the player can make now
    std::string condition{};  // the level that the player needs
    bool operator==(const Product&) const = default;
  };
  struct Menu {
    Found<PropMenuData> data;
    std::vector<Product> products;
    bool invites() const { return std::ranges::any_of(products, &Step::invites); }
  };
  std::vector<Menu> menus;  // groups that have something to make

  Props(const Grower& who, Kind kind);
  /// Makes that many of an item. Nothing can be made by a formula without materials.
  static Step stepFor(const Grower& who, i64 item_type, i64 times = 1);
};
