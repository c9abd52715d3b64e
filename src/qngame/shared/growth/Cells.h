#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/growth/PieceStep.h"

/// Rows for lists of steps, which several windows share.

struct PieceCell {
  W self, icon, labname, select;
  void show(const PieceStep& piece, bool chosen) const;
};
/// A skin in a strip of them. The window itself sets its picture (icon) and the colour of its quality (color).
struct SkinCell {
  W self, icon, color, txt_lv, img_hhz, select;
  void show(const Step& skin, bool worn, bool chosen) const;
};
