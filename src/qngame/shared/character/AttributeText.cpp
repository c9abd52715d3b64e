/*
 * Turns sets of attributes into the coloured lines that windows show. Every path begins in
 * collect(), which walks the table `listed`, asks entryOf() what each set has to show for a row,
 * and adds the sets up into entries. From there formatTheAttrTabToStrTab() makes one line per
 * entry and formatTheStrTabToStr() joins them, while the older windows and the combined attacks
 * build their lines themselves. The same AttrShow steers both halves: group, job and multiplier
 * decide what is collected; colours, stars and placeholders decide how it looks.
 */
#include "qngame/shared/character/AttributeText.h"

#include <cmath>

#include "qngame/shared/character/CharacterData.h"

namespace {
using enum Attr;
using enum AttrGroup;
constexpr Attr single{0xff};  // in place of `high`: the attribute has one value, not a range

/// The attributes that windows list, in this order. Attributes of combined attacks have texts of their own, below.
struct Listed {
  AttrGroup group;
  // `low` is also the key of the row: entries carry it, and groupOf(), the percent table and
  // hideKey are compared with it. A pair is therefore always addressed by its lower attribute.
  Attr low, high;
  // The colon is part of the name, so the lines put nothing between name and value.
  std::string_view name;
};
// clang-format off
constexpr Listed listed[] = {
    {Normal, max_hp, single, "生命上限："},
    {Normal, max_mp, single, "魔法上限："},
    {Normal, atk_min, atk_max, "物理攻击："},
    {Normal, matk_min, matk_max, "魔法攻击："},
    {Normal, datk_min, datk_max, "道术攻击："},
    {Normal, def_min, def_max, "物理防御："},
    {Normal, mdef_min, mdef_max, "魔法防御："},
    {Normal, max_sp, single, "内力上限："},
    {Normal, sp_atk, single, "内力攻击："},
    {Normal, sp_reduce, single, "内力减伤："},
    {Normal, sp_recover, single, "内力恢复："},
    {Normal, hit, single, "命中："},
    {Normal, flee, single, "闪避："},
    {Normal, move_speed, single, "移动速度："},
    {Normal, hp_recover, single, "生命恢复："},
    {Normal, mp_recover, single, "魔法恢复："},
    {Normal, curse, single, "诅咒："},
    {Normal, lucky, single, "幸运："},
    {Normal, base_hp, single, "基础生命："},
    {Normal, base_atk_min, base_atk_max, "基础物攻："},
    {Normal, base_matk_min, base_matk_max, "基础魔攻："},
    {Normal, base_datk_min, base_datk_max, "基础道攻："},
    {Normal, base_def_min, base_def_max, "基础物防："},
    {Normal, base_mdef_min, base_mdef_max, "基础魔防："},
    {Normal, base_sp, single, "基础内力："},
    {Normal, base_sp_atk, single, "基础内攻："},
    {Normal, max_np, single, "武魂上限："},
    {Normal, np_recover, single, "武魂恢复："},
    {Special, holy_atk, single, "神圣伤害："},
    {Special, boss_holy_atk, single, "切割伤害："},
    {Special, holy_inc, single, "神伤加成："},
    {Special, qg_inc, single, "切割加成："},
    {Special, boss_damage_derate, single, "Boss减免："},
    {Special, boss_damage_deepen_percent, single, "Boss加成："},
    {Special, damage_derate_percent, single, "伤害减免："},
    {Special, damage_deepen, single, "伤害加成："},
    {Special, pk_damage_derate_percent, single, "PK减免："},
    {Special, pk_damage_deepen_percent, single, "PK加成："},
    {Special, critical, single, "暴击率："},
    {Special, critical_damage, single, "暴击伤害："},
    {Special, mon_critical, single, "Boss暴击："},
    {Special, mon_critical_damage, single, "Boss暴伤："},
    {Special, tenacity, single, "抗暴："},
    {Special, cri_deepen, single, "暴击加成："},
    {Special, cri_derate, single, "暴击减免："},
    {Special, suck_rate, single, "吸血："},
    {Special, suck_res, single, "吸血抑制："},
    {Special, heart_beat_damage, single, "会心伤害："},
    {Special, heart_beat_def, single, "会心抵抗："},
    {Special, heart_deepen, single, "会心加成："},
    {Special, heart_derate, single, "会心减免："},
    {Special, deadly_percent, single, "致命几率："},
    {Special, deadly_atk, single, "致命伤害："},
    {Special, deadly_def_percent, single, "致命抵抗："},
    {Special, deadly_deepen, single, "致命加成："},
    {Special, deadly_derate, single, "致命减免："},
    {Special, rift_percent, single, "穿透几率："},
    {Special, rift_damage, single, "穿透伤害："},
    {Special, rift_def, single, "穿透抵抗："},
    {Special, rift_deepen, single, "穿透加成："},
    {Special, rift_derate, single, "穿透减免："},
    {Special, hp_addition, single, "生命加成："},
    {Special, atk_addition, single, "攻击加成："},
    {Special, def_addition, single, "物防加成："},
    {Special, mdef_addition, single, "魔防加成："},
    {Special, sp_addition, single, "内力加成："},
    {Special, sp_atk_addition, single, "内攻加成："},
    {Special, fixed_dmg_derate, single, "固定减伤："},
    {Special, boss_fixed_dmg_derate, single, "怪伤免伤："},
    {Special, warr_sup, single, "战士压制："},
    {Special, warr_res, single, "战士抵抗："},
    {Special, maga_sup, single, "法师压制："},
    {Special, maga_res, single, "法师抵抗："},
    {Special, priest_sup, single, "道士压制："},
    {Special, priest_res, single, "道士抵抗："},
    {Special, medicinal_adj, single, "药品加成："},
    {Special, atk_inc, single, "物攻增加："},
    {Special, matk_inc, single, "魔攻增加："},
    {Special, datk_inc, single, "道攻增加："},
    {Special, atk_dec, single, "物攻减免："},
    {Special, matk_dec, single, "魔攻减免："},
    {Special, datk_dec, single, "道攻减免："},
    {Special, def_ign, single, "无视物防："},
    {Special, mdef_ign, single, "无视魔防："},
    {Special, palsy_dk, single, "麻痹抵抗："},
    {Element, jx_atk, single, "金系攻击："},
    {Element, mx_atk, single, "木系攻击："},
    {Element, sx_atk, single, "水系攻击："},
    {Element, hx_atk, single, "火系攻击："},
    {Element, tx_atk, single, "土系攻击："},
    {Element, jx_def, single, "金系防御："},
    {Element, mx_def, single, "木系防御："},
    {Element, sx_def, single, "水系防御："},
    {Element, hx_def, single, "火系防御："},
    {Element, tx_def, single, "土系防御："},
    {Element, jx_atk_zj, single, "金系追击："},
    {Element, mx_atk_zj, single, "木系追击："},
    {Element, sx_atk_zj, single, "水系追击："},
    {Element, hx_atk_zj, single, "火系追击："},
    {Element, tx_atk_zj, single, "土系追击："},
    {Element, jx_def_zj, single, "金系追防："},
    {Element, mx_def_zj, single, "木系追防："},
    {Element, sx_def_zj, single, "水系追防："},
    {Element, hx_def_zj, single, "火系追防："},
    {Element, tx_def_zj, single, "土系追防："},
    {All, hj_pvp_dmg, single, "合击伤害："},
    {All, hj_pve_dmg, single, "合击怪伤："},
    {All, hj_pvp_inc, single, "合击加成："},
    {All, hj_pve_inc, single, "合击对怪："},
    {All, hj_pvp_dec, single, "合击减免："},
    {Pet, max_hp, single, "宠物生命："},
    {Pet, atk_min, atk_max, "宠物攻击："},
    {Pet, matk_min, matk_max, "宠物魔攻："},
    {Pet, datk_min, datk_max, "宠物道攻："},
    {Pet, def_min, def_max, "宠物物防："},
    {Pet, mdef_min, mdef_max, "宠物魔防："},
    {Pet, hit, single, "宠物命中："},
    {Pet, flee, single, "宠物闪避："},
    {Pet, critical, single, "宠物暴击："},
    {Pet, critical_damage, single, "宠物暴伤："},
    {Pet, damage_deepen, single, "宠物加成："},
    {Pet, damage_derate_percent, single, "宠物减免："},
};
/// Texts for the attributes of combined attacks. Each %s in turn: the colours of the name, of the other words and of the value, the value
/// itself, and the colour of the other words again.
constexpr struct { Attr key; const char* format; } combined[] = {
    {hj_pvp_dmg, "<font color='%s'>合击伤害</font><font color='%s'>：额外造成</font><font color='%s'>%s</font><font color='%s'>点伤害</font><br/>"},
    {hj_pve_dmg, "<font color='%s'>合击怪伤</font><font color='%s'>：对怪物额外造成</font><font color='%s'>%s</font><font color='%s'>点伤害</font><br/>"},
    {hj_pvp_inc, "<font color='%s'>合击加成</font><font color='%s'>：合击伤害提高</font><font color='%s'>%s</font><font color='%s'></font><br/>"},
    {hj_pve_inc, "<font color='%s'>合击对怪</font><font color='%s'>：对怪物的合击伤害提高</font><font color='%s'>%s</font><font color='%s'></font><br/>"},
    {hj_pvp_dec, "<font color='%s'>合击减免</font><font color='%s'>：受到的合击伤害降低</font><font color='%s'>%s</font><font color='%s'></font><br/>"},
};
/// Attributes that are held in hundredths of a percent.
constexpr Attr percentages[] = {
    sp_reduce, holy_inc, boss_damage_derate, boss_damage_deepen_percent, damage_derate_percent, damage_deepen, pk_damage_derate_percent,
    pk_damage_deepen_percent, critical, mon_critical, tenacity, cri_deepen, cri_derate, suck_rate, suck_res, heart_beat_def, heart_deepen,
    heart_derate, deadly_percent, deadly_def_percent, deadly_deepen, deadly_derate, rift_percent, rift_def, rift_deepen, rift_derate,
    hp_addition, atk_addition, def_addition, mdef_addition, sp_addition, sp_atk_addition, warr_sup, warr_res, maga_sup, maga_res, priest_sup,
    priest_res, medicinal_adj, atk_inc, matk_inc, datk_inc, atk_dec, matk_dec, datk_dec, def_ign, mdef_ign, palsy_dk, hj_pvp_inc, hj_pve_inc,
    hj_pvp_dec, qg_inc,
};
/// Attributes that only one job uses.
constexpr struct { int job; Attr key; } ofOneJob[] = {
    {Warrior, atk_min}, {Warrior, atk_max}, {Warrior, base_atk_min}, {Warrior, base_atk_max}, {Warrior, atk_inc},
    {Mage, matk_min}, {Mage, matk_max}, {Mage, base_matk_min}, {Mage, base_matk_max}, {Mage, matk_inc},
    {Taoist, datk_min}, {Taoist, datk_max}, {Taoist, base_datk_min}, {Taoist, base_datk_max}, {Taoist, datk_inc},
};
// clang-format on

bool isIn(const Listed& s, AttrGroup group) { return group == All ? s.group != Pet : s.group == group; }
// Searches `low` alone, so the key must be one that stands there; atk_max would run off the end of
// the table. The first row with the key wins. Since the Pet rows come last and reuse earlier keys,
// a pet's max_hp counts as Normal and its critical as Special.
AttrGroup groupOf(Attr key) { return std::ranges::find(listed, key, &Listed::low)->group; }  // collect() takes all keys from `listed`
// Attributes missing from `ofOneJob` suit everyone. For a Mage, atk_min is refused because its
// only row names the Warrior, while matk_min and max_hp pass.
bool isForJob(Attr key, int job) {
  return std::ranges::none_of(ofOneJob, [&](auto& only) { return only.key == key && only.job != job; });
}
/// Differences of 0 or below are written without a percent sign.
std::string valueText(Attr key, double value) { return value > 0 ? dealTheAttrPercent(key, value) : std::to_string(i64(value)); }
/// "20-50", or "20" for an attribute without a second value. placeholder: stands in place of each value; "" leaves them out.
std::string rangeText(const AttrEntry& e, std::optional<std::string_view> placeholder) {
  // An unset placeholder means the real values, an empty one means no text at all, and any other
  // text replaces each number, so that a pair becomes "?-?" with "?".
  if (placeholder && placeholder->empty()) return "";
  const auto textOfOne = [&](double value) { return placeholder ? std::string(*placeholder) : valueText(e.key, value); };
  // Whether a second value is written depends on the number, not on the table. A pair whose high
  // value has come down to 0, say 20-50 less 5-50, is written as "15".
  return e.high != 0 ? textOfOne(e.low) + '-' + textOfOne(e.high) : textOfOne(e.low);
}

/// What a set has of an attribute or a pair; nothing if that isn't to be shown.
std::optional<AttrEntry> entryOf(const Attributes& set, const Listed& wanted, const AttrShow& show) {
  // A job of 0 in `show` stands for the player's own job.
  const auto isUsed = [&](Attr key) { return show.ignoreJob || isForJob(key, show.job ? show.job : the<MainPlayData>().job); };
  // `single` is only a marker and must not be used to look into the set, so the high value is read
  // for real pairs only and is 0 otherwise.
  const bool isPair = wanted.high != single;
  const double low = set[wanted.low] * show.multi;
  const double high = isPair ? set[wanted.high] * show.multi : 0;
  const bool hasLow = low > 0 && isUsed(wanted.low);
  // Normally the low value decides, and a pair of 0-50 is hidden. forceShow lets it through as
  // "0-50". Single attributes never pass this way, as their high value is 0.
  const bool showsOnlyHigh = show.forceShow && high > 0 && isUsed(wanted.high);
  if (!hasLow && !showsOnlyHigh) return {};
  // The entry is filed under the lower key even if only the high value led to it, because
  // groupOf() finds no other.
  return AttrEntry{wanted.low, wanted.name, low, high};
}
/// Adds up the sets. With isSub, all others are taken away from the first one that has the attribute.
AttrEntries collect(std::span<const Found<Attributes>> sets, const AttrShow& show) {
  // The sign applies from the second entry on; the first is taken over as it is. With isSub, 20-50
  // and then 5-10 give 15-40, so the order of the sets matters.
  const double sign = show.isSub ? -1 : 1;
  AttrEntries entries;
  // The table is the outer loop, so the lines come in its order, whichever set brings an attribute
  // first.
  for (auto& wanted : listed) {
    // When All is asked for, every row but the pets' passes. The rows of combined attacks are
    // marked All themselves, so they appear in that case only.
    if (!isIn(wanted, show.group)) continue;
    std::optional<AttrEntry> sum;
    // Empty sets are passed over, and so is a set in which entryOf() finds nothing to show. With
    // isSub, an attribute that the first set lacks thus starts at the next set that has it, with a
    // positive value.
    for (auto& set : sets) {
      const auto entry = set ? entryOf(*set, wanted, show) : std::nullopt;
      if (!entry) continue;
      if (!sum) {
        sum = entry;
        continue;
      }
      sum->low += sign * entry->low;
      sum->high += sign * entry->high;
    }
    // A sum of 0 or below is kept. After a subtraction the line then shows the loss, such as
    // "-30", instead of vanishing.
    if (sum) entries.push_back(*sum);
  }
  return entries;
}
// Colours, stars and placeholders take effect in the inner call, line breaks and the icon of is_up
// in the outer one; both need the same `show`.
std::string linesOf(const AttrEntries& entries, const AttrShow& show) {
  return formatTheStrTabToStr(formatTheAttrTabToStrTab(entries, show), show);
}
/// The lines in the form of older windows, which have colours of their own.
std::string linesForOlderWindows(const AttrEntries& entries, const AttrShow& show, std::string_view colorName,
                                 std::string_view colorValue) {
  // The order settles who wins: the window's colours replace the defaults passed in, and the green
  // of is_up replaces even the window's colour for values.
  if (!show.colorName.empty()) colorName = show.colorName;
  if (!show.colorValue.empty()) colorValue = show.colorValue;
  if (show.is_up) colorValue = "#00ff00";
  std::vector<std::string> lines;
  for (auto& e : entries)
    lines.push_back(text("<font color =%s>%s</font><font color=%s>%s%s</font>", colorName, e.name, colorValue, rangeText(e, show.noValue),
                         show.is_up ? "<img valign='center' align = right ></img>" : ""));
  // Only noBr is handed on. The lines already have their image for is_up, and passing the whole
  // `show` would add a second one to each.
  return formatTheStrTabToStr(lines, {.noBr = show.noBr});
}
}  // namespace

