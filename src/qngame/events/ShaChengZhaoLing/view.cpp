#include "core/ui/motion.h"
#include "qngame/events/ShaChengZhaoLing/Edicts.h"
#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// Sells the five tiers of sponsorship. The list shows four of them. Once the fourth is bought, the fifth is offered, and the list can be
/// dragged.
class ShaChengZhaoLingView : public FactsView<Sponsorships> {
  struct Showcase {
    W node_effct, name;
  };
  struct {
    W rightClickPanel, imgDes, leftTitle, leftEffectNode, btnCharge, getFlag, btnEdicts;
    std::array<W, sponsorshipTiers> button_;
    std::array<W, 3> show_award_;
    AwardList awardGridList;
  } ui = bound();
  std::array<Showcase, 3> showcases;
  i64 chosen = 0;
  bool showsLastTier = false;       // whether the list shows tiers 2 to 5, instead of 1 to 4
  bool wasLastTierOffered = false;  // whether the fifth tier was already offered
  bool hasDragged = false;          // whether this touch has dragged the list; if so, it chooses no tier
  float touchedAt = 0;

 public:
  ShaChengZhaoLingView() {
    for (size_t i = 0; i < showcases.size(); ++i) bindWidgets(&showcases[i], reflect::fields<Showcase>, *ui.show_award_[i]);
    for (i64 tier = 1; tier <= sponsorshipTiers; ++tier) {
      const W button = nth(ui.button_, tier);
      onClick<&ShaChengZhaoLingView::press>(button, tier);
      // The buttons fill the list, so a drag begins on one of them. Its touches count from the button's upper edge, not from the list's.
      button->touched = [this, button](const Touch& touch) { drag({touch.phase, touch.x, touch.y + button->y}); };
    }
    onClick<&ShaChengZhaoLingView::takeOrBuy>(ui.btnCharge);
    ui.btnEdicts->clicked = [] { the<ViewManager>().open("EdictView"); };
    listen<&ShaChengZhaoLingView::markEdicts>();
    ui.rightClickPanel->touched = [this](const Touch& touch) { drag(touch); };
  }
  void updateView() {
    const Sponsorships now(myself());
    chosen = tierToOffer(now);
    wasLastTierOffered = isLastTierOffered(now);
    // The list has room for four of the five tiers. Once the last one is offered, the list shows it, unless the chosen tier is near the
    // top.
    const bool isNearTheTop = chosen <= 2;
    showsLastTier = wasLastTierOffered && !isNearTheTop;
    FactsView::updateView();
    markEdicts({});
  }
  void jump(std::span<const i64> path) override {
    if (!path.empty() && path[0] >= 1 && path[0] <= sponsorshipTiers) choose(path[0]);
  }

