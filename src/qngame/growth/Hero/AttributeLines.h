#pragma once
#include "qngame/shared/character/CharacterData.h"

/// An attribute of a character as a line of a window shows it.
struct AttributeShow {
  std::string label, text;
  double value = 0, maximum = 0;  // for a bar: what is left, and the whole
};
struct AttributeLine {
  enum Form { Value, Bar, Attack };  // Attack: the attack of the character's job
  std::string_view label, key, most = "";
  Form form = Value;
  RoleAttribute has = ROLEATTRIB_END, full = ROLEATTRIB_END;  // for a bar: what is left and the whole, where the server sends them
  AttributeShow of(const CharacterData& who) const;
  static std::span<const AttributeLine> all();
  static const AttributeLine& of(std::string_view key);
};
