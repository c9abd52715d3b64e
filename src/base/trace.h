#pragma once
#include "base/base.h"

/// Where the latest exception of this thread was thrown: one function a line, with file and line number.
/// At the catch the stack is gone, so it is noted at the throw.
std::string thrownTrace();
/// The stack at this moment.
std::string currentTrace();
