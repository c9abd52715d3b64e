#pragma once
#include "base/base.h"

/// The system that the client runs on. It is a value and no macro, so that each branch can be tested on any machine. Systems other than
/// phones count as desktops.
struct Device {
  enum Platform { Linux, Windows, Android, Ios };
  Platform platform = Linux;
  bool isAndroid() const { return platform == Android; }
  bool isIos() const { return platform == Ios; }
  bool isWin32() const { return platform == Windows; }
  float notch = 0;             // the width that a phone's notch takes at the left edge, in pixels of the layouts
  bool isUnderReview = false;  // whether the store is still reviewing this build; only on iOS
  bool isPhone() const { return isAndroid() || isIos(); }
  i64 devOS() const { return isIos() ? 2 : 1; }  // the number by which servers know the system
};