// Whole percentages lose their decimals and others get two: 1200 becomes "12%", 1250 "12.50%" and
// 50 "0.50%". An attribute outside `percentages` is cut to a whole number without a sign, so 1250
// of critical_damage stays "1250".
std::string dealTheAttrPercent(Attr key, double value) {
  if (std::ranges::find(percentages, key) == std::end(percentages)) return std::to_string(i64(value));
  constexpr double percent = 100;  // the value is in hundredths of a percent
  // What is left above the last whole percent: 1250 - 12 * 100 = 50. Rounding down rather than
  // towards 0 keeps this from being negative for values below 0.
  const double fraction = value - std::floor(value / percent) * percent;
  if (fraction <= 0) return std::to_string(i64(value / percent)) + '%';
  return text("%.2f%%", value / percent);
}

// Wraps the one set so that it takes the same path as several. With nothing to add or take away,
// isSub has no effect here.
AttrEntries getTheAttrFormatTable(const Attributes& set, const AttrShow& show) {
  const Found<Attributes> one = &set;
  return collect({&one, 1}, show);
}
AttrEntries getTheAttrFormatTable(i64 id, const AttrShow& show) { return getTheAttrFormatTableByKeys({&id, 1}, show); }
// The sets keep the order of the ids, so with isSub the first id is the one from which the others
// are subtracted. A lookup that comes back empty stays in the list, and collect() skips it.
AttrEntries getTheAttrFormatTableByKeys(std::span<const i64> ids, const AttrShow& show) {
  std::vector<Found<Attributes>> sets;
  for (i64 id : ids) sets.push_back(getAttributeData(id, show.job));
  return collect(sets, show);
}

