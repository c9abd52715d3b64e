#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/events/Fuli/MissedActivities.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The activity's name. For a dungeon, the name of its map follows in brackets, since players know it by both.
std::string nameOf(const FindResourceData& activity) {
  const i64 map = dungeonOf(activity.type);
  return map ? text("%s（%s）", activity.name, getScene(map)->name) : std::string(activity.name);
}

/// What the player left out yesterday, and two ways to get each of it back.
class MissedView : public FactsView<MissedActivities> {
  using Activity = MissedActivities::Activity;
  struct Way {
    W btnGet;
    AwardList awards;
  };
  struct Line {
    W icon, name, times;
    Way way_1, way_2;
  };
  struct {
    W none;
    RowList<Line, Activity> activities;
  } ui = bound();

 public:
  MissedView() {
    ui.activities.onDraw([](Line& row, const Activity& activity) {
      row.icon->setPictureName(std::string(activity.row->icons));
      row.name->setText(nameOf(*activity.row));
      row.times->setText(text("昨日未完成 %s/%s", activity.missed, activity.row->times));
      draw(row.way_1, activity, activity.ways[0]);
      draw(row.way_2, activity, activity.ways[1]);
    });
  }
  void updateView() {
    the<setController>().setSetValue(SET_TYPE_MISSED_SEEN, myself().today());
    FactsView::updateView();
  }

 private:
  void show(const MissedActivities& now) override {
    ui.none->setVisible(now.all.empty());
    ui.activities.show(now.all);
  }
  static void draw(Way& ui, const Activity& activity, const MissedActivities::Way& way) {
    ui.awards.show(asWorn(way.prize));
    ui.btnGet->setText(text("%s%s", way.price, Money_Name(way.money)));
    ui.btnGet->setIntParam("about", activity.row->type);
    ui.btnGet->grey = !way.canPay;
    ui.btnGet->clicked = [button = ui.btnGet, type = activity.row->type, money = way.money, canPay = way.canPay] {
      request<c2s::find_resource>(button, canPay, type, money);
    };
  }
};
const View<MissedView> view;

/// Whether today's list has any entries, and the player hasn't looked at it yet. This lights the badge.
bool isNews() {
  const bool isSeen = the<setController>().getValueByKey(SET_TYPE_MISSED_SEEN) == myself().today();
  return !isSeen && !MissedActivities(myself()).all.empty();
}
const Badges badges{[] { the<FactsController>().addBadge(missedBadge, isNews); }};
}  // namespace
