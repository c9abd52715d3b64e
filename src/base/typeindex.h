#pragma once

/// Numbers the types of a family from 0 on, so that a vector can hold an entry for each type. All types have their numbers before main()
/// begins.
template <class Family> int& typeCount() {
  static int n = 0;
  return n;
}
template <class Family, class T> inline const int typeIndex = typeCount<Family>()++;

/// A type as the key of a map. Unlike typeid, it differs for two types of the same name in unnamed namespaces.
using TypeKey = const void*;
template <class T> inline constexpr char typeTag = 0;
template <class T> constexpr TypeKey typeKey() { return &typeTag<T>; }
