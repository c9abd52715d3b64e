#pragma once
#include "qngame/growth/Pet/Pets.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/Figures.h"

/// The name of a pet's quality, such as "良品".
inline std::string_view qualityOf(const PetTypeData& type) {
  constexpr std::string_view names[] = {"凡品", "良品", "上品", "珍品", "绝品", "神品"};
  return nth(names, std::clamp<i64>(type.name_color, 1, std::size(names)));
}
inline void showQuality(W picture, const PetTypeData& type) {
  picture->setPictureName(text("pet_quality_%s.png", type.name_color));
  picture->setText(std::string(qualityOf(type)));
}

/// The attributes that pets give, as text for their windows.
inline std::string ownerText(const List& ids) { return getTheAttrFormatStr(ids); }
inline std::string palsyLine(i64 rate, std::string_view name = "#be18d8", std::string_view value = "#1ccd39") {
  return text("<font color=%s>麻痹概率：</font><font color=%s>%s%%</font>", name, value, rate / 100);
}
inline std::string petText(const List& ids, const std::string& palsy) {
  const std::string lines = getTheAttrFormatStr(ids, {.group = AttrGroup::Pet});
  return lines.empty() ? palsy : lines + "<br/>" + palsy;
}
