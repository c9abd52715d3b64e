#include "qngame/shared/growth/GrowthPage.h"

#include "core/data/gamedata.h"
#include "core/ui/audio.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Success.h"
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
                                    for (auto* kind : rules->kinds) rules->getSteps(myself(), *kind);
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
void GrowthPageBase::tellsToHold(W button, W hint) {
  holdHint = hint;
  button->touched = [this](const Touch& touch) { isTapped = touch.phase == Touch::Ended; };
}
/// Shows the hint to hold the button at the third tap within a second.
void GrowthPageBase::countTap(const Step& step) {
  hideHint();
  if (!holdHint.widget || !step.isReady()) return;
  const double now = the<GameData>().getCurServerTime();
  const bool isThirdTap = isTapped && now - tapBeforeLast < 1;  // a held button is pressed again and again without being tapped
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
/// Finds the largest figure or picture, which is what the page is about. Lists don't count: their rows only choose it.
static void findLargest(Widget& w, Widget*& largest) {
  if (!w.visible || w.kind == Widget::Kind::List) return;
  const auto sideOf = [](const Widget& of) { return std::min<float>(of.width, of.height); };
  const bool isFigure = w.kind == Widget::Kind::Holder || w.getIntParam("stage");
  if (isFigure && sideOf(w) > sideOf(*largest)) largest = &w;
  for (auto& c : w.children) findLargest(*c, largest);
}
void GrowthPageBase::shine() {
  Widget* raised = buttons.front().widget;
  findLargest(root(), raised);  // mostly the page shows something larger than its button
  ::shine({raised});
  sound = after(0.1, [] { the<Audio>().playEffect("forge_success"); });  // Audio drops it if the success has just had this sound
}
JumpTip GrowthPageBase::sourcesBeside(W beside, i64 id) {
  return {.parent = beside, .id = id, .offx = 142, .offy = 35, .callFunc = guard([this] { getWindow().close(); })};
}
void GrowthPageBase::showSources(W beside, i64 id) { the<TipController>().showTipJumpView(sourcesBeside(beside, id)); }
void GrowthPageBase::showSourcesOf(W beside, i64 item_type, i64 usual) {
  const auto item = getItemData(item_type);
  const i64 ways = item && item->bottom_id ? item->bottom_id : usual;
  open(Open::GetWayView{.title = "获取途径", .item_type = item_type, .ways = ways, .beside = sourcesBeside(beside, ways)});
}
