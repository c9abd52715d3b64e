#pragma once
#include "qngame/shared/character/CharacterData.h"

/// An attribute of a character, as windows show it.
struct AttributeShow {
  std::string label, text;
  std::string second{};  // another attribute on the same line, with its value
  double value = 0;      // for a bar: how much there is now
  double maximum = 0;    // for a bar: how much there can be
};
struct AttributeLine {
  enum Form { Value, Bar, Attack, Pair };  // Attack: the attack of the character's job. Pair: `highest` is another attribute
  std::string_view label;
  std::string_view key;           // the attribute's name
  std::string_view highest = "";  // for a range such as 12-34, the name of the attribute with its upper end
  Form form = Value;
  // For a bar, what the server sends as `value` and as `maximum`. ROLEATTRIB_END: the bar is always full.
  RoleAttribute has = ROLEATTRIB_END, full = ROLEATTRIB_END;
  AttributeShow of(const CharacterData& who) const;
  static std::span<const AttributeLine> all();
  static const AttributeLine& of(std::string_view key);
};
