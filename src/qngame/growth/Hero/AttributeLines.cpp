/*
 * Holds the table of attribute lines and turns one of them, with a character's data, into the
 * texts and bar values that a window shows. The form of a line decides the path: an attack line
 * hands over to the line of the character's job, while pairs, bars, ranges and single values are
 * each put together in their own way. Values are looked up by the attribute's name, and only bars
 * can also read the numbers that the server sends.
 */
#include "qngame/growth/Hero/AttributeLines.h"

#include "core/ui/format.h"
#include "qngame/shared/character/AttributeText.h"

// clang-format off
static constexpr AttributeLine lines[] = {
    {"生  命  值：", "max_hp", "", AttributeLine::Bar, ROLEATTRIB_HP, ROLEATTRIB_MAX_HP},
    {"魔  法  值：", "max_mp", "", AttributeLine::Bar, ROLEATTRIB_MP, ROLEATTRIB_MAX_MP},
    {"内  力  值：", "max_sp", "", AttributeLine::Bar, ROLEATTRIB_SP, ROLEATTRIB_MAX_SP},
    {"", "", "", AttributeLine::Attack}, {"物理防御：", "def_min", "def_max"},
    {"魔法防御：", "mdef_min", "mdef_max"}, {"命       中：", "hit", "flee", AttributeLine::Pair}, {"内力攻击：", "sp_atk"},
    {"内力减伤：", "sp_reduce"}, {"内力恢复：", "sp_recover"}, {"移动速度：", "move_speed"}, {"生命恢复：", "hp_recover"},
    {"魔法恢复：", "mp_recover"}, {"诅       咒：", "curse"}, {"幸       运：", "lucky"}, {"切割伤害：", "boss_holy_atk"},
    {"神圣伤害：", "holy_atk"}, {"神伤加成：", "holy_inc"}, {"Boss减免：", "boss_damage_derate"},
    {"Boss加成：", "boss_damage_deepen_percent"}, {"伤害减免：", "damage_derate_percent"}, {"伤害加成：", "damage_deepen"},
    {"PK   减免：", "pk_damage_derate_percent"}, {"PK   加成：", "pk_damage_deepen_percent"}, {"暴  击  率：", "critical"},
    {"暴击伤害：", "critical_damage"}, {"Boss暴击：", "mon_critical"}, {"Boss暴伤：", "mon_critical_damage"}, {"抗       暴：", "tenacity"},
    {"暴击加成：", "cri_deepen"}, {"暴击减免：", "cri_derate"}, {"会心几率：", "heart_beat_prob"}, {"会心伤害：", "heart_beat_damage"},
    {"会心抵抗：", "heart_beat_def"}, {"会心加成：", "heart_deepen"}, {"会心减免：", "heart_derate"}, {"致命几率：", "deadly_percent"},
    {"致命伤害：", "deadly_atk"}, {"致命抵抗：", "deadly_def_percent"}, {"致命加成：", "deadly_deepen"}, {"致命减免：", "deadly_derate"},
    {"格挡减免：", "block_derate"}, {"穿透几率：", "rift_percent"}, {"穿透伤害：", "rift_damage"}, {"穿透抵抗：", "rift_def"},
    {"穿透加成：", "rift_deepen"}, {"穿透减免：", "rift_derate"}, {"生命加成：", "hp_addition"}, {"攻击加成：", "atk_addition"},
    {"物防加成：", "def_addition"}, {"魔防加成：", "mdef_addition"}, {"内力加成：", "sp_addition"}, {"内攻加成：", "sp_atk_addition"},
    {"固定减伤：", "fixed_dmg_derate"}, {"怪伤免伤：", "boss_fixed_dmg_derate"}, {"战士压制：", "warr_sup"}, {"战士抵抗：", "warr_res"},
    {"法师压制：", "maga_sup"}, {"法师抵抗：", "maga_res"}, {"道士压制：", "priest_sup"}, {"道士抵抗：", "priest_res"},
    {"药品加成：", "medicinal_adj"}, {"物攻增加：", "atk_inc"}, {"魔攻增加：", "matk_inc"}, {"道攻增加：", "datk_inc"},
    {"物攻减免：", "atk_dec"}, {"魔攻减免：", "matk_dec"}, {"道攻减免：", "datk_dec"}, {"无视物防：", "def_ign"},
    {"无视魔防：", "mdef_ign"}, {"吸       血：", "suck_rate"}, {"吸血抑制：", "suck_res"}, {"合击伤害：", "hj_pvp_dmg"},
    {"合击怪伤：", "hj_pve_dmg"}, {"合击加成：", "hj_pvp_inc"}, {"合击对怪：", "hj_pve_inc"}, {"合击减免：", "hj_pvp_dec"},
};
// clang-format on
std::span<const AttributeLine> AttributeLine::all() { return lines; }
// The key must be in the table: the result of the search is dereferenced without a check. If a key
// occurred twice, the first line would win.
const AttributeLine& AttributeLine::of(std::string_view key) { return *std::ranges::find(lines, key, &AttributeLine::key); }

