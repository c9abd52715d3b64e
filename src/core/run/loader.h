#pragma once
#include <deque>

#include "base/run.h"

/// Long work cut into steps: each frame does as many as fit, and a view shows how far it is.
class Loader {
 public:
  struct Step {
    std::string_view name;
    std::function<void()> run;
  };
  void startLoading(std::vector<Step> steps, std::function<void()> done = {});  // adds steps behind those that are still waiting
  void update();
  void finish();  // does all waiting steps at once
  bool isLoading() const { return !waiting.empty(); }
  double getProgress() const { return total ? double(total - waiting.size()) / double(total) : 1; }

 private:
  void next();
  std::deque<Step> waiting;
  size_t total = 0;
};
