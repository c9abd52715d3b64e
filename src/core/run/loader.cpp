#include "core/run/loader.h"

#include "base/parts.h"
#include "platform/os/clock.h"

static const Service<Loader> service{Life::Run, 50};
static const FrameStep frame{FrameStep::Loading, "loading", [](double) { the<Loader>().update(); }};

void Loader::startLoading(std::vector<Step> steps, std::function<void()> done) {
  if (waiting.empty()) total = 0;
  total += steps.size();  // without `done`, though that waits, too: the progress stays one step behind
  std::ranges::move(steps, std::back_inserter(waiting));
  if (done) waiting.push_back({"loaded", std::move(done)});
}
void Loader::next() {
  const Step step = std::move(waiting.front());  // moved out first, as the call may add steps
  waiting.pop_front();
  protect(step.name, step.run);
}
void Loader::update() {
  constexpr double budget = 0.008;  // seconds of each frame
  if (waiting.empty()) return;
  const auto& clock = the<Clock>();
  for (const double start = clock.now(); !waiting.empty() && clock.now() - start < budget;) next();
}
void Loader::finish() {
  while (!waiting.empty()) next();
}