std::vector<std::string> formatTheAttrTabToStrTab(const AttrEntries& entries, const AttrShow& show) {
  constexpr int ratesByStar[] = {100, 110, 120, 130};
  // The star level is also the index, so it has to be kept within the four rates; more than 3
  // stars count as 3.
  const double rate = ratesByStar[within(show.starLv, 0, 3)] / 100.0;
  // Rounds to the nearest whole number: with 2 stars, 33 * 1.2 = 39.6 becomes 40. Without stars
  // the value stays exactly as collected.
  const auto scaled = [&](double value) { return show.starLv > 0 ? std::floor(value * rate + 0.5) : value; };
  std::vector<std::string> lines;
  // Works on a copy of each entry. The caller may format the same entries twice, as
  // getTheNameAndTheValue() does, and the stars must not be applied on top of each other.
  for (auto e : entries) {
    const AttrGroup group = groupOf(e.key);
    const bool isOfCombinedAttacks = group == All;
    // Elements share the look of special attributes. Combined attacks do so only with
    // keepsSpecial; otherwise they look like normal ones.
    const bool isSpecial = group == Special || group == Element || (isOfCombinedAttacks && show.keepsSpecial);
    e.low = scaled(e.low);
    // A missing second value survives this: 0 scales to 0, so rangeText() still writes a single
    // number.
    e.high = scaled(e.high);
    // noName and noValue are texts that stand in place of every name and value
    const auto name = show.noName ? std::string(*show.noName) : text("%s%s", show.pretxt, e.name);
    std::string_view ofName = isSpecial ? "#cf44e8" : "#b4b08f";
    std::string_view ofValue = isSpecial ? "#1ccd39" : "#dad9ca";
    // Normal lines always take the window's colours. Special ones take them only without
    // keepsSpecial, which protects their own purple and green.
    const bool isRecoloured = !isSpecial || !show.keepsSpecial;
    if (isRecoloured && !show.colorName.empty()) ofName = show.colorName;
    if (isRecoloured && !show.colorValue.empty()) ofValue = show.colorValue;
    lines.push_back(text("<font color='%s'>%s</font><font color='%s'>%s</font>", ofName, name, ofValue, rangeText(e, show.noValue)));
  }
  return lines;
}
// The break goes in front of every line but the first, so the text doesn't end with one. The icon
// of is_up follows each line, the last included.
std::string formatTheStrTabToStr(const std::vector<std::string>& lines, const AttrShow& show) {
  std::string all;
  for (auto& line : lines) {
    if (!all.empty() && !show.noBr) all += "<br/>";
    all += line;
    if (show.is_up) all += text("<img src =%s valign='center' align = right ></img>", show.up_icon);
  }
  return all;
}
/// Deals the lines out to the columns, one after the other. Long lines aren't wrapped.
std::vector<std::vector<std::string>> getAttrStrTabWithWrap(const std::vector<std::string>& lines, size_t columns) {
  std::vector<std::vector<std::string>> all(columns);
  // Five lines in two columns give the first, third and fifth to one and the second and fourth to
  // the other. `columns` must not be 0, since the remainder would be undefined.
  for (size_t i = 0; i < lines.size(); ++i) all[i % columns].push_back(lines[i]);
  return all;
}

