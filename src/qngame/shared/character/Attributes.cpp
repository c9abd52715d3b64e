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
constexpr auto longNames = []<size_t... I>(std::index_sequence<I...>) {
  return std::array{nameOf<Attr(I)>()...};
}(std::make_index_sequence<attrCount>{});

/// The short keys of the attributes, which name the columns of AttributeData.
constexpr auto keys = [] {
  using enum Attr;
  // clang-format off
  constexpr std::pair<Attr, std::string_view> all[] = {
      {max_hp, "a"}, {max_mp, "b"}, {atk_min, "c"}, {atk_max, "d"}, {matk_min, "e"}, {matk_max, "f"}, {datk_min, "g"}, {datk_max, "h"},
      {def_min, "i"}, {def_max, "j"}, {mdef_min, "k"}, {mdef_max, "l"}, {max_sp, "m"}, {sp_atk, "n"}, {sp_reduce, "o"},
      {sp_recover, "p"}, {hit, "q"}, {flee, "r"}, {move_speed, "s"}, {hp_recover, "t"}, {mp_recover, "u"}, {curse, "v"}, {lucky, "w"},
      {holy_atk, "x"}, {boss_holy_atk, "y"}, {holy_inc, "z"},
      {boss_damage_derate, "a1"}, {boss_damage_deepen_percent, "a2"}, {damage_derate_percent, "a3"}, {damage_deepen, "a4"},
      {pk_damage_derate_percent, "a5"}, {pk_damage_deepen_percent, "a6"}, {critical, "a7"}, {critical_damage, "a8"},
      {mon_critical, "a9"}, {mon_critical_damage, "a0"},
      {tenacity, "b1"}, {cri_deepen, "b2"}, {cri_derate, "b3"}, {suck_rate, "b4"}, {heart_beat_damage, "b5"}, {heart_beat_def, "b6"},
      {heart_deepen, "b7"}, {heart_derate, "b8"}, {deadly_percent, "b9"}, {deadly_atk, "b0"},
      {deadly_def_percent, "c1"}, {deadly_deepen, "c2"}, {deadly_derate, "c3"}, {rift_percent, "c9"}, {rift_damage, "c0"},
      {rift_def, "d1"}, {rift_deepen, "d2"}, {rift_derate, "d3"}, {base_hp, "d4"}, {base_atk_min, "d5"}, {base_atk_max, "d6"},
      {base_matk_min, "d7"}, {base_matk_max, "d8"}, {base_datk_min, "d9"}, {base_datk_max, "d0"},
      {base_def_min, "e1"}, {base_def_max, "e2"}, {base_mdef_min, "e3"}, {base_mdef_max, "e4"}, {base_sp, "e5"}, {base_sp_atk, "e6"},
      {hp_addition, "e7"}, {atk_addition, "e8"}, {def_addition, "e9"}, {mdef_addition, "e0"},
      {sp_addition, "f1"}, {sp_atk_addition, "f2"}, {fixed_dmg_derate, "f3"}, {boss_fixed_dmg_derate, "f4"}, {warr_sup, "f5"},
      {warr_res, "f6"}, {maga_sup, "f7"}, {maga_res, "f8"}, {priest_sup, "f9"}, {priest_res, "f0"},
      {medicinal_adj, "g1"}, {atk_inc, "g6"}, {matk_inc, "g7"}, {datk_inc, "g8"}, {atk_dec, "g9"}, {matk_dec, "g0"},
      {datk_dec, "h1"}, {def_ign, "h2"}, {mdef_ign, "h3"}, {suck_res, "h6"}, {hj_pvp_dmg, "h9"},
      {hj_pve_dmg, "i0"}, {hj_pvp_inc, "i1"}, {hj_pve_inc, "i2"}, {max_np, "i3"}, {np_recover, "i4"}, {palsy_dk, "i5"},
      {hj_pvp_dec, "i6"}, {qg_inc, "i7"}, {jx_atk, "i8"}, {mx_atk, "i9"},
      {sx_atk, "j0"}, {hx_atk, "j1"}, {tx_atk, "j2"}, {jx_def, "j3"}, {mx_def, "j4"}, {sx_def, "j5"}, {hx_def, "j6"}, {tx_def, "j7"},
      {jx_atk_zj, "j8"}, {mx_atk_zj, "j9"},
      {sx_atk_zj, "k0"}, {hx_atk_zj, "k1"}, {tx_atk_zj, "k2"}, {jx_def_zj, "k3"}, {mx_def_zj, "k4"}, {sx_def_zj, "k5"},
      {hx_def_zj, "k6"}, {tx_def_zj, "k7"},
  };
  // clang-format on
  std::array<std::string_view, attrCount> byAttr;
  for (auto& [attr, key] : all) byAttr[size_t(attr)] = key;
  return byAttr;
}();
static_assert(std::ranges::none_of(keys, &std::string_view::empty));

/// The rows that have been read so far, with the values that players see.
struct AttributeRows {
  std::unordered_map<std::string_view, size_t> byShortKey;
  std::array<double, attrCount> factors;  // players see a table's value times the factor of its attribute
  std::unordered_map<i64, Attributes> known;

