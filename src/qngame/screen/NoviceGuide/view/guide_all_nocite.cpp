#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "platform/draw/pictures.h"
#include "qngame/screen/NoviceGuide/SystemNotices.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"

namespace {
/// How many pixels higher an effect stands in its preview.
float riseOf(i64 notice) {
  constexpr std::pair<i64, float> rises[] = {{1, 150}, {3, 80}, {5, 20}, {6, 170}, {7, 210}, {8, -50}, {10, 30}, {13, 180}, {15, 230}};
  const auto rise = std::ranges::find(rises, notice, &std::pair<i64, float>::first);
  return rise == std::end(rises) ? 0 : rise->second;
}

/// Lists the systems that open one after the other: when each of them opens, what it is, and the reward for its opening.
class guide_all_nocite : public BaseView {
  struct Entry {
    W icon, level, imgRed;
  };
  struct {
    RowList<Entry, Notice> pageview;
    W btn_back, btn_next, name, des, move_img, emblem, emblemFrame, effect_pos, btn_KeepOn;
    AwardList pgvAwards;
  } ui = bound();
  PlayerProgress player = the<SystemNotices>().playersProgress();
  i64 effect = 0;

 public:
  guide_all_nocite() {
    using Me = guide_all_nocite;
    listen<&Me::onPlayer, &Me::onHero, &Me::onModule, &Me::onDay>();
    onClick<&Me::claim>(ui.btn_KeepOn);
    ui.pageview.onDraw([this](Entry& entry, const Notice& notice) { draw(entry, *notice); });
    ui.pageview.onSelect([this](const Notice& notice) { show(*notice); });
  }
  void updateView() {
    player = the<SystemNotices>().playersProgress();
    ui.pageview.show(Openings::listed());
    const auto first = Openings::firstToShow(player).value_or(0);
    ui.pageview.selectAt(first);
    ui.pageview.scrollTo(first);
    bindPageButtons(ui.pageview, ui.btn_back, ui.btn_next);
  }

 private:
  void draw(Entry& entry, const OpenSystemNotice& notice) const {
    const bool open = Openings::isOpen(notice, player);
    const std::string when = player.day < notice.req_start_days ? text("开服第%s天", notice.req_start_days) : getReqLevelStr(notice.level);
    entry.icon->setPictureName(std::string(notice.icon2));
    entry.icon->grey = !open;
    // says "opened" as soon as the level is reached, even if the day is still to come
    entry.level->setText(Openings::isReached(notice, player) ? "已开启"
                                                             : text("%s%s开启", Openings::isForHero(notice) ? "英雄" : "", when));
    setTextColor(entry.level, open);
    entry.imgRed->redDot = open && !Openings::isTaken(notice, player);
  }
  void show(const OpenSystemNotice& notice) {
    ui.name->setText(std::string(notice.name));
    ui.des->setText(std::string(notice.guide_tips));
    ui.emblem->setPictureName(std::string(notice.icon2));
    const bool isPicture = notice.effect->isText();
    ui.move_img->setVisible(isPicture);
    const std::string picture = isPicture ? "ui/jpg/sys_open/" + notice.effect->text() : "";
    ui.move_img->setPictureName(picture);
    ui.emblemFrame->setVisible(isPicture && !the<Pictures>().has(picture));  // an owner's picture or animation needs no icon
    if (effect) removeEffect(ui.effect_pos, effect);
    effect = isPicture ? 0 : notice.effect->number();
    constexpr i64 tooLarge = 7;  // the notice whose effect must be made smaller
    if (effect) addEffect(ui.effect_pos, effect, {.y = -riseOf(notice.id), .scale = notice.id == tooLarge ? 0.8f : 1, .z = 3});
    ui.pgvAwards.show(awardsOf(notice.item_types, notice.item_nums));
    showClaim(ui.btn_KeepOn, claimOf(Openings::isOpen(notice, player), Openings::isTaken(notice, player)),
              {.ready = "领取奖励", .locked = "领取奖励"});
  }
  void claim() {
    if (const auto notice = ui.pageview.selected()) request<c2s::take_system_open_reward>(ui.btn_KeepOn, (*notice)->id);
  }
  /// Shows what has opened meanwhile. The player goes on reading about the same system.
  void showProgress() {
    player = the<SystemNotices>().playersProgress();
    ui.pageview.redraw();
    if (const auto notice = ui.pageview.selected()) show(**notice);
  }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (isLevel(e.key)) showProgress();
  }
  void onHero(const Event::HeroDataUpdate& e) {  // some systems open with the hero's level
    if (isLevel(e.key)) showProgress();
  }
  void onDay(const Event::IsOtherDayChange&) { showProgress(); }
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_SYSTEM_OPEN_NOTICE) updateView();
  }
};
const View<guide_all_nocite> view{{.style = Style::Modal}};
}  // namespace
