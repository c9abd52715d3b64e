/*
 * Keeps one act on display and connects its buttons to the server. showAct() finds an act by
 * badge, updateView() by the page's name, and turnTo() copies it, fills the heading and starts a
 * one-second clock. The clock and FactsChange events then lead through onClock() to update(),
 * which runs the derived page's refresh() under tryPage(). The showDeal() family sets what a
 * button's press does: a ready deal goes to request(), a locked one to a tip or another page.
 * request() sets `asked`, which acceptResult() later consumes.
 */
#include "qngame/events/ActManager/ActPage.h"

#include "qngame/events/ActManager/messages.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

static const Value nothing;  // stands for the table while a page has no act
ActPageBase::ActPageBase() {
  // The address of `nothing` means that there is no act yet, so tests compare the pointer and conf
  // can be read without a null check.
  act.conf = &nothing;
  listen<&ActPageBase::onChange>();
  if (auto* place = root().find("heading")) {
    Widget& heading = place->add(loadLayout("ActHeading"));
    constexpr float margin = 36;
    heading.child("my_act_des").width = place->width - margin;
  }
  for (auto& part : root().children)  // lists show this text while they are empty
    if (part->kind == Widget::Kind::List && !part->hasWords()) part->setText("暂无");
}
void ActPageBase::updateView() {
  if (act.conf != &nothing) return;  // the page already shows an act
  const auto& acts = the<ActManagerController>().getActs();
  const auto isOfPage = [this](const Act& known) { return known.view == getName(); };
  auto found = std::ranges::find_if(acts, [&](auto& known) { return known.open && isOfPage(known); });
  if (found == acts.end()) found = std::ranges::find_if(acts, isOfPage);  // none is open now
  if (found != acts.end()) return showAct(found->badge);
  // A recalled act goes straight to turnTo(), since showAct() would look up its badge among the
  // controller's acts.
  if (const auto unheld = recallAct(myself(), getName())) return turnTo(*unheld);  // of a festival that isn't held now
  for (auto& part : root().children) part->setVisible(false);                      // without an act, the player must find no button
}
void ActPageBase::showAct(i64 badge) {
  const Act* found = the<ActManagerController>().findAct(badge);
  // An unknown badge leaves the page as it was.
  if (!found) return;
  turnTo(*found);
  the<ActManagerController>().setFirstClickTab(badge);
}
/// The picture behind a page's heading, if its table names none.
static std::string_view usualBanner(const Act& act) {
  constexpr std::string_view views[] = {"ActTypeRXQB", "ActSubType_21", "ActSubType_22", "ActTypeLJCZ"};
  return std::ranges::count(views, act.view) ? "ui/kfhd/n_kfhd_lchl_title.jpg" : act.title;
}
void ActPageBase::turnTo(const Act& another) {
  // Must be worked out before the assignment below, after which the badges would be equal.
  const bool isOtherAct = another.badge != act.badge;
  act = another;
  if (act.festival && isOtherAct) the<GlobalController>().queryModuleInfo(act.module);  // its answer updates the page
  if (auto* rules = root().find("my_act_des")) rules->setText(act.getRulesText());
  if (auto* title = root().find("my_act_title")) title->setText(std::string(act.title));
  if (auto* top = root().find("img_top_bg")) top->setPictureName(std::string(act["icon"][1].text(usualBanner(act))));
  // Started before update(), which stops it if the page fails. In the opposite order a failed page
  // would keep a running clock.
  clock = every(1, [this] { onClock(); });
  // Fills the time label at once instead of a second later.
  if (update(isOtherAct)) onClock();
}
/// Shows the page again. If that fails, its tab disappears.
bool ActPageBase::update(bool isOtherAct) {
  if (tryPage(act, [&] { refresh(isOtherAct); })) return true;
  clock.stop();
  the<FactsController>().change();
  return false;
}
void ActPageBase::onChange(const Event::FactsChange&) {
  const Act* current = the<ActManagerController>().findAct(act.badge);
  // The page holds a copy, so new facts arrive only here. An act that is no longer found, or now
  // has another view, leaves the old copy in place.
  if (current && current->view == act.view) act = *current;
  if (act.conf != &nothing) onClock();  // without an act there is no time to show
}
void ActPageBase::onClock() {
  constexpr bool isOtherAct = false;
  if (!update(isOtherAct)) return;  // some pages change as time passes
  if (auto* time = root().find("my_act_time")) time->setText(getTimeText());
  tick();
}

void ActPageBase::request(W button, i64 operation, const RequestParts& parts, std::function<void()> answered) {
  const i64 index = parts.index.of(act);
  asked = true;
  if (act.festival)
    send<c2s::exec_festival_event>(act.festival, index, operation);
  else
    send<c2s::executeSpecialEvent>(act.script, index, operation, parts.text);
  restUntilAnswer({button}, [this, answered = std::move(answered)] {
    // Cleared before the callback runs, so that a further request sent from `answered` keeps its
    // own mark.
    asked = false;
    if (answered) answered();
  });
}
void ActPageBase::showDeal(W button, const Deal& deal, const ClaimTexts& texts, std::function<void()> onLocked) {
  showClaim(button, deal.claim, texts);
  // Overrules what showClaim() set, and must come before the next line, which may move onLocked
  // away.
  if (deal.claim == Claim::Locked) button->setEnabled(onLocked != nullptr);
  // The deal is captured by value, but canPay() runs at the press, so it judges what the player
  // owns then.
  button->clicked = isReady(deal) ? [this, button, deal] { request(button, canPay(myself(), deal), deal.operation); } : std::move(onLocked);
}
void ActPageBase::showDeal(W button, const Deal& deal, const ClaimTexts& texts, const Can& whyLocked) {
  // This handler is never empty, so a locked button stays enabled and can explain itself.
  showDeal(button, deal, texts, [whyLocked] { refuse(whyLocked); });
  button->grey = deal.claim == Claim::Locked;
}
void ActPageBase::showPaidDeal(W button, const Deal& deal, std::string_view locked) {
  showDeal(button, deal, {"领取奖励", locked, "已领取"}, [this] { leadTo(TransportUtil::toRecharge); });
}
void ActPageBase::showGoal(W button, const Deal& deal, const ClaimTexts& texts, i64 link) {
  showDeal(button, deal, texts, [this, link] { leadTo(link); });
  showWay(button, link);
  // Comes after showWay(): once the deal isn't locked, it no longer matters whether the linked
  // page is open.
  if (deal.claim != Claim::Locked) button->grey = false;
}
void ActPageBase::leadTo(std::string_view command) { TransportUtil::leave(getWindow(), command); }
void ActPageBase::leadTo(i64 link) { TransportUtil::leave(getWindow(), link); }
void ActPageBase::offerRecharge(std::string question) {
  the<TipController>().showConfirm(this, {.text = std::move(question), .onFirst = [this] { leadTo(TransportUtil::toRecharge); }});
}
