#include "core/ui/view.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/motion.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/events/LTimeTarget/LTimeTarget.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/TargetTask/TargetTaskController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/GiftPacks/messages.h"
#include "qngame/world/AI/AllMapHunter.h"

namespace {
struct LinkIcon {
  W icon, name;
};
/// Shows links that help with a goal. `leave` is called before the player follows one.
void showLinks(RowList<LinkIcon, i64>& list, List links, const Call& leave) {
  constexpr int shine = 79144;
  list.onDraw([](LinkIcon& row, i64 link) {
    const auto to = TransportUtil::linkOf(link);
    row.icon->setPictureName(std::string(to->icon));
    row.icon->loop(shine);
    row.name->setText(std::string(to->name));
  });
  list.onClick([leave](i64 link) {
    leave();
    TransportUtil::jump(link);
  });
  list.show(std::move(links));
}

/// The window for the goals of both series. Goals of the first series have two fixed links beside them. Those of the second, called
/// challenges, have a popup with links that help.
class LTimeTargetView : public FactsView<TimedTarget> {
  struct {
    W btnGoto, release_time, leftModel, imgDesc2, imgName, day, level, tipsLb1, tipsLb2, img2, img3, tuisong, ggClose;
    AwardList awardList;
    RowList<LinkIcon, i64> links;
  } ui = bound();
  const i64 series;
  const bool isChallenge = series == 2;
  Timer clock = every(1, [this] { showTime(); }), later;

 public:
  explicit LTimeTargetView(i64 series) : series(series) {
    onClick<&LTimeTargetView::press>(ui.btnGoto);
    constexpr i64 sponsorship = 81100000, experienceBeads = 92000001;
    for (W part : {ui.tipsLb1, ui.img2}) part->clicked = [this] { leaveTo(sponsorship); };
    for (W part : {ui.tipsLb2, ui.img3}) part->clicked = [this] { leaveTo(experienceBeads); };
    ui.ggClose->clicked = [this] { ui.tuisong->setVisible(false); };
    for (W only : {ui.tipsLb1, ui.tipsLb2, ui.img2, ui.img3}) only->setVisible(!isChallenge);
    if (isChallenge) root().setText("限时挑战");
  }
  void updateView() {
    if (!workOut().goal) return close();
    FactsView::updateView();
    the<LTimeTargetController>().setIsOpened(isChallenge);  // this series counts as seen, which puts out its badge
    if (isChallenge) propose();
  }

 private:
  TimedTarget workOut() const override { return {myself(), series}; }
  void show(const TimedTarget& now) override {
    if (!now.goal) return close();
    const TimedGoal& goal = *now.goal;
    ui.awardList.show(itemsOf(goal.prizes));
    ui.leftModel->setPictureName(getItemIcon(goal.prizes.front().itemtype));
    ui.imgDesc2->setPictureName(goal.rightImg);
    ui.imgName->setPictureName(goal.nameImg);
    ui.imgName->setText(the<TargetTaskController>().getTheReqValueDes({.req_type = goal.req_type}));
    ui.day->setText(isLasting() ? "长期有效" : text("限时%s天", goal.to - goal.from + 1));
    ui.level->setText(the<TargetTaskController>().getTheHaveValueDes({goal.req_type, goal.req_value, now.have}));
    showClaim(ui.btnGoto, now.claim, {"领取奖励", goal.btntxt, "已领取"});
    if (now.claim == Claim::Locked) ui.btnGoto->setEnabled(true);  // leads to where the player can work on the goal
    showTime();
  }
  void showTime() { ui.release_time->setText(isLasting() ? "" : "剩余时间:" + Time::getRemainTime8(shown().end)); }
  /// Whether the goal stays until it is reached, like the last one of a series.
  bool isLasting() const {
    constexpr i64 noLastDay = 9999;
    return shown().goal->to >= noLastDay;
  }
  void press() {
    const TimedTarget now = shown();
    if (now.claim != Claim::Ready) return workOn(*now.goal);
    if (isChallenge)
      send<c2s::take_time_limit_target_prize>();
    else
      send<c2s::take_time_limit_prize>(now.goal->id);
    close();
  }
  /// Leads to where the player can work on the goal. For levels, that is the hunt until the experience dungeon has an open floor.
  void workOn(const TimedGoal& goal) {
    if (goal.req_type != TARGET_LEVEL || RiChangFuBenController::getExpFloors().canEnter()) return leaveTo(goal.not_enough_jump_id);
    close();
    goHunting();
  }
  void leaveTo(i64 link) {
    close();
    TransportUtil::jump(link);
  }

