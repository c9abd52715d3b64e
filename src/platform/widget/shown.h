#pragma once
#include "base/base.h"

/// To be called when something looks different from now on: the screen then draws the next frame anew.
void somethingChanged();

/// A value that the screen shows: giving it another one draws the next frame anew.
template <class T> class Shown {
 public:
  Shown(T v = {}) : value(std::move(v)) {}
  Shown(const Shown&) = default;
  Shown& operator=(const Shown& o) { return *this = o.value; }
  Shown& operator=(T v) {
    if (!(value == v)) {
      value = std::move(v);
      somethingChanged();
    }
    return *this;
  }
  operator const T&() const { return value; }
  const T& operator*() const { return value; }
  const T* operator->() const { return &value; }
  // Numbers are compared after the conversion to T. With an operator of their own, comparing a Shown<float> to an int would be ambiguous.
  friend bool operator==(const Shown& a, const T& b)
    requires(!std::is_arithmetic_v<T>)
  {
    return a.value == b;
  }

 private:
  T value;
};
