#include "base/color.h"

Color3B Color::covertColourValue2c3b(const ColourValue& c) {
  const auto byte = [](float channel) { return std::uint8_t(std::clamp(channel, 0.f, 1.f) * 255); };
  return {byte(c.r), byte(c.g), byte(c.b)};
}
std::string Color::getItemNameTxt(std::string_view name, i64 quality) { return getColorTxt(COLOR_ITEM_STR[quality], name); }
