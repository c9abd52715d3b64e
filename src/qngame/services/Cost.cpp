#include "qngame/services/Cost.h"
#include "qngame/services/BagController.h"

std::string shortNumber(i64 n) {
  const auto with = [n](i64 unit, const char* sign) {
    const i64 tenths = n / (unit / 10);
    return text("%s%s%s", tenths / 10, tenths % 10 ? text(".%s", tenths % 10) : "", sign);
  };
  return n >= 100000000 ? with(100000000, "亿") : n >= 10000 ? with(10000, "万") : std::to_string(n);
}
Cost Cost::item(i64 type, i64 num) { return {the<BagController>().getItemCount(type), num}; }
