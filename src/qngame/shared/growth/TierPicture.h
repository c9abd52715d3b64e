#pragma once
#include "core/ui/widget.h"

/// Shows a tier or level as a picture, or in words where there is none. `inactive` is the picture for 0.
inline void showReached(W picture, i64 reached, std::string_view unit, std::string_view inactive) {
  picture->setPictureName(reached ? text("common_jie_%s.png", reached) : std::string(inactive));
  picture->setText(reached ? text("%s%s", reached, unit) : "未激活");
}
inline void showTier(W picture, i64 tier) { showReached(picture, tier, "阶", "pet_unact.png"); }
inline void showSkinLevel(W picture, i64 level) { showReached(picture, level, "级", "jinjie_wjh.png"); }
