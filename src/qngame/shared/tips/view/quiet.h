#pragma once

/// For views that come and go by themselves: no sound of a window.
inline bool silent() { return true; }
/// Seconds of a window that tells how something has ended: there may be nobody to close it.
constexpr double resultStays = 60;
