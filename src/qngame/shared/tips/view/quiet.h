#pragma once

/// For views that come and go by themselves: no sound of a window.
inline bool silent() { return true; }
