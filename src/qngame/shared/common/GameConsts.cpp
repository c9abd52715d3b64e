/*
 * Turns numbers of jobs, camps, sponsorship tiers and money into names or icons, and scales
 * experience awards by level. A job, camp, tier or money code that isn't known gives an empty text
 * or no value, not an error.
 */
#include "qngame/shared/common/GameConsts.h"

#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/ItemData.h"

std::string_view JOB_NAME(i64 job) { return job == Warrior ? "战士" : job == Mage ? "法师" : job == Taoist ? "道士" : ""; }

std::string_view KFCAMP_NAME(i64 camp) { return camp == 101 ? "大秦" : camp == 102 ? "大汉" : camp == 103 ? "大唐" : ""; }
std::string_view TQ_NAME_DEFINT(i64 tier) {
  // Tiers count from 1, so tier 1 is the first name.
  constexpr std::string_view names[] = {"青铜令", "白银令", "黄金令", "王侯令", "帝王令"};
  return hasPlace(names, tier) ? nth(names, tier) : "";
}

std::string Money_Name(Money money) { return getItemName(money); }
std::string AWARD_ICON(i64 award_type) { return award_type > 0 && award_type < TASK_PRIZE_TYPE_ITEM ? getItemIcon(award_type) : ""; }
/// Panels, buttons and effects name money by codes of their own, of which each money has two.
std::optional<Money> moneyOfCode(i64 code) {
  switch (code) {
    case 0:
    case 5: return Diamond;
    case 1:
    case 3: return YuanBao;
    case 2:
    case 4: return GoldCoin;
    default: return {};
  }
}
// At level 50 an award of 1 becomes 5000 experience. Levels below 1 count as 1, which gives 100.
i64 AWARD_COUNT(i64 award_type, i64 level) {
  const bool grows = award_type == TASK_PRIZE_TYPE_EXP || award_type == TASK_PRIZE_TYPE_HERO_EXP;
  return grows ? std::max<i64>(1, level) * 100 : 1;
}
i64 AWARD_COUNT(i64 award_type) { return AWARD_COUNT(award_type, the<MainPlayData>().level); }