  AttributeRows() {
    for (size_t i = 0; i < attrCount; ++i) byShortKey.emplace(keys[i], i);
    factors.fill(1);
    constexpr i64 rowOfFactors = 10;  // has them in ten-thousandths: 40000 makes 500 into 2000
    const Attributes stored = read(the<ConfigManager>().sheet("AttributeData0"), rowOfFactors).value_or(Attributes{});
    for (size_t i = 0; i < attrCount; ++i)
      if (const double factor = stored[Attr(i)]) factors[i] = factor / 10000;
  }
  std::optional<Attributes> read(const Sheet& sheet, i64 id) const {
    const auto first = sheet.find(id);
    if (first == Sheet::none) return {};
    Attributes set;
    set.id = id;
    for (size_t column = 1; column < sheet.getColumns().size(); ++column) {
      const i64 stored = sheet.cell(sheet.getRows()[first], column);
      if (stored == Sheet::absent) continue;
      const auto attr = byShortKey.find(sheet.getColumns()[column].name);
      if (attr == byShortKey.end()) {
        const auto& name = sheet.getColumns()[column].name;
        report("attributes", TableError(text("%s has the column %s, but there is no such attribute", sheet.getName(), name)));
        continue;
      }
      set[Attr(attr->second)] = double(stored) * factors[attr->second];
    }
    return set;
  }
  Found<Attributes> find(const Sheet& sheet, i64 id) {
    if (sheet.find(id) == Sheet::none) return {};  // `known` also has rows of AttributeDataOwn, which this sheet lacks
    if (const auto seen = known.find(id); seen != known.end()) return &seen->second;
    return &known.emplace(id, *read(sheet, id)).first->second;
  }
};

/// The base attributes that a percentage raises.
std::span<const Attr> raisedBy(Attr percentage) {
  using enum Attr;
  static constexpr Attr hp[] = {max_hp};
  static constexpr Attr atk[] = {atk_min, atk_max, matk_min, matk_max, datk_min, datk_max};
  static constexpr Attr def[] = {def_min, def_max};
  static constexpr Attr mdef[] = {mdef_min, mdef_max};
  static constexpr Attr sp[] = {max_sp};
  static constexpr Attr spAtk[] = {sp_atk};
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
  if (id <= 0) return {};  // 0 is an empty cell: with the job added below, it would find the weights of that job
  constexpr i64 idsPerTable = 10'000'000;
  auto& rows = derived<AttributeRows>();
  if (!job) job = the<MainPlayData>().job;
  auto& tables = the<ConfigManager>();
  const std::array sheets{&tables.sheet(text("AttributeData%s", id / idsPerTable)), &tables.sheet("AttributeDataOwn")};
  // Each variant is looked for in both tables: a set of our own must not give way to that of another level, whose id is only a little
  // larger.
  for (const i64 variant : {id, id + job * 1000, id + job * 10000, id + job})  // the job's digit stands at one of three places
    for (const auto* sheet : sheets) {
      if (const auto found = rows.find(*sheet, variant)) return found;
      if (sheet->isLeftOut(variant)) return {};  // the next variant would find the set of another level
    }
  return {};
}

Attributes sumOfAttributes(std::span<const i64> ids, int job) {
  Attributes sum;
  for (i64 id : ids)
    if (const auto row = getAttributeData(id, job)) sum = sum + *row;
  return sum;
}

std::string_view getAtttributeZMKey(Attr a) { return keys[size_t(a)]; }
std::optional<Attr> attrByName(std::string_view longName) {
  const auto found = std::ranges::find(longNames, longName);
  return found == longNames.end() ? std::nullopt : std::optional(Attr(found - longNames.begin()));
}
std::vector<Attr> attributesOfType(i64 type) {
  switch (type) {
    case 201: return {Attr::atk_min, Attr::atk_max};
    case 202: return {Attr::matk_min, Attr::matk_max};
    case 203: return {Attr::datk_min, Attr::datk_max};
    default: break;
  }
  if (type < 1 || type > std::ssize(longNames)) return {};
  return {Attr(type - 1)};
}
double getAttributeShowValue2(Attr a, double stored) { return stored * derived<AttributeRows>().factors[size_t(a)]; }

i64 fightCapacity(const Attributes& set, int job, double times) { return fightCapacity(set, the<MainPlayData>().attributes, job, times); }
/// The combat power of `set`, counted `times` times. A percentage in the set counts by what it adds to `base`.
i64 fightCapacity(const Attributes& set, const Attributes& base, int job, double times) {
  if (!job) job = int(the<MainPlayData>().job);
  const auto weights = getAttributeData(job, job);  // the row with the job's number says how much each attribute counts for the job
  if (!weights) {                                   // nearly every window shows some combat power, and must open all the same
    report("combat power", TableError(text("AttributeData0 has no row %s: what counts for combat power is unknown", job)));
    return 0;
  }
  constexpr double unit = 10000;  // a weight is the combat power of 10000 of the attribute, counted as in tables
  double power = 0;
  for (size_t i = 0; i < attrCount; ++i) {
    const Attr a = Attr(i);
    const double stored = set[a] / getAttributeShowValue2(a, 1);  // the value as tables hold it
    const double units = stored * times / unit;
    if (units <= 0) continue;
    power += (*weights)[a] * units;
    const double share = units;  // what a percentage adds: 10000 mean 100%
    for (Attr raised : raisedBy(a)) power += (*weights)[raised] / unit * share * base[raised];
  }
  return i64(std::floor(power));
}
i64 fightCapacity(i64 id, int job, double times) {
  const auto set = getAttributeData(id, job);
  return set ? fightCapacity(*set, job, times) : 0;
}
