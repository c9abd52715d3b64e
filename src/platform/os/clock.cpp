#include "platform/os/clock.h"

#include <chrono>
#include <ctime>

static double processTime() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
static double systemWallTime() { return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count(); }

Clock::Clock(Kind kind) : kind(kind), stepped(kind == Kind::Real ? processTime() : 0), wallOffset(systemWallTime()) {}
double Clock::now() const { return kind == Kind::Real ? processTime() - stepped : stepped; }
double Clock::wallTime() const { return wallOffset + now(); }
void Clock::step(double seconds) { stepped += seconds; }
void Clock::setWallTime(double seconds) { wallOffset = seconds - now(); }

double processorTime() {
  timespec t;
  ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t);
  return double(t.tv_sec) + double(t.tv_nsec) / 1e9;
}
