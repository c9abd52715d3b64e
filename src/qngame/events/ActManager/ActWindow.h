#pragma once
#include "core/ui/tabs.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/shared/character/FactsController.h"

/// A window with a tab for each open act. Jump commands name a tab by the id of its act. When an act ends, its tab disappears. If
/// its page was open, the window shows the first tab instead, and closes if there is none.
class ActWindow : public TabView {
 public:
  void jump(std::span<const i64> path) override;  // shows a tip if neither that page nor one with the same view is open

 protected:
  explicit ActWindow(std::string_view list = "fengye");
  virtual bool holds(const Act& act) const = 0;
  virtual void onChange(const Event::FactsChange&);  // shows the tabs of the acts that are open now

 private:
  std::vector<Tab> getTabs() const override;
  i64 tabOf(i64 id) const override;
  void onChangePage(i64 index, BaseView& page) override;
};
