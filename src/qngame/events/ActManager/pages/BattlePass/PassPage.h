/*
 * Runs the head with level, progress bar and buttons for a page whose model R offers `pass` and
 * `deals()`. The constructor wires the buttons, and showHead redraws the head from the progress it
 * is given. Presses and showHead also read shown(), so the model must be in place before either.
 */
#pragma once
#include "core/ui/tabs.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/BattlePass/BattlePass.h"
#include "qngame/shared/tips/TipController.h"

/// The common part of the page with the pass and the page with its tasks: progress, buying experience, taking all prizes, and a button to
/// the other page.
template <class R> class PassPage : public ActPage<R> {
  struct Head {
    W lab_value, pro, levelLab, btnGet, buyExp, taskBtn;
  };
  struct {
    Head levelBG;
  } page = this->bound();
  Head& head = page.levelBG;

 protected:
  /// `otherPage` returns the page to which taskBtn leads.
  explicit PassPage(i64 (*otherPage)(const Act& act)) {
    head.btnGet->clicked = [this] {
      // The server answers success even when nothing is ready, so the player is told here.
      if (std::ranges::none_of(this->shown().deals(), isReady)) return refuse("暂无奖励可领取");
      this->request(head.btnGet, BattlePass::takeAll);
    };
    head.buyExp->clicked = [this] { buyExp(); };
    head.taskBtn->clicked = [this, otherPage] {
      const i64 page = otherPage(this->getAct());
      this->getWindow().jump(std::span(&page, 1));
    };
  }
  void showHead(const PassProgress& pass) {
    const i64 gained = pass.exp - pass.expOfLevel();
    // With levels beginning at 500 and 1200, 700 experience gives 200 of 200 + 500 = 700.
    const i64 needed = pass.isTop() ? 1 : gained + pass.missing();
    head.pro->setProgress(pass.isTop() ? 1. : double(gained), double(needed));
    head.lab_value->setText(pass.isTop() ? "<font align=center>已满级</font>"
                                         : text("<font align=center>战令经验:<font color='#00bd16'>%s/%s</font></font>", gained, needed));
    head.levelLab->setText(text("%s", pass.level));
    // The first call has no earlier level to compare, so opening the page celebrates nothing. A
    // rise while the page is hidden still raises `highest` and is not celebrated later.
    const i64 before = highest.value_or(pass.level);
    highest = std::max(before, pass.level);
    if (pass.level > before && this->isShow()) {
      constexpr int risen = 79302;
      head.levelLab->effect(risen);
      the<TipController>().showTip("战令等级成功提升");
    }
    const bool any = std::ranges::any_of(this->shown().deals(), isReady);
    head.buyExp->grey = pass.isTop();
    head.btnGet->grey = !any;
    head.btnGet->flash(any);
  }

 private:
  std::optional<i64> highest;  // the highest level that the page has shown
  void buyExp() {
    const PassProgress& pass = this->shown().pass;
    if (const Can can = pass.canBuy(); !can) return refuse(can);
    the<TipController>().showConfirm(
        this,
        {.text = text("<font align=center>确定花费<font color='#00ff00'>%s钻石</font>购买<font color='#00ff00'>%s战令经验</font>吗?<br/>"
                      "购买后战令等级由%s级→%s级</font>",
                      pass.price(), pass.missing(), pass.level, pass.level + 1),
         .onFirst = [this, pass] {
           // The captured copy keeps the amount and price the player confirmed. If experience was
           // gained meanwhile, the server finds another missing() and refuses.
           const Can canPay = myself().owned(Diamond) >= pass.price() ? Can() : Diamond;
           this->request(head.buyExp, canPay, pass.missing(), {.index = experienceOfPass});
         }});
  }
};
