/*
 * Turns game codes into what the screen shows: names, picture files, amounts and the placing of
 * models. Money names and pictures are both looked up in one table, so a new currency needs a
 * single row there. Lookups that find nothing give an empty text or an empty optional instead of
 * failing.
 */
#include "qngame/services/GameConsts.h"

#include "base/run.h"
#include "qngame/services/CharacterData.h"

std::string_view JOB_NAME(i64 job) { return job == Warrior ? "战士" : job == Mage ? "法师" : job == Taoist ? "道士" : ""; }

namespace {
struct MoneyFacts {
  Money money;
  std::string_view name, picture;
};
constexpr MoneyFacts moneys[] = {{YuanBao, "元宝", "money_yuanbao.png"}, {GoldCoin, "金币", "money_gold.png"},
                                 {Diamond, "钻石", "money_diamond.png"}, {Badge, "龙纹", "money_badge.png"},
                                 {Honor, "荣誉", "money_honor.png"},     {Merit, "功勋", "money_merit.png"}};
}  // namespace
std::string_view Money_Name(Money money) {
  const auto m = std::ranges::find(moneys, money, &MoneyFacts::money);
  return m == std::end(moneys) ? "" : m->name;
}
std::string_view AWARD_BG_ICON(i64 money_or_item) {
  // Compared as i64, because the argument may be an item number that matches no Money value; it
  // then gets "".
  const auto m = std::ranges::find(moneys, money_or_item, [](auto& m) { return i64(m.money); });
  return m == std::end(moneys) ? "" : m->picture;
}
std::string_view AWARD_ICON(i64 award_type) { return award_type == TASK_PRIZE_TYPE_EXP ? "award_exp.png" : AWARD_BG_ICON(award_type); }
std::optional<Money> moneyOfCode(i64 code) {
  switch (code) {
    case 0:
    case 5: return Diamond;
    case 1:
    case 3: return YuanBao;
    case 2: return GoldCoin;
    default: return {};
  }
}
// Experience grows with the level, counted as at least 1: level 0 gives 100, level 30 gives 3000.
// Other awards count 1.
i64 AWARD_COUNT(i64 award_type) { return award_type == TASK_PRIZE_TYPE_EXP ? std::max<i64>(1, the<MainPlayData>().level) * 100 : 1; }
ScreenPlace getEffectFPX(i64, ModelFrame frame) {
  switch (frame) {
    case FPX_HORSE_VIEW: return {0, -40, 1};
    case FPX_HORSEHUAN_VIEW: return {0, -40, 0.9};
    case FPX_WING_VIEW: return {0, 20, 1};
    case FPX_WINGHUAN_VIEW: return {0, 20, 0.9};
    case FPX_PET_VIEW: return {0, -20, 1};
  }
  return {};
}
