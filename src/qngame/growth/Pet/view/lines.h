#pragma once
#include "qngame/growth/Pet/Pets.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/Figures.h"

/// The name of a pet's quality, such as "良品".
inline std::string_view qualityOf(const PetTypeData& type) {
  constexpr std::string_view names[] = {"凡品", "良品", "上品", "珍品", "绝品", "神品"};
  return nth(names, within(type.name_color, 1, std::size(names)));
}
inline void showQuality(W picture, const PetTypeData& type) {
  picture->setPictureName(text("pet_quality_%s.png", type.name_color));
  picture->setText(std::string(qualityOf(type)));
}

/// The attributes that the pet's owner gains, as a text for the pet's windows.
inline std::string ownerText(const List& ids) { return getTheAttrFormatStr(ids); }
/// The line that says how likely the pet is to paralyse an enemy.
inline std::string palsyLine(i64 rate, std::string_view nameColour = "#be18d8", std::string_view valueColour = "#1ccd39") {
  return text("<font color=%s>麻痹概率：</font><font color=%s>%s%%</font>", nameColour, valueColour, rate / 100);
}
/// The attributes of the pet itself. lastLine: what palsyLine() returns.
inline std::string petText(const List& ids, const std::string& lastLine) {
  const std::string lines = getTheAttrFormatStr(ids, {.group = AttrGroup::Pet});
  return lines.empty() ? lastLine : lines + "<br/>" + lastLine;
}
