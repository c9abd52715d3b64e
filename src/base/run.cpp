#include "base/run.h"

// Out of line, so that reading what is there stays short.
void throwNotYet(std::string_view type) { throw Error(text("%s asked for before it exists", type)); }
void throwNone(std::string_view type) { throw Error(text("no such %s", type)); }
