#pragma once
#include "base/run.h"

/// Every attribute that tables may give. Their columns have short keys, which stand in Attributes.cpp: e7 for hp_addition.
enum class Attr : std::uint8_t {
  // clang-format off
  max_hp, max_mp, atk_min, atk_max, matk_min, matk_max, datk_min, datk_max, def_min, def_max, mdef_min, mdef_max, max_sp, sp_atk, sp_reduce,
  sp_recover, hit, flee, move_speed, hp_recover, mp_recover, curse, lucky, holy_atk, boss_holy_atk, holy_inc, boss_damage_derate,
  boss_damage_deepen_percent, damage_derate_percent, damage_deepen, pk_damage_derate_percent, pk_damage_deepen_percent, critical,
  critical_damage, mon_critical, mon_critical_damage, tenacity, cri_deepen, cri_derate, suck_rate, heart_beat_damage, heart_beat_def,
  heart_deepen, heart_derate, deadly_percent, deadly_atk, deadly_def_percent, deadly_deepen, deadly_derate, rift_percent, rift_damage,
  rift_def, rift_deepen, rift_derate, base_hp, base_atk_min, base_atk_max, base_matk_min, base_matk_max, base_datk_min, base_datk_max,
  base_def_min, base_def_max, base_mdef_min, base_mdef_max, base_sp, base_sp_atk, hp_addition, atk_addition, def_addition, mdef_addition,
  sp_addition, sp_atk_addition, fixed_dmg_derate, boss_fixed_dmg_derate, warr_sup, warr_res, maga_sup, maga_res, priest_sup, priest_res,
  medicinal_adj, atk_inc, matk_inc, datk_inc, atk_dec, matk_dec, datk_dec, def_ign, mdef_ign, suck_res, hj_pvp_dmg, hj_pve_dmg, hj_pvp_inc,
  hj_pve_inc, max_np, np_recover, palsy_dk, hj_pvp_dec, qg_inc, jx_atk, mx_atk, sx_atk, hx_atk, tx_atk, jx_def, mx_def, sx_def, hx_def,
  tx_def, jx_atk_zj, mx_atk_zj, sx_atk_zj, hx_atk_zj, tx_atk_zj, jx_def_zj, mx_def_zj, sx_def_zj, hx_def_zj, tx_def_zj,
  // clang-format on
};
inline constexpr size_t attrCount = size_t(Attr::tx_def_zj) + 1;

/// A set of attributes as players see them, but 3% are 300. An attribute that isn't set is 0.
class Attributes {
 public:
  i64 id = 0;  // the row from which the attributes were read
  double operator[](Attr a) const { return values[size_t(a)]; }
  double& operator[](Attr a) { return values[size_t(a)]; }
  Attributes operator+(const Attributes& other) const;
  Attributes operator*(double times) const;
  Attributes riseTo(const Attributes& later) const;  // by how much each attribute is higher in `later`; 0 where it isn't

 private:
  std::array<double, attrCount> values{};
};

/// The attributes of an id. If they differ by job, other tables name the id without a job: this finds the row for `job` (0: the player's).
Found<Attributes> getAttributeData(i64 id, int job = 0);
Attributes sumOfAttributes(std::span<const i64> ids, int job = 0);

std::string_view getAtttributeZMKey(Attr a);                // "a1" for boss_damage_derate
std::optional<Attr> attrByName(std::string_view longName);  // by the attribute's name above, as some tables and messages have it
/// The attributes that a table or a message names by this number: 1 for max_hp and so on, 201 to 203 for both ends of the attack of
/// warriors, mages and taoists. None if there is no such number.
std::vector<Attr> attributesOfType(i64 type);
double getAttributeShowValue2(Attr a, double stored);  // turns a value of tables and messages into the one that players see

/// The combat power that a set of attributes gives to a job (0: the player's). Percentages count by what they add to the player's
/// attributes.
i64 fightCapacity(const Attributes& set, int job = 0, double times = 1);
/// Percentages count by what they add to `base`.
i64 fightCapacity(const Attributes& set, const Attributes& base, int job = 0, double times = 1);
i64 fightCapacity(i64 id, int job = 0, double times = 1);
