#pragma once
#include "qngame/shared/character/Attributes.h"

/// Turns attributes into text for windows, in three steps: getTheAttrFormatTable() lists them in the order in which windows show them,
/// formatTheAttrTabToStrTab() makes a coloured line of each, and formatTheStrTabToStr() joins these lines.

enum class AttrGroup { All, Normal, Special, Element, Pet };

/// An attribute, or a pair such as the least and greatest attack.
struct AttrEntry {
  Attr key;
  std::string_view name;  // the attribute's name with a colon
  double low = 0, high = 0;
};
using AttrEntries = std::vector<AttrEntry>;

/// How to show attributes. Each function below uses the fields that concern it.
struct AttrShow {
  int job = 0;  // shows what this job uses; 0: the player's job
  AttrGroup group = AttrGroup::All;
  bool forceShow = false;  // also shows a pair of which only the maximum is set
  bool ignoreJob = false;  // also shows what only other jobs use
  bool isSub = false;      // shows the first id minus the others, not their sum
  double multi = 1;
  std::string_view colorName = {}, colorValue = {};           // instead of the group's own colours
  bool keepsSpecial = false;                                  // whether colorName and colorValue are for ordinary attributes alone
  std::optional<std::string_view> noName = {}, noValue = {};  // shown in place of every name or value; "" leaves them out
  std::string_view pretxt = {};                               // text before each name
  int starLv = 0;                                             // the stars of a piece: each of the first three raises its values by a tenth
  bool noBr = false, is_up = false;                           // noBr: no line breaks; is_up: an arrow behind each line
  std::string_view up_icon = "a_hzbs.png";
};

/// "15%", "15.50%" or "12": percentages are held in hundredths.
std::string dealTheAttrPercent(Attr key, double value);

AttrEntries getTheAttrFormatTable(const Attributes& set, const AttrShow& show = {});
AttrEntries getTheAttrFormatTable(i64 id, const AttrShow& show = {});
AttrEntries getTheAttrFormatTableByKeys(std::span<const i64> ids, const AttrShow& show = {});

/// A line for each entry, in their order.
std::vector<std::string> formatTheAttrTabToStrTab(const AttrEntries& entries, const AttrShow& show = {});
std::string formatTheStrTabToStr(const std::vector<std::string>& lines, const AttrShow& show = {});
std::vector<std::vector<std::string>> getAttrStrTabWithWrap(const std::vector<std::string>& lines, size_t columns);

struct AttrText {
  std::string text;
  size_t lines = 0;
  operator const std::string&() const { return text; }
};
AttrText getTheAttrFormatStr(std::span<const i64> ids, const AttrShow& show = {});
inline AttrText getTheAttrFormatStr(i64 id, const AttrShow& show = {}) { return getTheAttrFormatStr(std::span(&id, 1), show); }

struct TwoTexts {
  std::string first, second;
};
TwoTexts getTheTwoAttrFormatStr(i64 id, const AttrShow& show = {});  // the normal attributes, and the special ones in their own colours
TwoTexts getTheNameAndTheValue(std::span<const i64> ids, const AttrShow& show = {});  // names and values, for two labels side by side
TwoTexts getTherAttrByAttrIds(std::span<const i64> ids, const AttrShow& show = {});   // alternate lines, for two columns
TwoTexts getTheAttrHideFormatStr(i64 id, Attr hideKey, const AttrShow& show = {});    // all attributes but one, and that one alone

/// The normal and the special attributes of an id as older windows colour them.
std::string getAttributeDest(i64 id, const AttrShow& show = {});
std::string getSpeciallAttributeDest(i64 id, const AttrShow& show = {});
/// Lines that explain the attributes of combined attacks; grey while these are not active.
std::string getHjAttrFormatTableByKeys(i64 id, int job, bool isNotAct = false, bool isSuit = false);
