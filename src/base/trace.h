#pragma once
#include "base/base.h"

/// The stack at which the exception that is being handled was thrown: one function per line, with file and line number. Outside of a catch
/// this is the stack of the caller.
std::string errorTrace();

/// From now on, a fault that ends the program, such as a dangling reference or an endless recursion, prints its stack to standard error.
void traceFaults();

/// A stack as bare addresses, cheap to take and to keep. linesAt() makes them readable.
struct Stack {
  std::array<uintptr_t, 48> places{};
  size_t depth = 0;
  void take(int skip = 0);  // skip: how many of the innermost functions to leave out
};
struct CodeLine {
  std::string function, file;
  int line = 0;
  std::string where() const;  // "bag.cpp:12"
};
std::vector<CodeLine> linesAt(uintptr_t place);  // several lines where functions were inlined, the innermost first
