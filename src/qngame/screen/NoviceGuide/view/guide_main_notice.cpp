/*
 * Fills one panel from the entry that Openings::firstToShow picks for the player's progress, and
 * closes it when there is none. The event handlers carry no data over: they only decide whether a
 * change matters and then call updateView, which reads the progress afresh.
 */
#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/screen/NoviceGuide/SystemNotices.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/screen/NoviceGuide/view/notch.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
constexpr i64 openingBadge = 4800;

/// Shows the next system to open and what it asks for, or that a reward for an opening waits.
class guide_main_notice : public BaseView {
  struct {
    W viewBase, bgimg, icon, name, lqState, level, type;
  } ui = bound();

 public:
  guide_main_notice() {
    listen<&guide_main_notice::onPlayer, &guide_main_notice::onHero, &guide_main_notice::onModule, &guide_main_notice::onDay>();
    onClick<&guide_main_notice::showAll>(ui.viewBase);
    the<RedDotManager>().showRedDot(openingBadge, ui.bgimg);
    makeRoomForNotch(*ui.viewBase);
  }
  void updateView() {
    // The choice of the entry, the check for a reward and the day shown all use this one snapshot,
    // so they can't disagree.
    const PlayerProgress who = the<SystemNotices>().playersProgress();
    const auto place = Openings::firstToShow(who);
    if (!place) return close();
    const auto& next = *Openings::listed()[*place];
    const bool claimable = Openings::isOpen(next, who);
    ui.icon->setPictureName(std::string(next.icon));
    ui.name->setText(std::string(next.name));
    // The reward mark and the two condition widgets exclude each other. showCondition still fills
    // the latter while they are hidden.
    ui.lqState->setVisible(claimable);
    ui.level->setVisible(!claimable);
    ui.type->setVisible(!claimable);
    showCondition(next, who.day);
  }

 private:
  void showCondition(const OpenSystemNotice& next, i64 day) {
    constexpr i64 turn = 10000;                             // a turn of reincarnation counts as so many levels
    constexpr int ofDays = 15, ofTurns = 17, ofLevels = 9;  // pictures that show the unit
    // Days come before levels: an entry that asks for day 3 and level 80 shows 3 on day 2, and 80
    // from day 3 on.
    if (day < next.req_start_days) return showCondition(next.req_start_days, "天开启", ofDays);
    // A level of 20000 gives 20000 / 10000 = 2 with the unit for turns, while 9999 is still shown
    // as levels.
    if (next.level >= turn) return showCondition(next.level / turn, "转开启", ofTurns);
    showCondition(next.level, "级开启", ofLevels);
  }
  void showCondition(i64 number, const char* unit, int picture) {
    ui.level->setText(std::to_string(number));
    ui.type->setPictureName(text("guide_text_%s.png", picture));
    ui.type->setText(unit);
  }
  void showAll() { the<ViewManager>().open("guide_all_nocite"); }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (isLevel(e.key)) updateView();
  }
  void onHero(const Event::HeroDataUpdate& e) {  // some systems open with the hero's level
    if (isLevel(e.key)) updateView();
  }
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_SYSTEM_OPEN_NOTICE) updateView();
  }
  void onDay(const Event::IsOtherDayChange&) { updateView(); }
};
const View<guide_main_notice> view{{.order = UI_ORDER_MAIN, .comes = Comes::Beside, .allwayAlive = true, .isSilent = silent}};
}  // namespace
