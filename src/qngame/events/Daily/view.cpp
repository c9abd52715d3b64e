#include "core/ui/tabs.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"

/// The window of what there is to do today.
namespace {
/// Lists the events of the day: when each is held, what it brings, and a button that leads there.
class DailyEventsView : public BaseView {
  struct Line {
    W land, icon, name, time, desc, btnGo;
    AwardList awards;
  };
  struct {
    RowList<Line, Activity> events;
  } ui = bound();

 public:
  DailyEventsView() {
    listen<&DailyEventsView::onFacts, &DailyEventsView::onActivity>();
    ui.events.onDraw([this](Line& row, const Activity& event) {
      for (W picture : {row.land, row.icon}) picture->setPictureName(std::string(event->name));
      row.name->setText(std::string(event->name));
      const bool runs = isHeld(event);
      row.time->setText(text("%s%s", event->time_desc, runs ? "　<font color=#3ce50e>进行中</font>" : ""));
      row.btnGo->flash(runs && admits(event));
      row.desc->setText(std::string(event->desc));
      row.awards.show(itemsOf(event->prize_item));
      row.btnGo->clicked = [this, event] { go(event); };
    });
  }
  void updateView() {
    std::vector<Activity> shown;  // an event that is held twice a day is listed once: its text says so
    for (auto& event : getActivityShowData(Activity_Type_Limit))
      if (TransportUtil::isWay(event->jump) && std::ranges::none_of(shown, [&](auto& other) { return other->name == event->name; }))
        shown.push_back(event);
    // Events that are held now come first, and of these the one that has begun last. Otherwise it would be out of sight in the evening.
    std::ranges::stable_sort(shown, std::greater(), [](auto& event) { return isHeld(event) ? event.startTamp : 0; });
    ui.events.show(std::move(shown));
  }

 private:
  /// Refuses events that ask for more turns of reincarnation than the player has: nobody should leave a hunt to find a closed door.
  static Can admits(const Activity& event) {
    const auto level = check_level(event->level_limit);
    return level || !ReqLevel::of(event->level_limit).turns ? Can() : text("%s%s", event->name, level.opensAt());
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
    RowList<Way, i64> ways;  // links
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
    constexpr i64 waysToStrength = 10579;  // the row of BottomData that lists the links
    ui.ways.show(TransportUtil::openLinks(waysToStrength));
  }
};
const View<GetStrongerView> stronger;

std::string whyNoTrial() {
  const bool open = LordRoad(myself()).checkSysOpen_WZSL();
  return open ? "" : text("完成王者之路第%s章开启", toChineseNumber(LordRoad::WZSL_OPEN_STAGE));
}
/// Jump commands name the three pages of this window by 1, 3 and 5.
class DailyWindow : public TabView {
  i64 tabOf(i64 number) const override { return (number + 1) / 2; }
};
const TabWindow window{
    {.name = "activehallBaseView", .sys_id = {SYS_DAILY}, .red_dot = 101340000},
    Frame::Window,
    "日常活动",
    {{"限时活动", "DailyEventsView"}, {"变强", "GetStrongerView"}, {"王者试炼", "WZSLView", 101345000, {SYS_DAILY, 5}, {}, whyNoTrial}},
    madeOf<DailyWindow>};
}  // namespace
