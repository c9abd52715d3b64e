/*
 * Finds attribute records in a table and turns them into lines of text or into one sum. The
 * functions that take an id and a job all rest on getAttributeDataById, and a missing record gives
 * them an empty text or 0.
 */
#include "qngame/services/Attributes.h"
#include "core/config.h"

namespace {
struct AttributeData {
  i64 id, max_hp, atk_min, atk_max;
};
}  // namespace

std::optional<Attributes> getAttributeDataById(i64 id, int job) {
  const auto rows = table<AttributeData>();
  // The plain id wins over those made from the job: id 5 with job 2 tries 5, 2005, 20005 and then
  // 7.
  for (i64 variant : {id, id + job * 1000, id + job * 10000, id + job})
    if (auto r = rows.find(variant)) return Attributes{{{"max_hp", r->max_hp}, {"atk_min", r->atk_min}, {"atk_max", r->atk_max}}};
  return {};
}
std::vector<std::string> attributeLines(const Attributes& a, Show show) {
  std::vector<std::string> lines;
  for (auto& [name, value] : a.values) {
    const std::string label = show == Show::ValuesOnly || show == Show::ZerosOnly ? "" : name;
    const std::string shown = show == Show::NamesOnly ? "" : show == Show::Values || show == Show::ValuesOnly ? std::to_string(value) : "0";
    // A value of 0 or less gives no line, whatever the mode.
    if (value > 0) lines.push_back(label + shown);
  }
  return lines;
}
std::string getTheAttrFormatStr(i64 id, int job, Show show) {
  std::string all;
  if (auto a = getAttributeDataById(id, job))
    for (auto& l : attributeLines(*a, show)) all += (all.empty() ? "" : "<br/>") + l;
  return all;
}
TwoTexts getTheTwoAttrFormatStr(i64 id, int job) { return {getTheAttrFormatStr(id, job), ""}; }  // no special ones in this sketch
i64 fightCapacity(i64 id, int job) {
  i64 sum = 0;
  if (auto a = getAttributeDataById(id, job))
    for (auto& [name, value] : a->values) sum += value;
  return sum;
}
