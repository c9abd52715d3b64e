#pragma once

/// The isSilent of views that come and go by themselves, and so shouldn't sound like windows.
inline bool silent() { return true; }
/// Seconds after which a window with a result closes: there may be nobody to close it.
constexpr double resultStays = 60;
