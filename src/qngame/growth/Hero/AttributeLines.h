#pragma once
#include "qngame/shared/character/CharacterData.h"

/// An attribute of a character, as windows show it.
struct AttributeShow {
  std::string label, text;
  double value = 0, maximum = 0;  // for a bar: the current and the greatest value
};
struct AttributeLine {
  enum Form { Value, Bar, Attack };  // Attack: the attack of the character's job
  std::string_view label, key, most = "";
  Form form = Value;
  RoleAttribute has = ROLEATTRIB_END, full = ROLEATTRIB_END;  // for a bar: the attributes that the server sends for `value` and `maximum`
  AttributeShow of(const CharacterData& who) const;
  static std::span<const AttributeLine> all();
  static const AttributeLine& of(std::string_view key);
};
