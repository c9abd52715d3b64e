#include "core/ui/view.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/motion.h"
#include "qngame/events/LTimeTarget/LTimeTarget.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/TargetTask/TargetTaskController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/GiftPacks/messages.h"

namespace {
struct LinkIcon {
  W icon, name;
};
/// Shows links that help with a goal. If `window` is given, it closes when the player follows one of them.
void showLinks(RowList<LinkIcon, i64>& list, List links, BaseView* window = nullptr) {
  constexpr int shine = 79144;
  list.onDraw([](LinkIcon& row, i64 link) {
    const auto to = TransportUtil::linkOf(link);
    row.icon->setPictureName(std::string(to->icon));
    row.icon->loop(shine);
    row.name->setText(std::string(to->name));
  });
  list.onClick([window](i64 link) {
    if (window)
      TransportUtil::leave(*window, link);
    else
      TransportUtil::jump(link);
  });
  list.show(std::move(links));
}
/// The panel on which such links stand. It is as wide as they need, and stands in the middle of its place.
class LinkPanel {
 public:
  LinkPanel(W panel, W close) : panel(panel), close(close), home(panel->x), width(panel->width), homeOfClose(close->x) {}
  void fit(size_t links) {
    constexpr size_t room = 4;
    constexpr float widthOfLink = 118;
    const float unused = links < room ? float(room - links) * widthOfLink : 0;
    panel->setSize(width - unused, panel->height);
    panel->setPosition(home + unused / 2, panel->y);
    close->setPosition(homeOfClose - unused, close->y);
  }

 private:
  const W panel, close;
  const float home, width, homeOfClose;
};

/// The window for the goals of both series. Goals of the first series have two fixed links beside them. Those of the second, called
/// challenges, have a popup with links that help.
class LTimeTargetView : public FactsView<TimedTarget> {
  struct {
    W btnGoto, release_time, leftModel, imgDesc2, imgName, day, level, star, tipsLb1, tipsLb2, img2, img3, tuisong, ggClose;
    AwardList awardList;
    RowList<LinkIcon, i64> links;
  } ui = bound();
  struct Home {
    float x, y;
  };
  const Home homeOfDesc{ui.imgDesc2->x, ui.imgDesc2->y}, homeOfName{ui.imgName->x, ui.imgName->y};  // where the layout has these pictures
  const i64 series;
  const bool isChallenge = series == 2;
  LinkPanel panel{ui.tuisong, ui.ggClose};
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
    if (!workOut().show) return close();
    FactsView::updateView();
    the<LTimeTargetController>().setIsOpened(isChallenge);  // this series counts as seen, which puts out its badge
    if (isChallenge) propose();
  }

 private:
  TimedTarget workOut() const override { return {myself(), series}; }
  void show(const TimedTarget& now) override {
    if (!now.show) return close();
    const TimedGoal& goal = *now.goal;
    ui.awardList.show(itemsOf(goal.prizes));
    showPictures(*now.show);
    const i64 grade = goal.req_value1.value_or(0);
    ui.imgName->setText(
        the<TargetTaskController>().getTheReqValueDes({.req_type = goal.req_type, .req_value = goal.req_value, .req_value2 = grade}));
    const bool isEndless = isLasting() && !goal.open_days;
    ui.day->setText(isEndless ? "长期有效" : text("限时%s天", goal.open_days.value_or(now.to - now.from + 1)));
    ui.level->setText(the<TargetTaskController>().getTheHaveValueDes({goal.req_type, goal.req_value, now.have}));
    const bool isInHeading = goal.req_type == killsOfLevel;  // the heading names the level of the bosses
    ui.star->setVisible(grade > 0 && !isInHeading);
    ui.star->setText(text("需达%s阶", grade));
    const auto& words = now.show->btntxt;
    if (words.empty()) throw TableError("btntxt needs a text for the button while the prize waits, and one until then");
    showClaim(ui.btnGoto, now.claim, {words.front(), words.back(), "已领取"});
    if (now.claim == Claim::Locked) ui.btnGoto->setEnabled(true);  // leads to where the player can work on the goal
    showTime();
  }
  void showPictures(const TimedGoalShow& show) {
    showMoved(ui.imgDesc2, homeOfDesc, show.rightImg);
    showMoved(ui.imgName, homeOfName, show.nameImg);
    const Value& listed = figureFor(show);
    ui.leftModel->setPictureName(listed ? "" : getItemIcon(nth(shown().goal->prizes, 1).itemtype));
    showFigure(ui.leftModel, figureOf(listed));
  }
  static PrizeFigure figureOf(const Value& listed) {
    PrizeFigure figure = figurePlaced(listed, 2);
    const Value& what = listed[1];
    if (what.isNumber() || toNumber(what.text("")))
      figure.effect = what.number();
    else if (what)
      figure.picture = what.text();
    return figure;
  }
  /// Shows a picture that a table lists as {name, x, y}: it is moved by that much to the right and up.
  static void showMoved(W picture, const Home& home, const Value& listed) {
    const PrizeFigure place = figurePlaced(listed, 2);
    picture->setPictureName(std::string(listed[1].text("")));
    picture->setPosition(home.x + float(place.offx.value_or(0)), home.y - float(place.offy.value_or(0)));
  }
  /// The goal's figure for this player. Tables number those for the jobs 1, 2, 4 like the jobs themselves, or 1, 2, 3.
  static const Value& figureFor(const TimedGoalShow& show) {
    enum { One, ForEachSex, ForEachJob };
    const auto& me = the<MainPlayData>();
    const Value& all = show.leftImg;
    switch (show.need_type.value_or(One)) {
      case ForEachSex: return all[me.sex];
      case ForEachJob: return all[me.job] ? all[me.job] : all[jobIndex(me.job)];
      default: return all[1];
    }
  }
  void showTime() { ui.release_time->setText(isLasting() ? "" : "剩余时间:" + Time::getRemainTime8(shown().end)); }
  /// Whether the goal stays until it is reached, like the last one of a series.
  bool isLasting() const { return shown().to == TimedTarget::noLastDay; }
  void press() {
    const TimedTarget now = shown();
    if (now.claim != Claim::Ready) return leaveTo(now.show->not_enough_jump_id);
    if (isChallenge)
      send<c2s::take_time_limit_target_prize>();
    else
      send<c2s::take_time_limit_prize>(now.id);
    close();
  }
  /// Follows the link, and closes the window even if the link can't be followed yet.
  void leaveTo(i64 link) {
    TransportUtil::jump(link);
    close();
  }

  /// After a moment, shows a popup with links that help.
  void propose() {
    List links = entryOrEmpty<List>("LTimeTarget", "TuisongJumpId", shown().id);
    std::erase_if(links, [this](i64 link) { return !helps(link); });
    ui.tuisong->setVisible(false);
    if (links.empty()) return;
    panel.fit(links.size());
    showLinks(ui.links, std::move(links));
    later = after(1, [this] { appear(ui.tuisong, 0.6, 100); });
  }
  bool helps(i64 link) const { return !isPackSoldOut(link, shown().id) && TransportUtil::isOpenLink(link); }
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
  LinkPanel panel{ui.tuisong, ui.ggClose};
  Timer appearing;

 public:
  TuiSongTipView() { onClick<&TuiSongTipView::close>(ui.ggClose); }
  void updateView(const Open::TuiSongTipView& how) {
    List links = helpfulOf(how.links);
    if (links.empty()) return close();
    panel.fit(links.size());
    showLinks(ui.links, std::move(links), this);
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
