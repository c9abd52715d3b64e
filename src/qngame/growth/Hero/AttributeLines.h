#pragma once
#include "qngame/shared/character/CharacterData.h"

/// A line of what a character can do, as windows list it.
struct AttributeShow {
  std::string label, text;
  double value = 0, maximum = 0;  // of a bar
};
struct AttributeLine {
  enum Form { Value, Bar, Attack };  // Attack: that of the character's job
  std::string_view label, key, most = "";
  Form form = Value;
  RoleAttribute has = ROLEATTRIB_END, full = ROLEATTRIB_END;  // of a bar: what is left of it, and all, where the server tells them
  AttributeShow of(const CharacterData& who) const;
  static std::span<const AttributeLine> all();
  static const AttributeLine& of(std::string_view key);
};
