#pragma once
#include "qngame/shared/growth/Step.h"

/// A menu of things that can be made by formulas.
struct PropMenuData {
  i64 kind, id;
  std::string_view name;
  i64 lang;  // number of its help text
  std::span<const i64> item_types;
  i64 merge_cnt, day, req_job, quiet;
};

struct Props {
  enum Kind { Bag = 1, SkillBooks = 2 };
  static constexpr i64 readOnce = 3;  // the menu of books that are read only once
  struct Product : Step {
    i64 item_type = 0;
    i64 count = 0;          // how many can be made
    std::string condition;  // the level that is asked for
    bool operator==(const Product&) const = default;
  };
  struct Menu {
    Found<PropMenuData> data;
    std::vector<Product> products;
    bool invites() const { return std::ranges::any_of(products, &Step::invites); }
  };
  std::vector<Menu> menus;  // without empty ones

  Props(const Grower& who, Kind kind);
};
