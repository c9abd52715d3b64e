#pragma once

/// Types numbered from 0 within a family, so that what belongs to a type stands in a vector. Complete before main begins.
template <class Family> int& typeCount() {
  static int n = 0;
  return n;
}
template <class Family, class T> inline const int typeIndex = typeCount<Family>()++;
