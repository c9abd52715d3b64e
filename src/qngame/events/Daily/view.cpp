#include "core/ui/tabs.h"
#include "qngame/dungeons/BossSystem/BossEntry.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/events/Daily/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/ways.h"

/// The window 日常活动, with today's events, ways to get stronger, and a trial.
namespace {
/// Lists the events of the day: when each takes place, what it brings, and a button that leads there.
class DailyEventsView : public BaseView {
  struct Line {
    W land, icon, name, time, limit, desc, btnGo;
    AwardList awards;
  };
  struct {
    RowList<Line, Activity> events;
  } ui = bound();

 public:
  DailyEventsView() {
    listen<&DailyEventsView::onFacts, &DailyEventsView::onActivity>();
    ui.events.onDraw([this](Line& row, const Activity& event) {
      row.land->setPictureName(std::string(event->name));
      row.icon->setPictureName(std::string(event->activity_icons.empty() ? event->name : event->activity_icons));
      row.name->setText(std::string(event->name));
      const bool runs = isHeld(event);
      row.time->setText(text("%s%s", event->time_desc, runs ? "　<font color=#3ce50e>进行中</font>" : ""));
      const bool canJoin = admits(event) && canFollow(event->jump);
      row.btnGo->flash(runs && canJoin);
      row.limit->setText(text("%s%s", Color::getRedTxt(turnsLacking(event)), event->outline));
      row.desc->setText(std::string(event->desc));
      row.awards.show(asWorn(asListed(event.prize_item, event->prize_num)));  // only the kinds of prizes, not how many
      row.btnGo->grey = !canJoin;
      row.btnGo->clicked = [this, event] { go(event); };
    });
  }
  void updateView() {
    std::vector<Activity> shown;  // an event that takes place twice a day is listed only once, as its text names both times
    for (auto& event : getActivityShowData(Activity_Type_Limit))
      if (isListed(event) && std::ranges::none_of(shown, [&](auto& other) { return other->name == event->name; })) shown.push_back(event);
    // Current events come first, and among them the one that began last. Otherwise it would be out of sight in the evening.
    std::ranges::stable_sort(shown, std::greater(), [](auto& event) { return isHeld(event) ? event.startTamp : 0; });
    ui.events.show(std::move(shown));
  }

 private:
  /// An event in the town is listed even before the player may join it, and its line says what it asks for. An event that has a window of
  /// its own is listed only once that window is open to the player.
  static bool isListed(const Activity& event) {
    const bool isInTown = TransportUtil::gateOfLink(event->jump).empty();
    return isInTown ? TransportUtil::leadsAnywhere(event->jump) : TransportUtil::isOpenLink(event->jump);
  }
  /// Refuses events for which the player lacks turns of reincarnation. Nobody should leave a hunt for an event that they can't enter.
  /// A level_limit without turns keeps nobody out: it only says from which level on players are invited.
  static Can admits(const Activity& event) {
    const auto level = check_level(event->level_limit);
    const bool needsTurns = ReqLevel::of(event->level_limit).turns != 0;
    if (level.met || !needsTurns) return {};
    return text("%s%s", event->name, level.opensAt());
  }
  /// Such as "需要1转"; "" if the player has the turns that the event asks for.
  static std::string turnsLacking(const Activity& event) {
    return admits(event) ? "" : text("需要%s转　", ReqLevel::of(event->level_limit).turns);
  }
  void go(const Activity& event) {
    if (const Can can = admits(event); !can) return refuse(can);
    TransportUtil::leave(getWindow(), event->jump);
  }
  void onFacts(const Event::FactsChange&) { updateView(); }
  void onActivity(const Event::SYNC_ACTIVITY_STATUS&) { updateView(); }
  static bool isHeld(const Activity& event) { return ask(Ask::getActIsOpen{event->liveness_id}); }
};
const View<DailyEventsView> events;

class GetStrongerView : public BaseView {
  struct Way {
    W icon, name, btnGo;
  };
  struct {
    RowList<Way, i64> ways;  // its data are links
  } ui = bound();

 public:
  GetStrongerView() {
    ui.ways.onDraw([this](Way& row, i64 link) {
      const auto way = TransportUtil::linkOf(link);
      row.icon->setPictureName(std::string(way->icon));
      row.name->setText(std::string(way->name));
      row.btnGo->clicked = [this, link] { TransportUtil::leave(getWindow(), link); };
    });
  }
  void updateView() {
    constexpr i64 waysToStrength = 10579, usualWays = 10403;  // rows of BottomData; the owner's table may lack the first one
    auto ways = TransportUtil::openLinks(waysToStrength);
    std::erase_if(ways, leadsToClosedBosses);
    ui.ways.show(ways.empty() ? TransportUtil::openLinks(usualWays) : std::move(ways));
  }

 private:
  /// Whether the link leads to a page of bosses where the player can't enter any map yet.
  static bool leadsToClosedBosses(i64 link) {
    constexpr BossType forTheStrong[] = {ZSBOSS, SHEN_YUAN_BOSS};
    return std::ranges::any_of(forTheStrong, [&](BossType kind) {
      const bool isTheirPage = TransportUtil::linkOf(link)->jump_id == BossSystemConst::GOTO_BOSSTYPE_LINK(kind);
      return isTheirPage && !canEnterAnyMap(kind);
    });
  }
};
const View<GetStrongerView> stronger;

std::string whyNoTrial() {
  const bool open = LordRoad(myself()).checkSysOpen_WZSL();
  return open ? "" : text("完成王者之路第%s章开启", toChineseNumber(LordRoad::WZSL_OPEN_STAGE));
}
const TabWindow window{
    {.name = "activehallBaseView", .sys_id = {SYS_DAILY}, .red_dot = 101340000},
    Frame::Window,
    "日常活动",
    {{.title = "限时活动", .view = "DailyEventsView", .numbers = {1, 2}},
     {.title = "变强", .view = "GetStrongerView", .numbers = {3}},
     {.title = "周活跃", .view = "WeekGoalsView", .red_dot = weekGoalsBadge, .numbers = {4}},
     {.title = "王者试炼", .view = "WZSLView", .red_dot = 101345000, .sys_id = {SYS_DAILY, 5}, .secondCheck = whyNoTrial, .numbers = {5}}}};
}  // namespace
