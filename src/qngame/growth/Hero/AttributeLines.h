#pragma once
#include "qngame/shared/character/CharacterData.h"

/// An attribute of a character, as windows show it.
struct AttributeShow {
  std::string label, text;
  double value = 0, maximum = 0;  // for a bar; value: how much there is now; maximum: how much there can be
};
struct AttributeLine {
  enum Form { Value, Bar, Attack };  // Attack: the attack of the character's job
  std::string_view label, key, most = "";
  Form form = Value;
  // for a bar, the attributes that the server sends; has: for `value`; full: for `maximum`
  RoleAttribute has = ROLEATTRIB_END, full = ROLEATTRIB_END;
  AttributeShow of(const CharacterData& who) const;
  static std::span<const AttributeLine> all();
  static const AttributeLine& of(std::string_view key);
};
