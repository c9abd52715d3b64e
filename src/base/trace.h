#pragma once
#include "base/base.h"

/// Where the exception was thrown that is being handled: one function a line, with file and line number. At the catch the stack is gone, so
/// it is noted at the throw. An error that nobody threw comes from where it is reported.
std::string errorTrace();

/// From now on, a fault that ends the program says on standard error where it was: a reference to what is gone, a recursion without end.
void traceFaults();

/// The same as bare places, cheap to take and to keep.
struct Stack {
  std::array<uintptr_t, 48> places{};
  size_t depth = 0;
  void take(int skip = 0);  // leaving out the innermost ones
};
struct CodeLine {
  std::string function, file;
  int line = 0;
  std::string where() const;  // "bag.cpp:12"
};
std::vector<CodeLine> linesAt(uintptr_t place);  // several where functions were built into each other
