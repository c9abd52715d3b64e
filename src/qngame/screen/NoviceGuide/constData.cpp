/*
 * Looks up a guide's number in a table of chains, which is built on the first call and says which
 * widget of which view each step points at.
 */
#include "qngame/screen/NoviceGuide/GuidePause.h"
#include "qngame/screen/NoviceGuide/GuideSteps.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/common/Guides.h"

/// Most guides point at the one button that activates what their page is about. Auto-battle is paused only for pages that continue it
/// afterwards.
const GuideChain* getGuideChain(i64 guide) {
  using namespace NoviceConst;
  constexpr std::optional<double> pause = GuidePause::usualStart;
  constexpr std::optional<double> none;
  const auto pointAtButtonOf = [](i64 guide, std::string_view page, std::optional<double> stopAI) {
    return GuideChain{guide, {{.show = {.viewName = page, .widgetName = "act_btn"}}}, stopAI};
  };
  // Takes the last row's button: with three rows, that is rows.2.img_btn. The lambda captures
  // nothing, so the table can keep it after this call.
  constexpr auto buttonForThreefold = [](BaseView& view) {
    auto* rows = view.root().find("rows");
    // Calling back() on an empty list is undefined, so a view without rows yields nullptr instead.
    return rows && !rows->children.empty() ? rows->children.back()->find("img_btn") : nullptr;
  };
  // Static, because callers receive pointers into it. Guides that share a page still need an entry
  // each, since the search compares only the guide.
  static const GuideChain all[] = {
      {guide_expRun,
       {{.show = {.viewName = "LyfmResultView", .widgetName = "btnClose"}},
        {.show = {.viewName = "LyfmRewardView", .widgetFunc = buttonForThreefold}}}},
      pointAtButtonOf(guide_role_jingjie, "JingJieView", pause),
      pointAtButtonOf(guide_hero_jingjie, "HeroJingJieView", pause),
      pointAtButtonOf(guide_Pet, "PetView", pause),
      pointAtButtonOf(guide_PanGuShenLi, "PanGuShenLiView", none),
      pointAtButtonOf(guide_WuHun, "HeroEnlivenerView", none),
      pointAtButtonOf(guide_juexue_xn, "JueXueView", pause),
      pointAtButtonOf(guide_juexue_bj, "JueXueView", pause),
      pointAtButtonOf(guide_juexue_qg, "JueXueView", pause),
      pointAtButtonOf(guide_juexue_sq, "JueXueView4", pause),
  };
  const auto chain = std::ranges::find(all, guide, &GuideChain::guide);
  // The end lies past the last entry and must not be read, so an unknown guide gives nullptr.
  return chain == std::end(all) ? nullptr : chain;
}
