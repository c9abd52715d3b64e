/*
 * Turns the system's clocks into seconds. A real clock counts steadily from its construction, a
 * stepped one shows the sum of its steps, and wall time adds an offset to a running count.
 */
#include "platform/os/clock.h"

#include <chrono>
#include <ctime>

static double secondsOf(clockid_t clock) {
  timespec t;
  ::clock_gettime(clock, &t);
  return double(t.tv_sec) + double(t.tv_nsec) / 1e9;
}
static double steadyTime() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
static double systemWallTime() { return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count(); }

Clock::Clock(Kind kind) : kind(kind), start(steadyTime()) { setWallTime(systemWallTime()); }
double Clock::now() const { return kind == Kind::Real ? steadyTime() - start : stepped; }
/// Unlike now(), this clock goes on while the computer sleeps.
double Clock::wallTime() const { return wallOffset + (kind == Kind::Real ? secondsOf(CLOCK_BOOTTIME) : stepped); }
void Clock::step(double seconds) { stepped += seconds; }
// Shifts the offset by the difference from what is shown now: if 990 is shown and 1000 is wanted,
// it grows by 10.
void Clock::setWallTime(double seconds) { wallOffset += seconds - wallTime(); }

double processorTime() { return secondsOf(CLOCK_THREAD_CPUTIME_ID); }
