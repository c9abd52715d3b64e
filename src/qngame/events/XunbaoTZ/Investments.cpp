#include "qngame/events/XunbaoTZ/Investments.h"

#include "core/ui/reddot.h"
#include "qngame/events/XunbaoTZ/XunbaoTZController.h"
#include "qngame/shared/character/Days.h"

static const Controller<XunbaoTZController> controller{220};
static constexpr bool isUrgent = true;
/// Reminds the player to take the rebate of a regular plan, which is lost at midnight.
static const HudNotice rebate{ChatViewTips::rebate, "每日投资", "XunbaoTzView1", [] { return the<XunbaoTZController>().checkXbTzRed(); },
                              isUrgent};

XunbaoTZController::XunbaoTZController() {
  using Me = XunbaoTZController;
  redDots<&Me::checkXbTzRed, &Me::checkXbTzRed2, &Me::checkXbYlRed>(this);
}

/// Whether the player can take the plan's rebate of that day now, if they haven't taken it yet.
static bool paysFor(const Plan& plan, i64 day) {
  if (!plan.isBought) return false;
  const bool paysMissedDays = plan.isLast;  // all plans but the last in the list pay only on the day itself
  if (paysMissedDays) return day <= plan.day;
  return plan.isOpen && day == plan.day;
}
Investments::Investments(const PlayerFacts& who) {
  const auto& all = literalOrEmpty<std::vector<PlanConf>>("XunbaoTZ", "XUNBAO_TZ_DATA");
  const Numbers& numbers = who.numbers(MODULE_TYPE_INVESTMENT);
  for (auto& c : all) {
    const i64 date = numbers[c.id];
    const i64 length = i64(c.list.size());
    const i64 openDay = who.openDay();
    const i64 planDay = date ? getPassDay(date, who) : 1;
    Plan plan{.conf = &c, .isBought = date != 0, .isLast = &c == &all.back(), .day = within(planDay, 1, std::max<i64>(length, 1))};
    const bool isForSale = c.min_limit_open_start_day <= openDay && openDay <= c.max_limit_open_start_day;
    plan.isOpen = plan.isBought ? planDay <= length : isForSale;
    for (i64 day = 1; day <= length; ++day) plan.days.push_back(claimOf(paysFor(plan, day), numbers.claimed(takenDaysKey(c.id), day)));
    plans.push_back(std::move(plan));
  }
}
std::vector<Plan> Investments::getTzListData() const {
  std::vector<Plan> open;
  for (auto& plan : plans)
    if (plan.isOpen && !plan.isLast) open.push_back(plan);
  return open;
}

HuntGifts::HuntGifts(const PlayerFacts& who) : draws(who.numbers(MODULE_TYPE_XBXT_DATA)[HUNT_DRAWS]) {
  const i64 today = who.openDay();
  const auto isNow = [today](auto& p) { return p.min_limit_open_start_day <= today && today <= p.max_limit_open_start_day; };
  const auto& periods = literalOrEmpty<std::vector<GiftPeriod>>("XunbaoTZ", "XUNBAO_YL_DATA");
  const auto current = std::ranges::find_if(periods, isNow);
  if (current == periods.end()) return;
  period = &*current;
  for (auto& gift : period->list)
    gifts.push_back({&gift, claimOf(draws >= gift.times, who.numbers(MODULE_TYPE_XBXT_DATA).claimed(HUNT_GIFTS_TAKEN, gift.id))});
}
/// The list ends with the gifts at the player's next milestone. Once their draws reach it, those up to the following one appear, too. A
/// stage without milestones shows all gifts at once.
std::vector<HuntGifts::Gift> HuntGifts::listed() const {
  const List& milestones = entryOrEmpty<List>("XunbaoTZ", "XUNBAO_YL_STAGE_SHOW", stage());
  const auto next = std::ranges::find_if(milestones, [this](i64 times) { return draws < times; });
  const i64 last = milestones.empty() ? std::numeric_limits<i64>::max() : milestones.back();
  const i64 mostDraws = next != milestones.end() ? *next : last;
  std::vector<Gift> shown;
  for (auto& gift : gifts)
    if (gift.conf->times <= mostDraws) shown.push_back(gift);
  sortByClaim(shown, [](auto& gift) { return gift.claim; });
  return shown;
}
