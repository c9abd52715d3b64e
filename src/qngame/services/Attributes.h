/*
 * Declares a set of named numbers that can be added and multiplied, and the functions that fetch
 * such a set and format it.
 */
#pragma once
#include "qngame/services/GameConsts.h"

/// Attribute records: the least of what the views of this sketch ask for.
struct Attributes {
  std::map<std::string, i64> values;
  Attributes operator+(const Attributes& o) const {
    Attributes sum = *this;
    // A name that only the other set has starts from 0 here, so the sum holds the names of both.
    for (auto& [k, v] : o.values) sum.values[k] += v;
    return sum;
  }
  Attributes operator*(i64 n) const {
    Attributes m = *this;
    for (auto& [k, v] : m.values) v *= n;
    return m;
  }
};
// For max_hp = 12 the modes give, in this order: max_hp12, max_hp0, max_hp, 12 and 0.
enum class Show { Values, Zeros, NamesOnly, ValuesOnly, ZerosOnly };
std::optional<Attributes> getAttributeDataById(i64 id, int job);
std::vector<std::string> attributeLines(const Attributes& a, Show show = Show::Values);
std::string getTheAttrFormatStr(i64 id, int job, Show show = Show::Values);
struct TwoTexts {
  std::string normal, special;
};
TwoTexts getTheTwoAttrFormatStr(i64 id, int job);
i64 fightCapacity(i64 id, int job);
