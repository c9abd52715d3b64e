#include "core/data/config.h"
#include "core/data/language.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/dungeons/BossReward/BossRewardController.h"
#include "qngame/dungeons/BossReward/constData/BossRewardConst.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"

namespace {
using namespace BossRewardConst;
std::string progress(i64 done, i64 wanted) { return setTextColorExp(text("(%s/%s)", done, wanted), done >= wanted); }

/// The page with the three bounties on offer, tasks to kill certain bosses.
class BossRewardView : public BaseView {
  struct Offered {
    W self, btnJQRW;
  };
  struct NotFinish {
    W self, btnLJWC, btnQWJS, ljwcCost;
  };
  struct Accepted {
    W self, btnLQJL;
    NotFinish notFinish;
  };
  struct Card {
    W taskName, colorBG, icon, taskReq, haveDone;
    std::array<W, 4> awardNode_;
    Offered notAccept;
    Accepted haveAccept;
  };
  struct {
    RowList<Card, i64> taskList;
    W btnLJSX, times, todayReleaseTime, boxReward, box, flag, rewardLab;
  } ui = bound();

 public:
  BossRewardView() {
    using Me = BossRewardView;
    on<Event::ModuleInfoChange, MODULE_TYPE_BOSS_REWARD, &Me::updateView>();
    listen<&Me::onPlayer, &Me::onDay>();
    ui.taskList.onDraw([this](Card& card, i64 slot) { drawCard(card, slot); });
    onClick<&Me::refresh>(ui.btnLJSX);
    onClick<&Me::takeOrShowStarPrize>(ui.boxReward);
  }
  void updateView() {
    ui.taskList.show({1, 2, 3});  // the slots
    showBottom();
  }

 private:
  void onDay(const Event::IsOtherDayChange&) { updateView(); }  // rewards grow with the server's age
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (e.key == ROLEATTRIB_DIAMOND || e.key == ROLEATTRIB_DIAMOND_BIND) ui.taskList.redraw();
  }

  // ---- the cards ----
  void drawCard(Card& card, i64 slot) {
    const i64 star = bounty(BOUNTY_STAR + slot);
    const i64 state = bounty(BOUNTY_STATE + slot);
    const auto task = table<BossRewardData>().find(bounty(BOUNTY_TASK + slot));
    card.taskName->setPictureName(text("bs_reward_%s.png", star));
    card.taskName->setText(text("%s星悬赏", star));
    card.colorBG->setPictureName(text("bs_reward_bg_%s.png", star));
    const auto monster = task ? getMonster(task->show_monster_type) : Found<MonsterTypeData>();
    card.icon->setPictureName(monster ? getMonsterBigIcon(monster->id) : "");
    const i64 done = state == BOUNTY_UNDER_WAY ? bounty(BOUNTY_KILLS) : 0;
    const bool finished = task && state == BOUNTY_UNDER_WAY && done >= task->target();
    card.taskReq->setText(task ? requirement(*task, done, finished || state == BOUNTY_CLAIMED) : "");
    showInPlaces(card.awardNode_, task ? awardsOf(X_PRIZE_CFG(star, currentStage())) : std::vector<Item>());
    showState(card, task ? state : i64(BOUNTY_CLAIMED), finished);  // a card without a task has no buttons, like a claimed one
    bindButtons(card, slot);
  }
  static std::string requirement(const BossRewardData& task, i64 done, bool finished) {
    if (finished) return "<font align =center color = '#00ff00'>已完成</font>";
    const auto monster = getMonster(task.show_monster_type);
    return text("<font align=center>击杀%s%s</font>", monster ? monster->name : "", progress(done, task.target()));
  }
  static void showState(Card& card, i64 state, bool finished) {
    card.notAccept.self->setVisible(state == BOUNTY_OFFERED);
    card.haveAccept.self->setVisible(state == BOUNTY_UNDER_WAY);
    card.haveAccept.btnLQJL->setVisible(finished);
    card.haveAccept.btnLQJL->flash(finished);
    card.haveAccept.notFinish.self->setVisible(!finished);
    card.haveAccept.notFinish.ljwcCost->setText(
        text("<font align='center'><img src ='common_diamond.png' width='46' height='35'  valign = center></img>%s</font>",
             setTextColorExp(std::to_string(QUICK_FINISH_COST_YB), the<MainPlayData>().has(Diamond, QUICK_FINISH_COST_YB))));
    card.haveDone->setVisible(state == BOUNTY_CLAIMED);
  }
  void bindButtons(Card& card, i64 slot) {
    using Me = BossRewardView;
    const W take = card.notAccept.btnJQRW;
    const W finish = card.haveAccept.notFinish.btnLJWC;
    const W claim = card.haveAccept.btnLQJL;
    // The function gets the button, too, as its first argument: it disables the button until the answer.
    take->grey = bountiesLeft(myself()) <= 0 || the<BossRewardController>().getCurRewardTaskId();  // the player does one task at a time
    onClick<&Me::accept>(take, take, slot);
    onClick<&Me::operate>(finish, finish, BOUNTY_FINISH, slot);
    onClick<&Me::operate>(claim, claim, BOUNTY_CLAIM, slot);
    onClick<&Me::goAndKill>(card.haveAccept.notFinish.btnQWJS);
  }

