#include "qngame/screen/Login/NewRole.h"

#include "base/texts.h"
#include "core/ui/format.h"

/// As many columns as there is room for above a head. A Chinese letter takes two.
static constexpr i64 widestName = 16;
static i64 columnsOf(std::string_view text) {
  i64 columns = 0;
  for (auto letter : StringToTable(text)) columns += letter.size() > 1 ? 2 : 1;
  return columns;
}
Can canBeNamed(std::string_view name) {
  if (name.empty()) return "请输入名字";
  if (columnsOf(name) > widestName) return text("名字太长，最多%s个汉字或%s个字母", widestName / 2, widestName);
  if (!isName(name)) return "名字里不能有 < > & 和看不见的符号";
  if (!isNameAllowed(name)) return "名字里有不允许使用的词，请换一个";
  return {};
}
