#pragma once
#include <source_location>

#include "base/reflect.h"

/// Writes any message, table row or other self-describing struct to the log as a tree, for developers who look for a fault. Players' logs
/// don't show it.
void dump(const void* value, reflect::Fields fields, std::string_view description, const std::source_location& from);
template <class T>
void dump(const T& value, std::string_view description = reflect::typeName<T>(),
          std::source_location from = std::source_location::current()) {
  dump(&value, reflect::fields<T>, description, from);
}
