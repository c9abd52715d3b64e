#pragma once
#include "core/ask/ask.h"

/// What the player can wear over their own weapon and clothes, and the footprints that they leave. These are types in SkinData, and the
/// keys under which the worn skins are kept.
enum RoleSkin : int { SKIN_WEAPON = 1, SKIN_CLOTHES = 2, SKIN_FOOTPRINT = 3 };
namespace Ask {
struct getRoleSkin {  // the model of the skin that the player wears there, or the effect of the footprint; 0: none
  using Answer = i64;
  RoleSkin type;
};
}  // namespace Ask
