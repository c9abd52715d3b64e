#include "qngame/screen/HudTips/Rumor.h"

#include "base/color.h"
#include "base/texts.h"
#include "core/ui/widget.h"

static constexpr Color::Scale colours{
    std::string_view("#00ff00"), "#0693b1", "#969696", "#ff0000", "#ffffff", "#dc3dff", "#ff4b34", "#b19f84", "#ff006c", "#ff009c"};

std::string rumorText(std::string_view msg, std::span<const Written> values) {
  constexpr i64 usualColour = 5;
  const auto fill = [&values](std::string_view part) {  // puts the next value in place of each "%s"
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
  };
  std::string all;
  while (!msg.empty()) {  // each round takes the text up to the next brace, and what the braces hold
    const size_t open = std::min(msg.find('{'), msg.size()), close = std::min(msg.find('}', open), msg.size());
    all += fill(msg.substr(0, open));
    std::vector<std::string> fields;  // what stands between the braces, without an empty part before the first one
    for (auto field : split(msg.substr(open, close - open), "{|")) fields.push_back(fill(field));
    if (fields.size() > 1) all += Color::getColorTxt(colours[toNumber(fields[1]).value_or(usualColour)], fields[0]);
    msg.remove_prefix(std::min(close + 1, msg.size()));
  }
  return all;
}