// The number beside the text is that of the attributes shown, which tells a caller how many rows
// to make room for, even when noBr leaves no breaks to count.
AttrText getTheAttrFormatStr(std::span<const i64> ids, const AttrShow& show) {
  const auto lines = formatTheAttrTabToStrTab(getTheAttrFormatTableByKeys(ids, show), show);
  return {formatTheStrTabToStr(lines, show), lines.size()};
}
// Splits off the special attributes into the second text. Elements and combined attacks stay in
// the first one, along with the normal attributes.
TwoTexts getTheTwoAttrFormatStr(i64 id, const AttrShow& show) {
  AttrEntries others = getTheAttrFormatTable(id, show);
  // The partition is stable to keep the table's order in both texts. `found` is the rear part,
  // where the special ones now stand; it has to be copied before the erase makes it invalid.
  const auto found = std::ranges::stable_partition(others, [](auto& e) { return groupOf(e.key) != Special; });
  const AttrEntries special(found.begin(), found.end());
  others.erase(found.begin(), found.end());
  AttrShow inOwnColours = show;
  // With no colours given, the special lines fall back on the defaults of
  // formatTheAttrTabToStrTab(), whatever the window chose for the rest.
  inOwnColours.colorName = inOwnColours.colorValue = {};
  return {linesOf(others, show), linesOf(special, inOwnColours)};
}
/// Returns a text with the names, and one with the values. Each has a line for every attribute.
TwoTexts getTheNameAndTheValue(std::span<const i64> ids, const AttrShow& show) {
  // Each copy drops the placeholder for the half that it shows and blanks the other half, unless
  // the caller has set a placeholder for that one, which then stays.
  AttrShow onlyNames = show;
  onlyNames.noName.reset();
  if (!onlyNames.noValue) onlyNames.noValue = "";  // leaves out the values
  AttrShow onlyValues = show;
  onlyValues.noValue.reset();
  if (!onlyValues.noName) onlyValues.noName = "";  // leaves out the names
  // Collected once and formatted twice, so line n of the names always belongs to line n of the
  // values.
  const auto entries = getTheAttrFormatTableByKeys(ids, show);
  return {linesOf(entries, onlyNames), linesOf(entries, onlyValues)};
}
/// Alternate lines, for two columns.
TwoTexts getTherAttrByAttrIds(std::span<const i64> ids, const AttrShow& show) {
  // Of three attributes, the first and third go to the left text and the second to the right.
  const auto columns = getAttrStrTabWithWrap(formatTheAttrTabToStrTab(getTheAttrFormatTableByKeys(ids, show), show), 2);
  const auto joined = [](const std::vector<std::string>& lines) {
    std::string all;
    // Every line ends with a break here, the last too, and noBr and is_up play no part in the
    // joining.
    for (auto& line : lines) all += line + "<br/>";
    return all;
  };
  return {joined(columns[0]), joined(columns[1])};
}
/// All attributes but one, and that one alone.
TwoTexts getTheAttrHideFormatStr(i64 id, Attr hideKey, const AttrShow& show) {
  auto entries = getTheAttrFormatTable(id, show);
  // Hiding atk_min takes the whole pair away, whereas atk_max matches no entry. If the key isn't
  // among the entries, the second text is empty.
  const auto hidden = std::ranges::stable_partition(entries, [&](auto& e) { return e.key != hideKey; });
  const AttrEntries apart(hidden.begin(), hidden.end());
  entries.erase(hidden.begin(), hidden.end());
  return {linesOf(entries, show), linesOf(apart, show)};
}

