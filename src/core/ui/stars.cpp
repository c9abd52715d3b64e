#include "core/ui/stars.h"

namespace {
struct LastLit {
  explicit LastLit(Widget&) {}
  std::optional<i64> stars{};
  i64 of = 0;
};
}  // namespace

void updataXingXing(W row, const StarRow& s) {
  while (i64(row->children.size()) < s.count)
    row->add(std::make_unique<Widget>(Widget::Kind::Picture, text("xin%s", row->children.size() + 1)));
  auto& last = row->own<LastLit>();
  const i64 before = last.of == s.of ? last.stars.value_or(s.lit) : s.lit;
  last.stars = s.lit;
  last.of = s.of;
  for (size_t i = 0; i < row->children.size(); ++i) {
    Widget& star = *row->children[i];
    const i64 n = i64(i) + 1;
    const bool lit = n <= s.lit;
    const std::string& picture = lit ? s.litPicture : s.unlitPicture;
    star.setPictureName(picture.find("%s") == picture.npos ? picture : textOf(picture, n));
    star.autoWidth = star.autoHeight = s.side <= 0;
    if (s.side > 0) star.setSize(s.side, s.side);
    star.setVisible(n <= s.count && (lit || !s.hidesUnlit));
    star.loop(lit ? s.litEffect : s.unlitEffect);
    if (lit && n > before) star.effect(s.raisedEffect);
  }
}

StarRow starsOfTier(i64 level, i64 perTier, std::span<const std::string_view> pictures) {
  const i64 last = i64(pictures.size()) - 1, tier = std::clamp<i64>((level + perTier - 1) / perTier, 0, last);
  const auto picture = [&](i64 n) { return std::string(nth(pictures, std::max<i64>(1, n + 1))); };
  return {
      .lit = level > 0 ? (level - 1) % perTier + 1 : 0, .count = perTier, .litPicture = picture(tier), .unlitPicture = picture(tier - 1)};
}
