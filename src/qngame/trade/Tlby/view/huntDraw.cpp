/*
 * Holds what the windows of the hunt share: the labels for price, time and certain prize, the
 * player's own finds, and the course of a draw. requestDraws() first settles what happens about
 * lacking tokens, then sends the draw and calls `sent`, where a window can let its buttons rest.
 * The labels are worked out from the facts at the moment of the call, so a window has to ask for
 * them again after a change.
 */
#include "qngame/trade/Tlby/view/huntDraw.h"

#include "core/data/time.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/trade/Tlby/TlbyController.h"

using namespace TlbyConst;

TreasureHunt hunt() { return TreasureHunt(myself()); }
std::string huntTimeLeft() {
  if (const Can open = hunt().isOpen(); !open) return text("<font align='center'>%s</font>", open.why);
  return text("<font align='center'>活动时间：<font color='#4fb417'>剩余%s</font></font>", Time::getRemainTime5(hunt().getTlmbOverTime()));
}
std::vector<Finding> ownFinds() {
  constexpr size_t shownFinds = 20;
  const auto& log = the<TlbyController>().getTlbyAwardList();
  std::vector<Finding> finds;
  // Goes from the end of the list to its start: of 25 finds, the 25th comes first and the 6th
  // last. `who` stays empty, so these lines begin with the verb.
  for (auto find = log.rbegin(); find != log.rend() && finds.size() < shownFinds; ++find) finds.push_back({.item = *find});
  return finds;
}
std::string priceLabel(i64 draws) {
  // Only a single draw can be free; the label for ten always shows the tokens. With 3 tokens it
  // reads 3/10 in red.
  if (draws == 1 && hunt().getTlmbFree()) return "<font align=center color='#3ce50e'>本次免费</font>";
  const i64 tokens = hunt().getTokens();
  return text(
      "<font align=center valign='center'><img src ='%s' valign = center color='#ffffff' width=55 height=55></img><font "
      "color=%s>%s/%s</font></font>",
      getItemIcon(TLBY_TLL), tokens >= draws ? "#3ce50e" : "#ff0000", tokens, draws);
}
std::string certainLabel() {
  return text("<font align=center>再探宝<font color=#17f931>%s</font>次必定获得神装</font>", hunt().untilCertain());
}
void restWhileDrawing(const std::vector<W>& buttons) {
  constexpr double afterAnswer = 1;  // seconds for which the buttons stay disabled after the finds have come
  // The buttons are copied into the callback, because it runs after this function has returned.
  restUntilAnswer(buttons, [buttons] {
    for (W button : buttons) button->rest(afterAnswer);
  });
}
void requestDraws(const BaseView* of, i64 draws, std::function<void()> sent) {
  auto& tips = the<TipController>();
  // If 3 tokens are lacking, the cost is 3 times the price of one. Both numbers go into the
  // question.
  const i64 lacking = hunt().lacks(draws);
  const i64 cost = lacking * tokenPrice;
  // Captures by value, since the question may be answered long after this function has returned.
  // Calling `sent` here makes it run after either way to a draw, and not at all if the player
  // declines.
  const auto draw = [draws, sent = std::move(sent)] {
    send<c2s::xlmb_draw>(draws);
    sent();
  };
  const bool buysWithoutAsking = tips.getInitTag(autoBuyTokens);
  // No purchase is sent on its own: the request carries just the number of draws, also when tokens
  // are lacking.
  if (!lacking || buysWithoutAsking) return draw();
  const auto buy = [draw, cost] {
    // Checked when the player confirms and not before the question, so that the diamonds they have
    // by then count.
    if (!the<MainPlayData>().has(Diamond, cost)) return the<TipController>().showTipsGetItem(Diamond);
    draw();
  };
  // The key is the tag that is read above and that the button on the page of the hunt switches, so
  // a choice made in the question shows there too.
  tips.showOnceAgainToday(of, {.des = text("<font align=center>寻龙令不足！<br/>是否消耗<font color='#4fb417'>%s钻石</font>购买<font "
                                           "color='#4fb417'>寻龙令*%s</font>，并立即寻宝？</font>",
                                           cost, lacking),
                               .key = autoBuyTokens,
                               .confirmCall = buy,
                               .labShow = "寻龙令不足自动购买",
                               .hideLogin = true});
}
// The prize counts from 1. Without an open stage, or without a wish at that place, the result is
// an empty item.
Item wishOf(i64 prize) {
  const auto row = hunt().row();
  const auto wishes = row ? awardsOf(row->wish_types, row->wish_nums) : std::vector<Item>();
  return hasPlace(wishes, prize) ? nth(wishes, prize) : Item();
}
/// The piece that the player wears in this place, or else the simplest one for it.
i64 divinePieceAt(i64 pos) {
  const auto& worn = myself().package(PACKAGE_TYPE_RXSZ);
  if (const auto piece = worn.find(pos); piece != worn.end()) return piece->second.item_type;
  constexpr i64 lastPlaceByJob = 10;
  // Places up to 10 are looked up at level 1 under the function's default wearer. Those after it,
  // such as the cape at 15, are looked up at level 5 for anybody.
  const bool dependsOnJob = pos <= lastPlaceByJob;
  if (dependsOnJob) return getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, pos, 1);
  constexpr i64 firstLevel = 5;  // there are no lower pieces for these places
  constexpr Wearer anybody{};
  return getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, pos, firstLevel, anybody);
}
