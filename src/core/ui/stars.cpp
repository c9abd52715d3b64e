#include "core/ui/stars.h"

#include "platform/art/skin.h"

namespace {
struct LastLit {
  explicit LastLit(Widget&) {}
  std::optional<i64> stars{};
  i64 of = 0;
};
/// The picture whose drawing stands in for a missing picture of lit or unlit stars. Nothing if the picture's own name tells the client to
/// draw a star, since that one has the colour of its grade. But if an unlit star would get the same colour as a lit one, it is drawn grey.
std::optional<std::string> standInFor(const StarRow& stars, bool lit) {
  const auto litStar = Skin::guess(stars.litPicture);
  const auto guess = lit ? litStar : Skin::guess(stars.unlitPicture);
  const bool isStar = guess.kind == Skin::Guess::Kind::Sign && guess.sign == Skin::Sign::Star;
  if (isStar && (lit || guess.colour != litStar.colour)) return {};
  return lit ? "common_star.png" : "common_star_gray.png";
}
/// Places the n-th star on an arc over the whole width of its holder. The middle of the arc touches the holder's upper edge.
void placeOnArc(Widget& star, i64 n, const StarRow& s) {
  const float steps = float(std::max<i64>(1, s.count - 1));
  const float alongArc = float(n - 1) / steps;  // from 0 to 1
  const float fromMiddle = 2 * alongArc - 1;    // from -1 to 1
  star.setPosition((star.parent->width - star.width) * alongArc, s.arc * fromMiddle * fromMiddle);
}
/// Shows the n-th star of a row, counted from 1.
void showStar(Widget& star, i64 n, const StarRow& s) {
  const bool lit = n <= s.lit;
  star.setVisible(n <= s.count && (lit || !s.hidesUnlit));
  const std::string& picture = lit ? s.litPicture : s.unlitPicture;
  star.setPictureName(picture.find("%s") == picture.npos ? picture : textOf(picture, n));
  star.elsePicture = standInFor(s, lit);
  star.loop(lit ? s.litEffect : s.unlitEffect);
  const bool hasPicturesSize = s.side <= 0;
  star.autoWidth = star.autoHeight = hasPicturesSize;
  if (!hasPicturesSize) star.setSize(s.side, s.side);
  if (s.arc > 0) placeOnArc(star, n, s);
}
}  // namespace

void updataXingXing(W row, const StarRow& s) {
  while (i64(row->children.size()) < s.count)
    row->add(std::make_unique<Widget>(Widget::Kind::Picture, text("xin%s", row->children.size() + 1)));
  auto& last = row->own<LastLit>();
  const bool wereShownBefore = last.stars && last.of == s.of;
  const bool hasChanged = wereShownBefore && *last.stars != s.lit;
  last.stars = s.lit;
  last.of = s.of;
  for (i64 n = 1; n <= std::ssize(row->children); ++n) {
    Widget& star = *nth(row->children, n);
    showStar(star, n, s);
    if (hasChanged && n == s.lit) star.effect(s.raisedEffect);
  }
}

StarRow starsOfTier(i64 level, i64 perTier, std::span<const StarLook> looks) {
  const i64 lastTier = std::ssize(looks) - 1;
  const i64 tier = std::clamp<i64>((level + perTier - 1) / perTier, 0, lastTier);
  const i64 litInTier = level > 0 ? (level - 1) % perTier + 1 : 0;
  const i64 tierBefore = std::max<i64>(0, tier - 1);  // unlit stars still look as in that tier
  const StarLook& lit = looks[size_t(tier)];
  const StarLook& unlit = looks[size_t(tierBefore)];
  return {.lit = litInTier,
          .count = perTier,
          .litPicture = std::string(lit.picture),
          .unlitPicture = std::string(unlit.picture),
          .litEffect = lit.effect,
          .unlitEffect = unlit.effect};
}
