/*
 * Writes the texts with which lists show a goal: its name, and the player's progress beside the
 * required value. Both functions choose by req_type and work only on the TargetTexts they are
 * given, so the caller fills in haveValue first.
 */
#include "qngame/shared/TargetTask/TargetTaskController.h"

#include "core/data/config.h"
#include "core/ui/format.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/EquipController.h"

static const Controller<TargetTaskController> controller{181};
static const Told<s2c::online_today> online;

TargetTaskController::TargetTaskController() { receive<&TargetTaskController::count_type_info>(); }

// ---- texts ----

std::string TargetTaskController::getTheHaveValueDes(const TargetTexts& goal) const {
  // One formatter writes both halves, so they look alike: 3 of 5 grades become "3阶/5阶", and in the
  // default case "3/5".
  const auto both = [&](auto format) { return text("%s/%s", format(goal.haveValue), format(goal.req_value)); };
  switch (goal.req_type) {
    case TARGET_LEVEL: return both(getReqLevelStr);
    case TARGET_MOUNT_GRADE:
    case TARGET_WING_GRADE: return both([](i64 grade) { return text("%s阶", grade); });
    case TARGET_POWER:
    case TARGET_HERO_POWER: return both([](i64 power) { return getFormatNum(power); });
    default: return both([](i64 n) { return n; });
  }
}
std::string TargetTaskController::getTheReqValueDes(const TargetTexts& goal) const {
  // This type lies beyond the table of names, and its text needs two numbers, the count of kills
  // and the level of the bosses.
  if (goal.req_type == killsOfLevel) return text("击杀%s数量%s等级的BOSS", goal.req_value, goal.req_value2);
  // A name's place, counted from 1, is its type number. Inserting a name in the middle would shift
  // all later ones.
  constexpr std::string_view names[] = {
      "角色等级",       "勇闯天关",         "坐骑等级",         "翅膀等级",     "内功等级",     "加入行会",       "绝学等级",
      "次日登录或VIP1", "绝学阶数",         "强化最低等级",     "坐骑阶数",     "角色境界",     "英雄境界",       "魂石总等级",
      "英雄武魂等级",   "成就等级",         "转职等级",         "角色战力",     "王者段位",     "英雄塔层数",     "强化总等级",
      "注灵最低等级",   "角色转生",         "完成任务",         "首次占领皇城", "累计登录",     "击杀个人BOSS",   "英雄战力",
      "勋章阶数",       "学习技能",         "基础技能总等级",   "收集道具",     "神兵阶数",     "神甲阶数",       "穿戴热血神装",
      "技能进阶",       "学习神技",         "角色神装收集",     "英雄神装收集", "今日在线时长", "注灵总等级",     "英雄神兵神甲",
      "穿戴英雄神器",   "穿戴热血神装",     "穿戴热血神饰",     "穿戴神兵神甲", "佩戴特戒",     "翅膀阶数",       "英雄神器阶数",
      "神力等级",       "穿戴英雄转生装备", "穿戴坐骑副装",     "穿戴翅膀副装", "穿戴铭文",     "英雄转生",       "穿戴合击神装",
      "翅膀血脉",       "英雄翅膀阶数",     "英雄等级",         "开启宝箱",     "英雄武魂阶数", "英雄经脉总等级", "兑换次数",
      "领取超级经验玉", "每日活跃度",       "今日充值钻石",     "挖掘藏宝图",   "商城购买",     "穿戴基础装备",   "穿戴角色神装",
      "寻宝次数",       "穿戴生肖装备",     "官职等级",         "坐骑血脉",     "佩戴特戒",     "开启聚宝盆",     "穿戴角色神器",
      "消耗历练",       "穿戴红色翅膀副装", "穿戴红色坐骑副装", "穿戴轮回装备", "角色神器阶数", "穿戴热血饰品",   "使用金色藏宝图",
      "铭文满级套装",   "高爆BOSS奖励",     "轮回等级",         "王者之路章节",
  };
  // Catches a missing or surplus name when a type is added, but not two names in the wrong order.
  static_assert(std::size(names) == TARGET_LORD_ROAD_CHAPTERS);
  // Keeps nth() within the table; a type outside the range gets the text for developers.
  if (goal.req_type >= TARGET_LEVEL && goal.req_type <= TARGET_LORD_ROAD_CHAPTERS) return std::string(nth(names, goal.req_type));
  return "TargetTask模块添加显示规则";  // tells developers that a new type of goal has no name here
}
