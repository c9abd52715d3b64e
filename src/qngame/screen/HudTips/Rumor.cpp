#include "qngame/screen/HudTips/Rumor.h"

#include "base/color.h"
#include "base/texts.h"
#include "core/ui/widget.h"

static constexpr Color::Scale colours{
    std::string_view("#00ff00"), "#0693b1", "#969696", "#ff0000", "#ffffff", "#dc3dff", "#ff4b34", "#b19f84", "#ff006c", "#ff009c"};

/// Puts the next value in place of each "%s", and takes it away from the front of `values`.
static std::string fill(std::string_view part, std::span<const Written>& values) {
  const auto pieces = split2(part, "%s");
  std::string filled(pieces[0]);
  for (auto piece : std::span(pieces).subspan(1)) {
    if (!values.empty()) {
      filled += values[0].toText();
      values = values.subspan(1);
    }
    filled += piece;
  }
  return filled;
}
/// Turns a part such as "{words|3", whose closing brace has been cut off, into words of colour 3. Words without a colour are left out. If
/// the colour isn't a number, the words get the usual one.
static std::string coloured(std::string_view part, std::span<const Written>& values) {
  constexpr i64 usualColour = 5;
  std::vector<std::string> fields;
  for (auto field : split(part, "{|")) fields.push_back(fill(field, values));
  if (fields.size() < 2) return "";
  return Color::getColorTxt(colours[toNumber(fields[1]).value_or(usualColour)], fields[0]);
}
std::string rumorText(std::string_view msg, std::span<const Written> values) {
  std::string all;
  while (!msg.empty()) {
    const size_t open = std::min(msg.find('{'), msg.size());
    const size_t close = std::min(msg.find('}', open), msg.size());
    all += fill(msg.substr(0, open), values);
    all += coloured(msg.substr(open, close - open), values);
    msg.remove_prefix(std::min(close + 1, msg.size()));
  }
  return all;
}
