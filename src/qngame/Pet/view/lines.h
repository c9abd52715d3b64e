/*
 * Builds rich-text lines for pet windows: attributes for the owner, the palsy chance, and the
 * pet's own attributes with that chance below.
 */
#pragma once
#include "qngame/Pet/Pets.h"
#include "qngame/shared/character/AttributeText.h"

/// What pets give, as their windows write it.
inline std::string ownerText(const List& ids) { return getTheAttrFormatStr(ids); }
inline std::string palsyLine(i64 rate, std::string_view name = "#be18d8", std::string_view value = "#1ccd39") {
  // The rate is in hundredths of a percent and is cut to whole ones: 250 shows as 2%.
  return text("<font color=%s>麻痹概率：</font><font color=%s>%s%%</font>", name, value, rate / 100);
}
inline std::string petText(const List& ids, const std::string& palsy) {
  const std::string lines = getTheAttrFormatStr(ids, {.group = AttrGroup::Pet});
  return lines.empty() ? palsy : lines + "<br/>" + palsy;
}
