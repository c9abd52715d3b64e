#pragma once
#include <deque>

#include "core/net/message.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/tips/Success.h"

/// In a growth page, players raise something step by step. The page is a class over its layout that shows a record, and the record is a
/// plain struct with a list of steps:
///   struct Infusion {
///     struct Kind : GrowthKind { ... };                       // what sets the player's page apart from the hero's
///     static constexpr Kind kinds[] = {{{"SpiritInjectionView", 100061120}, ...}, {{"HeroSpiritInjectionView", 100062120, true}, ...}};
///     std::vector<Step> steps;                                // or of a struct that derives from Step
///     Infusion(const Grower& who, const Kind& kind);
///     bool operator==(const Infusion&) const = default;
///   };
///   class SpiritInjectionView : public GrowthPage<Infusion> { ... };
///   const GrowthPages<SpiritInjectionView> pages;             // one for each kind; the badge is lit while a step can be made
/// All that can change on the page stands in the record: show() runs when a new one differs from the last, or another step is chosen, or
/// the Measures differ.
class GrowthPageBase : public BaseView {
 protected:
  GrowthPageBase();
  virtual void refresh(bool anew) = 0;  // anew: shows the record even if it is the same as before
  virtual void press() = 0;
  virtual i64 getMaterial() const = 0;             // the item that the chosen step takes; 0: none
  virtual Widget* raisedRow() { return nullptr; }  // the row that shows what has risen, if nothing but a list shows it
  /// A press on this button takes the chosen step, or shows why it can't be taken. The button flashes while flashesFor(step), and can't be
  /// pressed again until the server has answered.
  void raisesBy(W button);
  /// By default, a light shines on the thing that has risen. A page whose successes are greater says in its constructor how it celebrates
  /// them instead.
  void celebratesBy(Success how) { celebration = how; }
  void showButtons(const ::Step& step, bool flashing);
  void tellsToHold(W button, W hint);  // shows the hint to players who tap the button fast: they could hold it instead
  void countTap(const ::Step& step);
  void hideHint();
  void celebrate();                    // on the thing that has risen
  void showSources(W beside, i64 id);  // the ways to get something; following one closes the window
  /// Shows the ways to get the item, and where it is sold. usual: the ways for an item that has none of its own.
  void showSourcesOf(W beside, i64 item_type, i64 usual);
  void showWaysTo(W beside, i64 item_type, i64 ways);  // the same with these ways, whatever the item has of its own

  std::vector<W> buttons;

 private:
  struct JumpTip sourcesBeside(W beside, i64 id);
  void onChange(const Event::FactsChange&) { refresh(false); }
  std::optional<Success> celebration;  // nothing: a light
  Timer sound;
  W holdHint;
  double lastTap = 0, tapBeforeLast = 0;  // seconds of server time
  bool isTapped = false;                  // whether the last touch of the button was a tap; false: it is held
};

