#pragma once
#include "base/run.h"

/// Finds what makes frames slow. With the settings Debug and ProfilerEnabled on, a message names each span that takes too long.
namespace Profiler {
class Span {
 public:
  Span(std::string_view kind, std::string_view name);
  ~Span() {
    if (begin) end();
  }
  Span(const Span&) = delete;

 private:
  void end();
  std::string_view kind, name;
  double begin = 0;  // processor time
};
}  // namespace Profiler
