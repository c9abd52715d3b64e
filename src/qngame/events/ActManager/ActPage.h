#pragma once
#include "core/ui/view.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/item/ItemCell.h"

/// What a request says beside its operation.
struct Via {
  std::string_view index{};  // the field of the page's table whose number is sent in place of the page's own index
  std::string text{};
};
/// What pages of the hall and of festivals share, whatever they show.
class ActPageBase : public BaseView {
 public:
  void updateView();  // opened by name alone: shows an open act, otherwise a closed one, otherwise one of an earlier festival
  void showAct(i64 badge);

 protected:
  ActPageBase();
  const Act& getAct() const { return act; }
  virtual void refresh(bool anew) = 0;
  virtual std::string getTimeText() const { return act.getTimeText(); }  // for the label my_act_time, each second
  virtual void tick() {}                                                 // each second

  /// Asks the server. The button rests until the answer, or until it is clear that none will come.
  void request(W button, i64 operation, const Via& via = {}, std::function<void()> answered = {});
  /// Makes a button take the deal as soon as it can be had. Until then a touch calls `locked`; without one the button is disabled.
  void showDeal(W button, const Deal& deal, const ClaimTexts& texts = {}, std::function<void()> locked = {});
  /// The same for a deal that takes a payment: until then the button leads to the recharge window.
  void showPaidDeal(W button, const Deal& deal, std::string_view locked = "前往充值");
  /// Follows a jump command or a link. The page's window closes, unless that leads to another page in it.
  void leadTo(std::string_view command);
  void leadTo(i64 link);
  void offerRecharge(std::string question);
  /// All pages hear what a draw has brought. It is meant for this one if the player sees it and it waits for an answer.
  bool takesResult() { return std::exchange(asked, false) && isShow(); }

 private:
  void turnTo(const Act& another);
  void onChange(const Event::FactsChange&);
  void onClock();
  Act act{};
  bool asked = false;
  Timer clock;
};

/// A page is a class with a layout of the same name. It shows a record: a plain struct that is worked out from an act.
///   struct RechargeTiers {
///     std::vector<Deal> tiers;
///     explicit RechargeTiers(const Act& act);
///     const auto& deals() const { return tiers; }  // what can be had here; the badge is lit while one of them is ready
///     bool isRed(const Act&) const;                // only where the badge has another rule, as for goods that cost diamonds
///     bool operator==(const RechargeTiers&) const = default;
///   };
///   class ActSubType_54 : public ActPage<RechargeTiers> {
///     void show(const RechargeTiers& now) override;
///   };
///   const ActView<ActSubType_54> page;
/// The record holds all that the page shows and that can change: show() runs only when a new one differs from the last. A `holder heading`
/// in the layout is filled with the page's rules and the time that is left.
template <class R> class ActPage : public ActPageBase {
 public:
  using Record = R;

 protected:
  virtual void show(const R& now) = 0;
  const R& shown() const { return record.value(); }

 private:
  void refresh(bool anew) override {
    R now(getAct());
    if (!anew && record && *record == now) return;
    record.emplace(std::move(now));
    show(*record);
  }
  std::optional<R> record;
};

/// Announces a page under the name of its class, or under another name with the same layout: {{.name = "FestivalType02"}}
template <class Page> struct ActView : View<Page> {
  ActView(ViewRow row = {}) : View<Page>(withLayout(row)), rules(this->name, isRed, isOpen, deals) {}

 private:
  using Record = typename Page::Record;
  static ViewRow withLayout(ViewRow row) {
    if (row.layout.empty()) row.layout = reflect::typeName<Page>();
    return row;
  }
  static bool isRed(const Act& act) {
    if constexpr (requires(Record r) { r.isRed(act); })
      return Record(act).isRed(act);
    else
      return std::ranges::any_of(deals(act), isReady);
  }
  static bool isOpen(const Act& act) {
    if constexpr (requires(Record r) { r.isOpen(act); })
      return Record(act).isOpen(act);
    else
      return true;
  }
  static std::vector<Deal> deals(const Act& act) {
    if constexpr (requires(Record r) { r.deals(); }) {
      const Record record(act);
      const auto& all = record.deals();
      return {all.begin(), all.end()};
    } else {
      return {};
    }
  }
  const ActRules rules;
};