template <class R> class GrowthPage : public GrowthPageBase {
 public:
  using Record = R;
  using Kind = typename R::Kind;
  using Step = typename decltype(R::steps)::value_type;
  void updateView() {
    place = scrolledTo = 0;
    refresh(true);
  }

 protected:
  virtual void show(const R& now, const Step& step) = 0;
  virtual void raise(const Step& step) = 0;                                   // sends the request for the step
  virtual void refused(const Step& step) { ::refuse(step); }                  // shows why; a page may lead to what is lacking instead
  virtual bool flashesFor(const Step& step) const { return step.invites(); }  // whether the button flashes while this step is chosen
  virtual i64 firstPlace(const R& now) const {  // the place that is chosen when the page opens: the first one that the button flashes for
    const auto first = std::ranges::find_if(now.steps, [this](auto& step) { return flashesFor(step); });
    return (first == now.steps.end() ? now.steps.front() : *first).place;
  }
  void choose(i64 chosen) {
    // Forgets the step that the server was asked for. Otherwise the light for its success would fall on the step that is chosen now.
    if (asked && chosen != asked->place && !hasSucceeded(*asked)) asked.reset();
    hideHint();
    place = chosen;
    refresh(true);
  }
  /// A moment after a success, chooses the next step that can be taken, unless the player has chosen another one meanwhile.
  void moveOn() {
    constexpr double celebrates = 0.5;
    if (!moving)
      moving = after(celebrates, [this, raised = place] {
        const R now({myself(), kind.hero}, kind);
        const i64 next = firstPlace(now);
        if (isShow() && place == raised && stepAt(now, next).isReady()) choose(next);
      });
  }
  /// Scrolls a list of the steps to the chosen one, but only once for each choice: the player can scroll on from there. When the page
  /// opens, the chosen step becomes the first in sight, unless it is one of the first `staying` steps. After a touch, the list moves only
  /// as far as it must.
  static constexpr size_t firstFour = 4;
  void bringIntoSight(auto& rows, size_t staying = 0) {
    const bool hasJustOpened = !scrolledTo;
    if (std::exchange(scrolledTo, place) == place) return;
    const size_t row = rows.indexOf(getStep());
    if (hasJustOpened)
      rows.scrollTo(row < staying ? 0 : row);
    else
      rows.scrollInto(row);
  }
  const R& shown() const { return record.value(); }
  const Step& getStep() const { return stepAt(*record, place); }  // the chosen step
  const Kind& kind = *std::ranges::find(R::kinds, getName(), &Kind::view);

 private:
  void refresh(bool anew) override {
    R now({myself(), kind.hero}, kind);
    if (now.steps.empty()) now.steps.emplace_back().refuses("尚未开启");
    const Measures shownFor = std::exchange(measures, the<FactsController>().getMeasures());  // pages show them beside the record
    if (!anew && record && *record == now && shownFor == measures) return;
    record.emplace(std::move(now));
    if (!place) place = firstPlace(*record);
    showButtons(getStep(), flashesFor(getStep()));
    show(*record, getStep());
  }
  void press() override {
    const Step step = getStep();
    countTap(step);
    if (!step.isReady()) return refused(step);
    asked = step;
    successesBefore = countSuccesses();
    raise(step);
    restUntilAnswer(buttons, guard([this] {
                      const auto answered = std::exchange(asked, {});
                      if (answered && hasSucceeded(*answered)) celebrate();
                    }));
  }
  i64 getMaterial() const override { return getStep().cost().itemtype; }
  static const Step& stepAt(const R& of, i64 place) {
    const auto at = std::ranges::find(of.steps, place, &Step::place);
    return at == of.steps.end() ? of.steps.front() : *at;
  }
  /// Whether the server has taken the step that it was asked for. Its report also counts if the page still shows the same step, as after a
  /// new piece has gone into the bag.
  bool hasSucceeded(const Step& before) const { return countSuccesses() > successesBefore || hasRisen(before); }
  bool hasRisen(const Step& before) const {
    const R now({myself(), kind.hero}, kind);
    const auto at = std::ranges::find(now.steps, before.place, &Step::place);
    return at != now.steps.end() && (at->level > before.level || at->attrId != before.attrId);
  }
  std::optional<R> record;
  std::optional<Step> asked;  // the step that the server was asked for, until it has answered
  i64 successesBefore = 0;    // countSuccesses() when the server was asked
  i64 place = 0;              // of the chosen step; 0: none has been chosen yet
  i64 scrolledTo = 0;         // the place to which bringIntoSight() has scrolled
  Measures measures;
  Timer moving;
};

/// Sends the player's or the hero's form of a request: sendFor<c2s::infuse_sp, c2s::hero_infuse_sp>(hero, place)
template <class Role, class Hero, class... A> void sendFor(bool hero, A... values) {
  if (hero)
    send<Hero>(values...);
  else
    send<Role>(values...);
}

/// Lets other code ask for the steps of a growth page without opening it.
struct GrowthRules : Registered<GrowthRules> {
  using Steps = std::vector<Step> (*)(const PlayerFacts& player, const GrowthKind& kind);
  GrowthRules(std::vector<const GrowthKind*> kinds, Steps getSteps) : Registered(0), kinds(std::move(kinds)), getSteps(getSteps) {}
  std::vector<const GrowthKind*> kinds;
  Steps getSteps;
};
std::vector<Step> stepsOfPage(const PlayerFacts& player, std::string_view view);
/// Registers a page under the view of each of its kinds, with its badge.
template <class Page> class GrowthPages : GrowthRules {
  using R = typename Page::Record;
  using Kind = typename R::Kind;

 public:
  /// like: settings of the views, without their names.
  GrowthPages(ViewRow like = {}) : GrowthPages(std::span<const Kind>(R::kinds), like) {}
  /// For a feature whose kinds each have a class of their own.
  GrowthPages(const Kind& only, ViewRow like) : GrowthPages(std::span(&only, 1), like) {}

 private:
  GrowthPages(std::span<const Kind> kinds, ViewRow like) : GrowthRules(pointersTo(kinds), stepsOf) {
    if (like.layout.empty()) like.layout = reflect::typeName<Page>();
    for (auto& kind : kinds) {
      like.name = kind.view;
      views.emplace_back(like);
    }
  }
  static std::vector<const GrowthKind*> pointersTo(std::span<const Kind> kinds) {
    std::vector<const GrowthKind*> all;
    for (auto& kind : kinds) all.push_back(&kind);
    return all;
  }
  static std::vector<Step> stepsOf(const PlayerFacts& player, const GrowthKind& kind) {
    const R record({player, kind.hero}, static_cast<const Kind&>(kind));
    return {record.steps.begin(), record.steps.end()};
  }
  std::deque<View<Page>> views;
};
