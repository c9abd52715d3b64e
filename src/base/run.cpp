#include "base/run.h"

// Not inline, so that the<T>() and Found stay a few instructions.
void throwNoObject(std::string_view type) {
  throw Error(text("the<%s>() was called before that object was created, or after its end", type));
}
void throwNotFound(std::string_view type) { throw MissingError(text("no such %s", type)); }
void throwNoRow(std::string_view table, i64 key) { throw TableError(text("error! nofound %s in config %s", key, table)); }
