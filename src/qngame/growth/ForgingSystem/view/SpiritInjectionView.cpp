/*
 * Draws the page where worn pieces are raised a level at a time, and sends the request to raise
 * the chosen one. A touch on a row only calls choose(); show() fills the list, the enlarged part
 * and the texts from the step it is given. Rows and the enlarged part share showPart(), so both
 * read their lamps from the level in the same way. raise() changes nothing here: show() notices a
 * gained level by comparing the step with the one it drew last.
 */
#include "qngame/growth/ForgingSystem/Infusion.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
constexpr i64 stoneSources = 10201;

constexpr i64 LV_STYLE_EFFID = 79500, LV_STYLE_BIG_EFFID = 79530;  // the n-th colour of the lamps has the effect with this number + n
/// Levels 1 to 10 light ten lamps one by one in the first colour. Levels 11 to 20 change the lamps to the second colour, and so on.
void showLights(std::array<W, 10>& lights, i64 level, i64 effects) {
  // Taking 1 off first keeps a full row in its own colour: level 20 gives 1 full colour and 10 lit
  // lamps, where 20 / 10 would give 2 and none. At level 23, fullColours is 2, so lamps 1 to 3 get
  // effects + 3 and the other seven keep effects + 2.
  const i64 fullColours = level ? (level - 1) / 10 : 0;
  const i64 lit = level - 10 * fullColours;
  const i64 litEffect = effects + fullColours + 1;
  const i64 unlitEffect = fullColours ? effects + fullColours : 0;
  for (i64 n = 1; n <= 10; ++n) nth(lights, n)->loop(int(n <= lit ? litEffect : unlitEffect));
}

// One class serves the player and the hero: kind.hero decides whose job is read, which message is
// sent and which event follows a new level.
class SpiritInjectionView : public GrowthPage<Infusion> {
  struct Part {
    W self, img_icon, name, select, img_reddot;
    std::array<W, 10> img_;
  };
  struct {
    W lab_1, now, next, rlab1, rlab2, imgArrow, rlab3, rlab_coin, rlab_zls, btn_spirte_injection, btn_suit, suitLevel, rb_access;
    Part enhancedPart;
    RowList<Part, Infusion::Grid> lv1;
  } ui = bound();

 public:
  SpiritInjectionView() {
    raisesBy(ui.btn_spirte_injection);
    ui.btn_suit->clicked = [this] { the<ViewManager>().open(kind.suit->view); };
    ui.enhancedPart.self->clicked = [this] {
      if (getStep().place) the<TipController>().showItemCommTips(getStep().item, {.hideboth = true});
    };
    ui.rb_access->clicked = [this] { showSources(ui.rb_access, stoneSources); };
    ui.lab_1->setText(std::string(kind.caption));
    ui.lv1.onClick([this](const Infusion::Grid& grid) { choose(grid.place); });
    ui.lv1.onDraw([this](Part& part, const Infusion::Grid& grid) { showPart(part, grid); });
  }

 private:
  // Starts at the lowest level; among equal levels the first step wins, so levels 3, 1, 1 give the
  // second one's place. The steps must not be empty, because the result of the search is
  // dereferenced at once.
  i64 firstPlace(const Infusion& now) const override { return std::ranges::min_element(now.steps, {}, &Step::level)->place; }
  void showPart(Part& part, const Infusion::Grid& grid) {
    addGloabItemToNode(part.img_icon, grid.item, {.noEnable = true});  // a touch on the icon must choose the part, not open the item's tip
    part.name->setText(getItemNameTxt(grid.item.item_type));
    part.select->setVisible(grid.place == getStep().place);
    part.img_reddot->redDot = grid.isReady();
    // Told by address, so the enlarged part must be passed as ui.enhancedPart itself; a copy would
    // get the small effects.
    const bool isLarge = &part == &ui.enhancedPart;
    showLights(part.img_, grid.level, isLarge ? LV_STYLE_BIG_EFFID : LV_STYLE_EFFID);
  }
  void show(const Infusion& now, const Infusion::Grid& grid) override {
    // A copy, because steps with place 0 must not become rows while `now` has to stay as it is.
    // Such a step can still be drawn in the enlarged part.
    auto worn = now.steps;
    std::erase_if(worn, [](auto& g) { return !g.place; });
    ui.lv1.show(std::move(worn));
    if (grid.place) bringIntoSight(ui.lv1, firstFour);
    showPart(ui.enhancedPart, grid);
    const int job = int(characterOf(kind.hero).job);
    AttrShow current{.job = job};
    if (!grid.level) current.noValue = "0";  // level 0 lists the attributes of level 1, each with the value 0
    ui.rlab1->setText(text("注灵+%s", grid.level));
    ui.rlab2->setText(getTheAttrFormatStr(grid.attrId, current));
    ui.rlab3->setText(getTheAttrFormatStr(grid.nextAttrId, {.job = job}));
    ui.rlab_zls->setText(text("消耗注灵石：%s", grid.cost().text({.enough = "#4fb417", .lacking = "#ff0000", .number = std::to_string})));
    ui.rlab_coin->setText(priceText(grid.price(), {.enough = "#4fb317", .lacking = "#ff0000", .own = true}));
    // Counts from the stored position and not from the present one, so that drawing the page again
    // at the highest level doesn't push the texts another 190 to the right.
    for (auto& [part, usual] : usualPlaces) part->x = usual + (grid.nextAttrId ? 0 : 190);  // the highest level stands alone in the middle
    for (W ofNextLevel : {ui.next, ui.imgArrow, ui.rlab3, ui.rlab_zls, ui.rlab_coin}) ofNextLevel->setVisible(grid.nextAttrId != 0);
    ui.btn_spirte_injection->setText(grid.top ? "已满级" : "注  灵");
    ui.btn_spirte_injection->setEnabled(!grid.top);
    ui.suitLevel->setText(text("Lv.%s", now.suit.steps.front().level));
    ui.btn_suit->flash(now.suit.steps.front().isReady());
    // The place must match too: going from level 4 to 5 at place 3 counts, but choosing place 5
    // with its level 9 doesn't. lastPlace and lastLevel may change only after this comparison.
    const bool isNewLevel = grid.place == lastPlace && grid.level > lastLevel;
    constexpr i64 ofPlayer = 1, ofHero = 2;
    if (isNewLevel) dispatch(Event::TIP_NOVIECE{TIP_TYPE_LY, kind.hero ? ofHero : ofPlayer});
    lastPlace = grid.place;
    lastLevel = grid.level;
  }
  void raise(const Infusion::Grid& grid) override { sendFor<c2s::infuse_sp, c2s::hero_infuse_sp>(kind.hero, grid.place); }
  // Must stay declared after `ui`: members are initialised in that order, and this reads the
  // positions before show() can move anything.
  const std::array<std::pair<W, float>, 2> usualPlaces{{{ui.now, ui.now->x}, {ui.rlab2, ui.rlab2->x}}};
  i64 lastPlace = 0, lastLevel = 0;  // what show() has shown last
};
const GrowthPages<SpiritInjectionView> pages;
}  // namespace
