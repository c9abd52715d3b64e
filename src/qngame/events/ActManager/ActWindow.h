#pragma once
#include "core/ui/tabs.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/shared/character/FactsController.h"

/// A window with a tab for each open act. Jump commands name a tab by the id of its act.
class ActWindow : public TabView {
 public:
  void jump(std::span<const i64> path) override;  // shows a tip if that page isn't open

 protected:
  explicit ActWindow(std::string_view list = "fengye");
  virtual bool holds(const Act& act) const = 0;

 private:
  std::vector<Tab> getTabs() const override;
  i64 tabOf(i64 id) const override;
  void onChangePage(i64 index, BaseView& page) override;
  void onChange(const Event::FactsChange&);
};
