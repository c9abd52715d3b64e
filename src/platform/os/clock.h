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
  double start = 0;       // when a real clock was made, by the system's clock
  double stepped = 0;     // what a stepped clock shows
  double wallOffset = 0;  // what has to be added for the seconds since 1970
};
double processorTime();  // the processor time that this thread has used, in seconds