  /// After a moment, shows a popup with links that help.
  void propose() {
    List links = shown().goal->tuisong;
    std::erase_if(links, [this](i64 link) { return !helps(link); });
    ui.tuisong->setVisible(false);
    if (links.empty()) return;
    const auto stayOpen = [] {};
    showLinks(ui.links, std::move(links), stayOpen);
    later = after(1, [this] { appear(ui.tuisong, 0.6, 100); });
  }
  bool helps(i64 link) const { return !isPackSoldOut(link, shown().goal->id) && TransportUtil::isOpenLink(link); }
};
constexpr int LT_TARGET_1 = 195, LT_TARGET_2 = 196;
const View<LTimeTargetView, 1> first{{.style = Style::Modal, .sys_id = {LT_TARGET_1}, .red_dot = 102951000}};
const View<LTimeTargetView, 2> second{
    {.name = "LTimeTargetView2", .layout = "LTimeTargetView", .style = Style::Modal, .sys_id = {LT_TARGET_2}, .red_dot = 102952000}};

const HudOffer offers[] = {
    {LT_BUTTON_1, LT_TARGET_1, "限时目标", [] { return TimedTarget(myself(), 1).isOffered(); }},
    {LT_BUTTON_2, LT_TARGET_2, "限时挑战", [] { return TimedTarget(myself(), 2).isOffered(); }},
};

/// A popup with links that can help the player now. It closes at once if there are none.
class TuiSongTipView : public BaseView {
  struct {
    W tuisong, ggClose;
    RowList<LinkIcon, i64> links;
  } ui = bound();
  Timer appearing;

 public:
  TuiSongTipView() { onClick<&TuiSongTipView::close>(ui.ggClose); }
  void updateView(const Open::TuiSongTipView& how) {
    List links = helpfulOf(how.links);
    if (links.empty()) return close();
    showLinks(ui.links, std::move(links), guard([this] { close(); }));
    appearInASecond();
  }
  void onBeside() override { close(); }  // this also runs when the player presses Escape

 private:
  void appearInASecond() {
    W popup = ui.tuisong;
    popup->setVisible(false);
    appearing = after(1, [popup] { appear(popup, 0.6); });
  }
  static List helpfulOf(List links) {
    std::erase_if(links, [](i64 link) { return !helps(link); });
    constexpr i64 recycling = 15021;  // comes first if the bag is full, since the player can't pick up better equipment then
    if (the<BagController>().pakageIsFull()) links.insert(links.begin(), recycling);
    return links;
  }
  static bool helps(i64 link) { return isOfUse(link) && TransportUtil::isOpenLink(link); }
  /// Whether the player can still have what the link leads to.
  static bool isOfUse(i64 link) {
    constexpr i64 vipPacks = 93000103, supremePacks = 93000104, hotHunt = 35000027, openingOffers = 35000001;
    const auto isSoldOut = [](i64 page) { return ask(Ask::isgetVipXgLb2{page}); };
    constexpr i64 vipPage = 3, supremePage = 4;
    if (link == vipPacks) return !isSoldOut(vipPage);
    if (link == supremePacks) return !isSoldOut(supremePage);
    if (link == hotHunt) return isSoldOut(supremePage);  // it is proposed only once the supreme packs are sold out
    if (link != openingOffers) return true;
    constexpr i64 boughtKey = 109, allOffers = 2, lastDay = 7;
    return the<MainPlayData>().getModuleData(MODULE_TYPE_START_SERVER_G, boughtKey) < allOffers &&
           the<GameData>().getServerStartDay() <= lastDay;
  }
};
const View<TuiSongTipView> tip{
    {.order = UI_ORDER_OFFER, .style = Style::None, .comes = Comes::InTurn, .stays = offerStays, .allwayAlive = true, .isSilent = silent}};
}  // namespace
