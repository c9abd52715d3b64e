#include "core/ui/stars.h"

#include "platform/art/skin.h"

namespace {
struct LastLit {
  explicit LastLit(Widget&) {}
  std::optional<i64> stars{};
  i64 of = 0;
};
/// The stand-in for the picture of lit or unlit stars. There is none if the client draws a star by the picture's name, since those of
/// grades have colours of their own. But an unlit star must not look like a lit one.
std::optional<std::string> standInFor(const StarRow& stars, bool lit) {
  const auto litStar = Skin::guess(stars.litPicture);
  const auto guess = lit ? litStar : Skin::guess(stars.unlitPicture);
  const bool isStar = guess.kind == Skin::Guess::Kind::Sign && guess.sign == Skin::Sign::Star;
  if (isStar && (lit || guess.colour != litStar.colour)) return {};
  return lit ? "common_star.png" : "common_star_gray.png";
}
/// Places a star on an arc over the whole width of its holder. The middle of the arc touches the holder's upper edge.
void placeOnArc(Widget& star, i64 index, const StarRow& s) {
  const float steps = float(std::max<i64>(1, s.count - 1));
  const float alongArc = float(index) / steps;  // from 0 to 1
  const float fromMiddle = 2 * alongArc - 1;    // from -1 to 1
  star.setPosition((star.parent->width - star.width) * alongArc, s.arc * fromMiddle * fromMiddle);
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
  for (size_t i = 0; i < row->children.size(); ++i) {
    Widget& star = *row->children[i];
    const i64 n = i64(i) + 1;
    const bool lit = n <= s.lit;
    const std::string& picture = lit ? s.litPicture : s.unlitPicture;
    star.setPictureName(picture.find("%s") == picture.npos ? picture : textOf(picture, n));
    star.elsePicture = standInFor(s, lit);
    const bool hasPicturesSize = s.side <= 0;
    star.autoWidth = star.autoHeight = hasPicturesSize;
    if (!hasPicturesSize) star.setSize(s.side, s.side);
    if (s.arc > 0) placeOnArc(star, i64(i), s);
    star.setVisible(n <= s.count && (lit || !s.hidesUnlit));
    star.loop(lit ? s.litEffect : s.unlitEffect);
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
