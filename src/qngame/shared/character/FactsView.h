#pragma once
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/Request.h"

/// A view that shows a record: a plain struct computed from PlayerFacts. The badge, which is the red dot on the view's button, and the
/// local server use the same struct.
///   struct Medal { ...; explicit Medal(const PlayerFacts& who); bool operator==(const Medal&) const = default; };
///   class MedalView : public FactsView<Medal> { void show(const Medal& now) override; };
/// All that can change on the page stands in the record. show() runs at each opening, and whenever a new record differs from the last. It
/// also runs when the Measures differ, and when an activity begins or ends: whether an activity is on doesn't stand in the record, so the
/// page asks for it. A view that is opened with parameters has an updateView of its own, which ends with refresh(true). Changes that only
/// time brings are noticed every ten seconds, and at the end of a countdown:
///   setItemRefreshTime(ui.time, now.readyAt, "%s秒后完成", [this] { refresh(false); });
template <class R> class FactsView : public BaseView {
 public:
  void updateView() { refresh(true); }

 protected:
  FactsView() { listen<&FactsView::onChange, &FactsView::onActivity>(); }
  virtual void show(const R& now) = 0;
  virtual R workOut() const {  // computes the record
    if constexpr (std::is_constructible_v<R, const PlayerFacts&>)
      return R(myself());
    else
      throw Error(text("%s must override workOut(), since its record needs more than PlayerFacts", getName()));
  }
  const R& shown() const { return record.value(); }
  void refresh(bool evenIfSame) {  // evenIfSame: shows the record even if it is the same as before
    R now = workOut();
    // Pages also show figures, and what depends on the combat power and the hero's job, though these aren't in the record.
    const Measures shownFor = std::exchange(measures, the<FactsController>().getMeasures());
    if (!evenIfSame && record && *record == now && shownFor == measures) return;
    record.emplace(std::move(now));
    show(*record);
  }

 private:
  void onChange(const Event::FactsChange&) {
    constexpr bool evenIfSame = false;
    if (record) refresh(evenIfSame);
  }
  void onActivity(const Event::SYNC_ACTIVITY_STATUS&) {
    constexpr bool evenIfSame = true;  // the record doesn't say whether an activity is on
    if (record) refresh(evenIfSame);
  }
  std::optional<R> record;
  Measures measures;
};