 private:
  void markEdicts(const Event::FactsChange&) { ui.btnEdicts->redDot = Edicts(myself()).hasPrize(); }
  /// The first tier whose award waits; without one, the first that isn't bought yet.
  static i64 tierToOffer(const Sponsorships& now) {
    for (const i64 state : {SPONSORSHIP_BOUGHT, SPONSORSHIP_NONE})
      if (const auto tier = std::ranges::find(now.states, state); tier != now.states.end()) return tier - now.states.begin() + 1;
    return 1;
  }
  static bool isLastTierOffered(const Sponsorships& now) { return now[sponsorshipTiers - 1] != SPONSORSHIP_NONE; }
  void show(const Sponsorships& now) override {
    const bool isNewlyOffered = isLastTierOffered(now) && !wasLastTierOffered;
    if (isNewlyOffered) {
      wasLastTierOffered = true;
      showsLastTier = true;
    }
    showButtons(now);
    const auto& tier = getSponsorshipTier(chosen);
    ui.imgDes->setPictureName(tier.middle_img_des_path);
    ui.imgDes->setText(tier.text_des.value_or(""));
    ui.leftTitle->setPictureName(tier.left_effect_img_name);
    ui.leftTitle->setText(std::string(TQ_NAME_DEFINT(chosen)));
    ui.leftEffectNode->setPictureName(tier.left_effect_conf ? "" : tier.figure.value_or(""));
    showFigure(ui.leftEffectNode, tier.left_effect_conf.value_or(PrizeFigure()));
    for (size_t i = 0; i < showcases.size(); ++i) showBenefit(showcases[i], tier, i);
    ui.awardGridList.show(itemsOf(tier.awards()), {.bgPath = "common_item_high_bg_8.png"});
    showAction(now[chosen]);
  }
  void showButtons(const Sponsorships& now) {
    constexpr i64 rows = 4;  // the list has room for four of the five tiers
    const i64 firstShown = showsLastTier ? 2 : 1;
    for (i64 tier = 1; tier <= sponsorshipTiers; ++tier) {
      const W button = nth(ui.button_, tier);
      const i64 row = tier - firstShown;
      const bool isInSight = row >= 0 && row < rows;
      button->setVisible(isInSight);
      if (isInSight) button->setPosition(30, 70 + 74 * float(row));
      button->lettering = text("zzhl_btn_text_%s_%s.png", tier == chosen ? "s" : "n", tier);
      button->setText(std::string(TQ_NAME_DEFINT(tier)));
      button->checked = tier == chosen;
      const bool isAwardWaiting = now[tier] == SPONSORSHIP_BOUGHT;  // the next state is SPONSORSHIP_AWARD_TAKEN
      button->redDot = isAwardWaiting;
    }
  }
  static void showBenefit(Showcase& ui, const SponsorshipTier& tier, size_t place) {
    const bool isThere = place < tier.benefits.size();
    ui.name->setText(isThere ? tier.benefits[place].text_des : "");
    const PrizeFigure figure = isThere ? tier.showcases[place] : PrizeFigure();
    Widget& stage = showFigure(ui.node_effct, figure);
    const bool isPicture = !figure.item_type && !figure.effect;
    if (isPicture) runArrowAction({&stage}, {.x = 0, .y = 10});  // floats up and down
  }
  void showAction(i64 state) {
    const bool isBought = state == SPONSORSHIP_BOUGHT;
    ui.btnCharge->setVisible(state != SPONSORSHIP_AWARD_TAKEN);
    ui.btnCharge->flash(isBought);
    ui.btnCharge->setText(isBought ? "领取奖励" : text("赞助%s元", the<ShaChengZhaoLingController>().getSCZLRmbReq(chosen)));
    ui.btnCharge->lettering = isBought ? "zzhl_text_o_2.png" : text("zzhl_btn_lab_%s.png", chosen);
    ui.getFlag->setVisible(state == SPONSORSHIP_AWARD_TAKEN);
  }

  void press(i64 tier) {
    if (!hasDragged) choose(tier);
  }
  void choose(i64 tier) {
    const bool isLastTier = tier == sponsorshipTiers;
    if (tier == chosen) return;
    if (isLastTier && !isLastTierOffered(shown())) return;
    chosen = tier;
    if (isLastTier) showsLastTier = true;
    refresh(true);  // draws the window again, although the sponsorships are the same
  }
  /// Moves the list once the finger has gone far enough: upwards to its last tier, downwards to its first.
  void drag(const Touch& touch) {
    constexpr float enough = 50;
    if (touch.phase == Touch::Began) {
      touchedAt = touch.y;
      hasDragged = false;
    }
    if (!isLastTierOffered(shown())) return;  // the list has room for all other tiers
    const float down = touch.y - touchedAt;
    if (down <= -enough) showLastTier(true);
    if (down >= enough) showLastTier(false);
  }
  void showLastTier(bool on) {
    if (showsLastTier == on) return;
    showsLastTier = on;
    hasDragged = true;
    refresh(true);  // although the sponsorships are the same
  }
  void takeOrBuy() {
    if (shown()[chosen] == SPONSORSHIP_BOUGHT) return request<c2s::take_sczl_prize>(ui.btnCharge, chosen);
    ask(Ask::reqReCharge{rechargeOf(chosen)});
  }
};
const View<ShaChengZhaoLingView> view{{.style = Style::Modal, .sys_id = {SYS_SCZL}, .red_dot = 100810000}};
}  // namespace
