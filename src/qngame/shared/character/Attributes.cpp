#include "qngame/shared/character/Attributes.h"

#include <cmath>

#include "core/data/config.h"
#include "qngame/shared/character/CharacterData.h"

namespace {
template <Attr A> constexpr std::string_view nameOf() {
  std::string_view s = __PRETTY_FUNCTION__;  // ... [with Attr A = Attr::max_hp; ...]
  s = s.substr(s.rfind("Attr::") + 6);
  return s.substr(0, s.find_first_of(";]"));
}
constexpr auto longNames = []<size_t... I>(std::index_sequence<I...>) { return std::array{nameOf<Attr(I)>()...}; }
(std::make_index_sequence<attrCount>{});

constexpr std::string_view shortKeys =
    "a  b  c  d  e  f  g  h  i  j  k  l  m  n  o  p  q  r  s  t  u  v  w  x  y  z  a1 a2 a3 a4 a5 a6 a7 a8 a9 a0 "
    "b1 b2 b3 b4 b5 b6 b7 b8 b9 b0 c1 c2 c3 c9 c0 d1 d2 d3 d4 d5 d6 d7 d8 d9 d0 e1 e2 e3 e4 e5 e6 e7 e8 e9 e0 "
    "f1 f2 f3 f4 f5 f6 f7 f8 f9 f0 g1 g6 g7 g8 g9 g0 h1 h2 h3 h6 h9 i0 i1 i2 i3 i4 i5 i6 i7 i8 i9 j0 j1 j2 j3 j4 j5 j6 j7 "
    "j8 j9 k0 k1 k2 k3 k4 k5 k6 k7 ";
static_assert(shortKeys.size() == 3 * attrCount);
constexpr std::string_view shortKey(size_t attr) {
  const auto key = shortKeys.substr(3 * attr, 2);
  return key.substr(0, key.find(' '));
}

/// The rows met so far, with long names and as players see them.
struct AttributeRows {
  std::unordered_map<std::string_view, size_t> byShortKey;
  std::array<double, attrCount> factors;  // of what tables hold
  std::unordered_map<i64, Attributes> known;

  AttributeRows() {
    for (size_t i = 0; i < attrCount; ++i) byShortKey.emplace(shortKey(i), i);
    factors.fill(1);
    const Attributes shown = read(the<ConfigManager>().sheet("AttributeData0"), 10).value_or(Attributes{});
    for (size_t i = 0; i < attrCount; ++i)
      if (const double factor = shown[Attr(i)]) factors[i] = factor / 10000;
  }
  std::optional<Attributes> read(const Sheet& sheet, i64 id) const {
    const auto [first, count] = sheet.group(id);
    if (!count) return {};
    Attributes set;
    set.id = id;
    for (size_t column = 1; column < sheet.getColumns().size(); ++column) {
      const i64 stored = sheet.cell(sheet.getRows()[first], column);
      if (stored == Sheet::absent) continue;
      const auto attr = byShortKey.find(sheet.getColumns()[column].name);
      if (attr == byShortKey.end()) throw Error(text("%s: no attribute %s", sheet.getName(), sheet.getColumns()[column].name));
      set[Attr(attr->second)] = double(stored) * factors[attr->second];
    }
    return set;
  }
  Found<Attributes> find(const Sheet& sheet, i64 id) {
    if (const auto seen = known.find(id); seen != known.end()) return &seen->second;
    const auto set = read(sheet, id);
    return set ? &known.emplace(id, *set).first->second : nullptr;
  }
};

/// The base attributes that a percentage raises.
std::span<const Attr> raisedBy(Attr percentage) {
  using enum Attr;
  static constexpr Attr hp[] = {max_hp}, atk[] = {atk_min, atk_max, matk_min, matk_max, datk_min, datk_max}, def[] = {def_min, def_max},
                        mdef[] = {mdef_min, mdef_max}, sp[] = {max_sp}, spAtk[] = {sp_atk};
  switch (percentage) {
    case hp_addition: return hp;
    case atk_addition: return atk;
    case def_addition: return def;
    case mdef_addition: return mdef;
    case sp_addition: return sp;
    case sp_atk_addition: return spAtk;
    default: return {};
  }
}
}  // namespace

Attributes Attributes::operator+(const Attributes& other) const {
  Attributes sum = *this;
  sum.id = 0;
  for (size_t i = 0; i < attrCount; ++i) sum.values[i] += other.values[i];
  return sum;
}
Attributes Attributes::operator*(double times) const {
  Attributes product = *this;
  product.id = 0;
  for (auto& v : product.values) v *= times;
  return product;
}
Attributes Attributes::riseTo(const Attributes& later) const {
  Attributes rise;
  for (size_t i = 0; i < attrCount; ++i) rise.values[i] = std::max(0., later.values[i] - values[i]);
  return rise;
}

Found<Attributes> getAttributeData(i64 id, int job) {
  if (id <= 0) return {};  // an empty cell; with a job it would name that job's weights
  constexpr i64 idsPerTable = 10'000'000;
  auto& rows = derived<AttributeRows>();
  const auto& sheet = the<ConfigManager>().sheet(text("AttributeData%s", id / idsPerTable));
  if (!job) job = the<MainPlayData>().job;
  for (const i64 variant : {id, id + job * 1000, id + job * 10000, id + job})
    if (const auto found = rows.find(sheet, variant)) return found;
  return {};
}

Attributes sumOfAttributes(std::span<const i64> ids, int job) {
  Attributes sum;
  for (i64 id : ids)
    if (const auto row = getAttributeData(id, job)) sum = sum + *row;
  return sum;
}

std::string_view getAtttributeZMKey(Attr a) { return shortKey(size_t(a)); }
std::optional<Attr> attrByName(std::string_view longName) {
  const auto found = std::ranges::find(longNames, longName);
  return found == longNames.end() ? std::nullopt : std::optional(Attr(found - longNames.begin()));
}
double getAttributeShowValue2(Attr a, double stored) { return stored * derived<AttributeRows>().factors[size_t(a)]; }

i64 fightCapacity(const Attributes& set, int job, double times) { return fightCapacity(set, the<MainPlayData>().attributes, job, times); }
i64 fightCapacity(const Attributes& set, const Attributes& raised, int job, double times) {
  if (!job) job = int(the<MainPlayData>().job);
  const auto weights = getAttributeData(job, job);
  double power = 0;
  for (size_t i = 0; i < attrCount; ++i) {
    const Attr a = Attr(i);
    const double units = set[a] / getAttributeShowValue2(a, 1) * times / 10000;
    if (units <= 0) continue;
    power += (*weights)[a] * units;
    for (Attr base : raisedBy(a)) power += (*weights)[base] / 10000 * units * raised[base];
  }
  return i64(std::floor(power));
}
i64 fightCapacity(i64 id, int job, double times) {
  const auto set = getAttributeData(id, job);
  return set ? fightCapacity(*set, job, times) : 0;
}