// A name that no attribute has counts as 0, so a line with such a key still shows something.
static double valueOf(std::string_view key, const CharacterData& who) {
  const auto attr = attrByName(key);
  return attr ? who.attributes[*attr] : 0;
}
// Only the bar is capped, not the text: 120 of 100 reads "120/100" while the bar is just full.
static AttributeShow barOf(std::string_view label, i64 now, i64 maximum) {
  return {.label = std::string(label),
          .text = text("%s/%s", now, maximum),
          .value = double(std::min(now, maximum)),
          .maximum = double(maximum)};
}
/// 1.50% becomes 1.5%, and 2.00% becomes 2%.
static std::string withoutZeros(std::string value) {
  // A value without a decimal point must leave here, or 10% would lose its zero and become 1%. The
  // point also stops the search for zeros below: "2.00" shrinks to "2." and then loses the point.
  if (!value.ends_with('%') || value.find('.') == value.npos) return value;
  value.pop_back();
  value.erase(value.find_last_not_of('0') + 1);
  if (value.ends_with('.')) value.pop_back();
  return value + '%';
}
AttributeShow AttributeLine::of(const CharacterData& who) const {
  // Comes first because an attack line has no attribute of its own. The chosen line has the form
  // Value, so this call of of() goes only one level deep.
  if (form == Attack) {
    constexpr AttributeLine attacks[] = {
        {"物理攻击：", "atk_min", "atk_max"}, {"魔法攻击：", "matk_min", "matk_max"}, {"道术攻击：", "datk_min", "datk_max"}};
    return nth(attacks, jobIndex(who.job)).of(who);
  }
  const double value = valueOf(key, who);
  // Must be tested before `highest` is taken for the end of a range, or hit and flee would read
  // like "12-34". Name and value both go into `label`, and `text` stays empty.
  if (form == Pair) return {.label = text("%s%s", label, i64(value)), .second = text("闪       避：%s", i64(valueOf(highest, who)))};
  if (form == Bar) {
    // A maximum of 0 counts as not sent. The attribute then stands on both sides: 500 gives
    // "500/500" and a full bar.
    const bool isSent = full != ROLEATTRIB_END && who.getAttr(full);
    if (isSent) return barOf(label, who.getAttr(has), who.getAttr(full));
    return barOf(label, i64(value), i64(value));
  }
  if (!highest.empty()) return {std::string(label), text("%s-%s", i64(value), i64(valueOf(highest, who)))};
  const auto attr = attrByName(key);
  // Only single values pass through the percent formatting; ranges and bars are cut to whole
  // numbers.
  return {std::string(label), attr ? withoutZeros(dealTheAttrPercent(*attr, value)) : "0"};
}