/// The normal attributes of an id as older windows colour them.
std::string getAttributeDest(i64 id, const AttrShow& show) {
  // The copy decides only what is collected. The lines are made from the caller's `show`, of which
  // this path uses the colours, noValue, noBr and is_up; stars and pretxt have no effect.
  AttrShow asked = show;
  asked.group = Normal;
  asked.forceShow = true;
  return linesForOlderWindows(getTheAttrFormatTable(id, asked), show, "#b9ad9f", "#ece8df");
}
/// The special attributes of an id as older windows colour them.
std::string getSpeciallAttributeDest(i64 id, const AttrShow& show) {
  AttrShow asked = show;
  asked.group = Special;
  // Attributes that belong to one job, such as atk_inc, are listed here for players of every job.
  asked.ignoreJob = true;
  return linesForOlderWindows(getTheAttrFormatTable(id, asked), show, "#1ccd39", "#cf44e8");
}
/// Lines that explain the attributes of combined attacks; all grey while these are not active (isNotAct).
std::string getHjAttrFormatTableByKeys(i64 id, int job, bool isNotAct, bool isSuit) {
  constexpr std::string_view grey = "#6C6C6C";
  const std::string_view ofName = isNotAct ? grey : "#ea3eff";
  const std::string_view ofValue = isNotAct ? grey : "#00ff00";
  // isSuit matters only while the attributes are active, because grey comes first.
  const std::string_view ofOtherWords = isNotAct ? grey : isSuit ? "#b7b78e" : "#dad9ca";
  std::string all;
  // Everything but the job keeps the defaults of AttrShow. Entries without a text in `combined`
  // add nothing, so an id without such attributes gives an empty string. A value of 250 for
  // hj_pvp_inc reads "2.50%", while hj_pvp_dmg is written as a plain number.
  for (auto& e : getTheAttrFormatTable(id, {.job = job}))
    for (auto& c : combined)
      if (c.key == e.key) all += textOf(c.format, ofName, ofOtherWords, ofValue, valueText(e.key, e.low), ofOtherWords);
  return all;
}
