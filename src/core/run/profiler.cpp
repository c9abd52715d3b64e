#include "core/run/profiler.h"

#include "base/log.h"
#include "core/ask/corequestions.h"
#include "core/data/settings.h"
#include "core/run/timer.h"
#include "platform/os/clock.h"

Profiler::Span::Span(std::string_view kind, std::string_view name) : kind(kind), name(name) {
  const auto* config = maybe<Config>();
  if (config && config->Debug && config->ProfilerEnabled) begin = processorTime();
}
void Profiler::Span::end() {
  constexpr double frame = 1 / 30.0;
  const double took = processorTime() - begin;
  if (took <= frame) return;
  const std::string found = text("发现卡顿 %.2f秒 : %s%s", took, kind, name);
  log_info(found);
  // In the next frame, as showing a message may be slow, too.
  the<TimerManager>().delayToNextFrame([found] { ask(Ask::showMessage{.title = "警告", .text = found}); });
}
