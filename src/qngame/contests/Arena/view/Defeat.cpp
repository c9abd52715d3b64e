#include "core/ui/format.h"
#include "qngame/contests/Arena/SuperKingRaceController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
using namespace SuperKingRaceConst;

/// A window that invites the player to the king contest.
class KingInvitation : public BaseView {
 protected:
  struct {
    W content1, content2, content3, btn1, btn2;
  } ui = bound();
  KingInvitation() { onClick<&KingInvitation::challenge>(ui.btn2); }

 private:
  void challenge() { TransportUtil::leave(*this, TransportUtil::wayTo(SYS_CHALLENGE, CONTEST_PAGE)); }
};

/// Reminds the player that no further challenges can add up.
class SuperKingRaceFullTip : public KingInvitation {
 public:
  SuperKingRaceFullTip() {
    onClick<&SuperKingRaceFullTip::close>(ui.btn1);
    ui.content2->setText(
        "<font align='center'><font color = '#ffb425'>王者争霸</font>挑战次数<font color='#ff0505'>已满</font>,是否前往挑战?</font>");
    ui.btn1->setText("取 消");
  }
};
const View<SuperKingRaceFullTip> full{{.layout = "SuperKingRaceFailTip", .order = UI_ORDER_TIP, .style = Style::Modal}};

/// Announces a lost supreme place, until the player has closed this window. By btn1, the player can put the notice off: then it comes
/// again. On the contest's page, where the player sees the lost place, the notice can't be put off.
class SuperKingRaceFailTip : public KingInvitation {
  bool closingEndsNotice = false;  // whether the notice doesn't come again once this window is closed

 public:
  SuperKingRaceFailTip() { onClick<&SuperKingRaceFailTip::putOff>(ui.btn1); }
  void updateView(const Open::SuperKingRaceFailTip& how) {
    const i64 rank = KingContest(myself()).info().drop_super_rank;
    const bool isNews = rank > 0;  // 0 for example once the player has fought again
    if (!isNews) {
      endNotice();
      return close();
    }
    showLoss(rank);
    closingEndsNotice = true;
    const bool isOnContestPage = how.isViewOpen;
    ui.btn1->setText(isOnContestPage ? "取消" : "暂 挂");
    if (isOnContestPage) endNotice();  // at once, as that page shows the lost place, too
  }
  void onClose() override {
    if (closingEndsNotice) endNotice();
  }

 private:
  static void endNotice() { the<SuperKingRaceController>().clearDropRank(); }
  void showLoss(i64 rank) {
    const auto line = [](std::string_view words) { return text("<font align='center' color='#ffb425'>%s</font>", words); };
    const bool listed = rank <= supremePlaces;
    ui.content1->setText(line("报！您在王者争霸挑战中被其他玩家击败"));
    ui.content2->setText(line(listed ? text("当前排名下降至<font color='#ff0505'>第%s名</font>", rank)
                                     : "<font color='#ff0505'>已跌出</font>至尊王者排行榜"));
    ui.content3->setText(line(listed ? "是否前往挑战，一雪前耻！" : "是否前往挑战，夺回荣耀！"));
  }
  void putOff() {
    closingEndsNotice = false;  // the player will be reminded again
    close();
  }
};
const View<SuperKingRaceFailTip> dropped{{.order = UI_ORDER_TIP, .style = Style::Modal}};

/// Shows what the player gets in spite of a defeat, and closes by itself after a moment.
class SuperKingRaceFail : public BaseView {
  struct {
    W s_name, s_rank, closeBtn, btn1, btn2;
    AwardList awards;
  } ui = bound();
  bool hasMore = KingContest(myself()).getReleaseTiaoZhanTimes() > 0;  // whether challenges are left
  bool goesOn = true;                                                  // whether the player returns to the contest

 public:
  SuperKingRaceFail() {
    onClick<&SuperKingRaceFail::leave>(ui.btn1);
    onClick<&SuperKingRaceFail::goOnOrLeave>(ui.btn2);
    onClick<&SuperKingRaceFail::leave>(ui.closeBtn);
  }
  void updateView(const Open::SuperKingRaceFail& how) {
    constexpr size_t places = 3;
    auto awards = awardsOf(the<SuperKingRaceController>().getRankConfig().items());
    awards.resize(std::min(awards.size(), places));
    ui.s_name->setText(the<MainPlayData>().playerName);
    ui.s_rank->setText(std::to_string(how.rank));
    ui.awards.show(std::move(awards));
    if (hasMore) {
      // The button leads to the next challenge, but its countdown leaves: a player who doesn't press the button in time may be away.
      countDown("继续挑战", [this] { leave(); });
    } else {
      // By the end of the countdown, a challenge may have come back.
      countDown("离开", [this] { goOnOrLeave(); });
    }
  }
  void onClose() override { the<SuperKingRaceController>().jiesuanEnd(goesOn); }

 private:
  /// Counts from 9 to 0 on the button, so that the last second is a 0.
  void countDown(std::string_view words, std::function<void()> onEnd) {
    constexpr double patience = 10;
    const auto textWith = [words](double seconds) { return text("%s(%s)", words, std::max<i64>(0, std::lround(seconds) - 1)); };
    setItemRefreshTime(ui.btn2, patience, textWith, std::move(onEnd));
  }
  void leave() {
    goesOn = false;
    close();
  }
  void goOnOrLeave() {  // goes on to the next challenge, if any is left
    goesOn = true;
    close();
  }
};
const View<SuperKingRaceFail> defeat{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
