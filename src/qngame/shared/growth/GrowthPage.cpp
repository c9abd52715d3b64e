#include "qngame/shared/growth/GrowthPage.h"

#include "core/data/gamedata.h"
#include "core/ui/audio.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/tipViews.h"

static const Badges badges{[] {
  for (auto* rules : GrowthRules::inOrder())
    for (auto* kind : rules->kinds)
      if (kind->badge)
        the<FactsController>().addBadge(kind->badge, [rules, kind] {
          if (kind->hero && !the<MainHeroData>().exists()) return false;
          return std::ranges::any_of(rules->getSteps(myself(), *kind), &Step::invites);
        });
}};
/// Reads the tables by which badges are judged. Otherwise each badge's first judgement would take so long that the badge wouldn't be judged
/// again for many seconds.
static const LoadingStep tables{LoadingStep::AllControllers + 10, "growth tables", [] {
                                  for (auto* rules : GrowthRules::inOrder())
                                    for (auto* kind : rules->kinds) protect("growth tables", [&] { rules->getSteps(myself(), *kind); });
                                }};

std::vector<Step> stepsOfPage(const PlayerFacts& player, std::string_view view) {
  for (auto* rules : GrowthRules::inOrder())
    for (auto* kind : rules->kinds)
      if (kind->view == view) return rules->getSteps(player, *kind);
  throw Error(text("no GrowthRules have a page for the view %s", view));
}

GrowthPageBase::GrowthPageBase() { listen<&GrowthPageBase::onChange>(); }
void GrowthPageBase::raisesBy(W button) {
  buttons.push_back(button);
  onClick<&GrowthPageBase::press>(button);
}
/// From now on, the page tells players who tap the button fast to hold it instead: countTap() then shows `hint`.
void GrowthPageBase::tellsToHold(W button, W hint) {
  holdHint = hint;
  // A held button is pressed again and again. Only a press at the end of a touch is a tap.
  button->touched = [this](const Touch& touch) { isTapped = touch.phase == Touch::Ended; };
}
/// Called for each press of the button, also for those that repeat while it is held. At the third tap within a second, shows the hint to
/// hold the button.
void GrowthPageBase::countTap(const Step& step) {
  hideHint();
  if (!holdHint.widget || !step.isReady()) return;
  const double now = the<GameData>().getCurServerTime();
  const bool isThirdTap = isTapped && now - tapBeforeLast < 1;
  holdHint->setVisible(isThirdTap);
  tapBeforeLast = lastTap;
  lastTap = now;
}
void GrowthPageBase::hideHint() {
  if (holdHint.widget) holdHint->setVisible(false);
}
void GrowthPageBase::showButtons(const Step& step, bool flashing) {
  if (step.top) hideHint();
  for (W button : buttons) {
    button->setEnabled(true);  // even a grey button can be pressed: it then shows why there is no step
    button->grey = step.top;
    button->flash(flashing);
  }
}
/// Returns the largest figure or picture in the widget, which is what the page is about; `other` if none is larger than that. Lists don't
/// count: their rows only choose it.
static Widget& largestOf(Widget& w, Widget& other) {
  if (!w.visible || w.kind == Widget::Kind::List) return other;
  const auto sideOf = [](const Widget& of) { return std::min<float>(of.width, of.height); };
  const bool isFigure = w.kind == Widget::Kind::Holder || w.getIntParam("stage");
  Widget* largest = isFigure && sideOf(w) > sideOf(other) ? &w : &other;
  for (auto& c : w.children) largest = &largestOf(*c, *largest);
  return *largest;
}
/// Returns the holder in `w` that stands in front of the middle of the stage. It would hide an effect that plays on the stage itself.
/// `behind`: what to return if there is none.
static Widget& standingOn(const Widget& stage, Widget& w, Widget& behind) {
  if (!w.visible || w.kind == Widget::Kind::List) return behind;
  const Rect place = w.getWorldRect(), back = stage.getWorldRect();
  const bool fits = &w != &stage && place.width <= back.width;
  const bool isInside = fits && place.has(back.x + back.width / 2, back.y + back.height / 2);
  if (isInside && w.kind == Widget::Kind::Holder) return w;
  Widget* front = &behind;
  for (auto& c : w.children) front = &standingOn(stage, *c, *front);
  return *front;
}
void GrowthPageBase::celebrate() {
  if (!isShow()) return;  // the player has turned to another tab before the answer came
  Widget* const row = raisedRow();
  Widget& largest = row ? *row : largestOf(root(), *buttons.front().widget);  // the button itself if the page shows nothing larger
  if (celebration) return showSuccess({&standingOn(largest, root(), largest)}, *celebration);
  shine({&largest});
  sound = after(0.1, [] { the<Audio>().playEffect("forge_success"); });  // Audio drops it if the success has just had this sound
}
JumpTip GrowthPageBase::sourcesBeside(W beside, i64 id) {
  const auto leave = guard([this] { getWindow().close(); });
  return {.parent = beside, .id = id, .offx = 142, .offy = 35, .callFunc = leave, .material = getMaterial()};
}
void GrowthPageBase::showSources(W beside, i64 id) { the<TipController>().showTipJumpView(sourcesBeside(beside, id)); }
void GrowthPageBase::showSourcesOf(W beside, i64 item_type, i64 usual) {
  const auto item = getItemData(item_type);
  showWaysTo(beside, item_type, item && item->bottom_id ? item->bottom_id : usual);
}
void GrowthPageBase::showWaysTo(W beside, i64 item_type, i64 ways) {
  open(Open::GetWayView{.title = "获取途径", .item_type = item_type, .ways = ways, .beside = sourcesBeside(beside, ways)});
}
