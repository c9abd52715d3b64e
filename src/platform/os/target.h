#pragma once
#include "base/base.h"

/// What the client runs on: a value, so that every branch runs everywhere. Anything but the phones is a desktop.
struct Target {
  enum Platform { Linux, Windows, Android, Ios };
  Platform platform = Linux;
  bool isAndroid() const { return platform == Android; }
  bool isIos() const { return platform == Ios; }
  bool isWin32() const { return platform == Windows; }
  bool isUnderReview = false;  // by the store: iOS alone knows such builds
  bool isPhone() const { return isAndroid() || isIos(); }
  i64 devOS() const { return isIos() ? 2 : 1; }  // what servers call it
};
