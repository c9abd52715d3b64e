#pragma once
#include "base/base.h"

/// The one clock of the process: timers, actions and wall time all read it. A stepped clock moves only by step().
class Clock {
 public:
  enum class Kind { Real, Stepped };
  explicit Clock(Kind kind = Kind::Real);
  double now() const;         // seconds since the clock was made
  double wallTime() const;    // seconds since 1970, UTC
  void step(double seconds);  // moves a stepped clock on
  void setWallTime(double seconds);

 private:
  Kind kind;
  double stepped = 0, wallOffset = 0;
};
double processorTime();  // the processor time that this thread has used, in seconds