  void operate(W button, BountyOperation what, i64 slot) { request<c2s::boss_reward_opr_task>(button, i64(what), slot); }
  void accept(W button, i64 slot) {
    if (const Can can = canAcceptBounty(myself()); !can) return refuse(can);
    if (bounty(BOUNTY_STAR + slot) >= mostStars) return operate(button, BOUNTY_ACCEPT, slot);
    the<TipController>().showConfirm(this, {.text = "当前接取的任务<font color='#ff0000'>非满星任务</font>，是否继续接取？",
                                            .onSecond = [this, button, slot] { operate(button, BOUNTY_ACCEPT, slot); },
                                            .firstText = "取  消",
                                            .secondText = "确  定"});
  }
  void goAndKill() {
    send<c2s::boss_reward_task_teleport>();
    ask(Ask::DelaySetAutoGJ{});  // the character fights as soon as it has arrived
    closeOnArrival();
  }

  // ---- below the cards ----
  void showBottom() {
    const i64 free = BOSS_REWARD_FREE_FRESH_TIMES - bounty(BOUNTY_REFRESHED);
    const i64 left = bountiesLeft(myself());
    ui.times->setText(
        free > 0 ? text("<font align='center'><font  color='#a7815e'>每日免费次数:</font><font  color='#00ff00'>%s</font></font>", free)
                 : text("<font align='center'><img src ='common_diamond.png'  valign = center></img><font color='#a7805d'>%s</font></font>",
                        BOSS_REWARD_FRESH_COST));
    ui.btnLJSX->grey = left <= 0;
    ui.todayReleaseTime->setText(text("剩余次数:%s", setTextColorExp(std::to_string(left), left > 0)));
    const i64 wanted = X_EXTRA_PRIZE().req_star;
    const i64 stars = bounty(BOUNTY_STARS);
    const bool taken = bounty(BOUNTY_PRIZE_TAKEN);
    ui.flag->setVisible(taken);
    ui.box->grey = taken;
    ui.boxReward->flash(!taken && stars >= wanted);
    ui.rewardLab->setText(text("<font align=center>%s星奖励%s</font>", wanted, progress(stars, wanted)));
  }
  void refresh() {
    if (const Can can = canReplaceBounties(myself()); !can) return refuse(can);
    const auto flush = [this] { request<c2s::boss_reward_flush_task>(ui.btnLJSX); };
    for (i64 slot = 1; slot <= bountySlots; ++slot) {
      const bool isOffered = bounty(BOUNTY_TASK + slot) && bounty(BOUNTY_STATE + slot) == BOUNTY_OFFERED;
      if (isOffered && bounty(BOUNTY_STAR + slot) == mostStars)
        return the<TipController>().showConfirm(this, {.text = "当前存在五星悬赏任务，确定要刷新吗？", .onFirst = flush});
    }
    flush();
  }
  void takeOrShowStarPrize() {
    const auto& prize = X_EXTRA_PRIZE();
    if (!bounty(BOUNTY_PRIZE_TAKEN) && bounty(BOUNTY_STARS) >= prize.req_star)
      return request<c2s::boss_reward_take_star_prize>(ui.boxReward);
    std::vector<ItemGain> award;
    for (auto& item : prize.award) award.push_back({item.item_type, item.item_num});
    the<TipController>().showBoxAwards({.parent = ui.boxReward, .award = std::move(award), .offx = -50, .offy = 100});
  }
};
const View<BossRewardView> view{{}};
const TabWindow window{{.name = "BossRewardBaseView", .sys_id = {161}, .red_dot = 102610000},
                       Frame::Window,
                       "悬赏任务",
                       {{"BOSS悬赏", "BossRewardView", 102611000}}};
}  // namespace
