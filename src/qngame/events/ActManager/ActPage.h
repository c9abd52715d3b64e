#pragma once
#include "core/ui/view.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/item/ItemCell.h"

/// Further parts of a request besides its operation.
struct RequestParts {
  RequestNumber index{};
  std::string text{};
};
/// The common part of all pages in the activity hall and at festivals.
class ActPageBase : public BaseView {
 public:
  /// A page that was opened by its name shows an open act. If there is none, it shows a closed one, or else one of another festival.
  void updateView();
  void showAct(i64 badge);

 protected:
  ActPageBase();
  const Act& getAct() const { return act; }
  virtual void refresh(bool isOtherAct) = 0;  // shows the page again if something in it has changed; always if isOtherAct
  virtual std::string getTimeText() const { return act.getTimeText(); }  // text of the label my_act_time, updated each second
  virtual void tick() {}                                                 // called each second

  /// Sends a request to the server. The button is disabled until the answer comes, or until it is clear that there will be none.
  void request(W button, i64 operation, const RequestParts& parts = {}, std::function<void()> answered = {});
  /// Sends the request if `can` allows it. Otherwise shows the player why it doesn't.
  void request(W button, const Can& can, i64 operation, const RequestParts& parts = {}) {
    if (!can) return refuse(can);
    request(button, operation, parts);
  }
  /// Lets a button take the deal once it is ready. Until then a press calls `onLocked`; without it, the button is disabled. A player who
  /// can't pay for the deal sees where to get what is lacking.
  void showDeal(W button, const Deal& deal, const ClaimTexts& texts = {}, std::function<void()> onLocked = {});
  /// Like showDeal(), but until the deal is ready the button is grey, and a press shows why.
  void showDeal(W button, const Deal& deal, const ClaimTexts& texts, const Can& whyLocked);
  /// Like showDeal(), for the prize of a goal. Until the goal is reached, the button leads to the page where the player can work on it.
  /// While that page is closed, the button is grey.
  void showGoal(W button, const Deal& deal, const ClaimTexts& texts, i64 link);
  /// Like showDeal(), for a deal that needs a payment: until the payment, the button opens the recharge window.
  void showPaidDeal(W button, const Deal& deal, std::string_view locked = "前往充值");
  /// Follows a jump command or a link. If that works, the page's window closes, unless the link leads to another page in it.
  void leadTo(std::string_view command);
  void leadTo(i64 link);
  void offerRecharge(std::string question);
  /// Returns whether this page may show the result of a draw, which every page receives: it must have sent the request, and be visible.
  /// Each request has only one result, so the next call returns false.
  bool acceptResult() { return std::exchange(asked, false) && isShow(); }

 private:
  void turnTo(const Act& another);
  bool update(bool isOtherAct);
  void onChange(const Event::FactsChange&);
  void onClock();
  Act act{};
  bool asked = false;  // whether a request of this page still waits for its answer
  Timer clock;
};

/// A page is a class with a layout of the same name. It shows a record: a plain struct that is worked out from an act.
///   struct RechargeTiers {
///     std::vector<Deal> tiers;
///     explicit RechargeTiers(const Act& act);
///     const auto& deals() const { return tiers; }  // the page's offers; its badge is lit while one is ready
///     bool isRed(const Act&) const;                // only where the badge has another rule, as for goods that cost diamonds
///     bool operator==(const RechargeTiers&) const = default;
///   };
///   class ActSubType_54 : public ActPage<RechargeTiers> {
///     void show(const RechargeTiers& now) override;
///   };
///   const ActView<ActSubType_54> page;
/// The record holds all that the page shows and that can change: show() runs only when a new one differs from the last. A `holder heading`
/// in the layout is filled with the page's rules and the time that is left. Some pages have tabs of their own, such as one for each day.
/// These come from the page's table, so another tab is another entry there.
template <class R> class ActPage : public ActPageBase {
 public:
  using Record = R;

 protected:
  virtual void show(const R& now) = 0;
  const R& shown() const { return record.value(); }

 private:
  void refresh(bool isOtherAct) override {
    R now(getAct());
    if (!isOtherAct && record && *record == now) return;
    record.emplace(std::move(now));
    show(*record);
  }
  std::optional<R> record;
};

/// Registers a page by the name of its class, or by another name with the same layout: {{.name = "FestivalType02"}}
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
    if constexpr (requires { Record::isOpen(act); })  // static: the answer doesn't need the record
      return Record::isOpen(act);
    else if constexpr (requires(Record r) { r.isOpen(act); })
      return Record(act).isOpen(act);
    else
      return true;
  }
  /// Works out the record even if it has no deals, since getActs() tries by this function whether the page works.
  static std::vector<Deal> deals(const Act& act) {
    const Record record(act);
    if constexpr (requires(Record r) { r.deals(); }) {
      const auto& all = record.deals();
      return {all.begin(), all.end()};
    } else {
      return {};
    }
  }
  const ActRules rules;
};
