#include "qngame/shared/item/StarAttributes.h"

#include "core/data/config.h"
#include "qngame/shared/common/Item.h"

namespace {
struct EquipStarData {
  i64 right_inter;  // the most that the star adds
};
std::string_view colourOf(i64 value, i64 most) {
  struct Band {
    i64 from, to;  // thousandths of the most that the star can add; no star of the table has a value between two bands
    std::string_view colour;
  };
  static constexpr Band bands[] = {{1, 600, "#0070c0"}, {601, 800, "#7030a0"}, {801, 900, "#e26b0a"}, {901, 1000, "#ff0000"}};
  constexpr i64 whole = 1000;
  const auto band = std::ranges::find_if(bands, [&](auto& b) { return value * whole >= b.from * most && value * whole <= b.to * most; });
  return band == std::end(bands) ? "#969696" : band->colour;
}
}  // namespace

void widgeUpstar::show(const UpstarOptions& how) {
  std::string lines;
  i64 star = 0;
  for (auto& row : table<EquipStarData>().group(getNewItemType(how.item_type))) {
    const i64 value = valueAt(how.stars, size_t(star));
    ++star;
    lines += text("<font color=%s>%s基础属性+%s%%（上限%s%%）</font><br/>", colourOf(value, row.right_inter),
                  how.showPreTxt ? text("%s星：", star) : "", double(value) / 10, row.right_inter / 10);
  }
  ui.titleName->setVisible(how.showTitle);
  ui.baseAttr->setText(lines);
}
