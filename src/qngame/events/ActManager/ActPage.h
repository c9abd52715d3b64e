#pragma once
#include "core/ui/view.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/item/ItemCell.h"

/// What a request says beside its operation.
struct Via {
  std::string_view index{};  // the field of the page's table with the server's number for it, where that isn't the page's own
  std::string text{};
};
/// What pages of the hall and of festivals share, whatever they show.
class ActPageBase : public BaseView {
 public:
  void updateView();  // opened by its name alone, it shows the act that is on, else another, or how one looked that is over
  void showAct(i64 badge);

 protected:
  ActPageBase();
  const Act& getAct() const { return act; }
  virtual void refresh(bool anew) = 0;
  virtual std::string getTimeText() const { return act.getTimeText(); }  // for the label my_act_time, each second
  virtual void tick() {}                                                 // each second

  /// Asks the server. The button rests until the answer, or until it is clear that none will come.
  void request(W button, i64 operation, const Via& via = {}, std::function<void()> answered = {});
  /// A button that takes something once it can be had. Before that it does what `locked` says, and rests without it.
  void showDeal(W button, const Deal& deal, const ClaimTexts& texts = {}, std::function<void()> locked = {});
  void showPaidDeal(W button, const Deal& deal, std::string_view locked = "前往充值");  // before that it leads to where one pays
  void leadTo(std::string_view command);                                                // and leaves the window, unless it leads to
  void leadTo(i64 link);                                                                // another page in there
  void offerRecharge(std::string question);
  /// All pages hear what a draw has brought. The one on show takes it, while it waits for an answer.
  bool takesResult() { return std::exchange(asked, false) && isShow(); }

 private:
  void turnTo(const Act& another);
  void onChange(const Event::FactsChange&);
  void onClock();
  Act act{};
  bool asked = false;
  Timer clock;
};

/// A page is a class over its layout that shows a record, and the record is a plain struct that is worked out of an act:
///   struct RechargeTiers {
///     std::vector<Deal> tiers;
///     explicit RechargeTiers(const Act& act);
///     const auto& deals() const { return tiers; }  // what can be had here; the badge is lit while one is ready
///     bool isRed(const Act&) const;                // only where the badge shouldn't be, as for what is ready to be paid with diamonds
///     bool operator==(const RechargeTiers&) const = default;
///   };
///   class ActSubType_54 : public ActPage<RechargeTiers> {
///     void show(const RechargeTiers& now) override;
///   };
///   const ActView<ActSubType_54> page;
/// All that the page shows and that can change stands in the record: show() runs when a new one differs from the last, and never else.
/// What the page is about, and until when, stands in a `holder heading` of its layout.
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

/// Makes a page known by the name of its class, or by another one with the same layout: {{.name = "FestivalType02"}}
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
    } else
      return {};
  }
  const ActRules rules;
};
