#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/growth/PieceStep.h"

/// What lists of steps show of one, in several windows.

struct PieceCell {
  W self, icon, labname, select;
  void show(const PieceStep& piece, bool chosen) const;
};
/// A skin of a strip. Its picture and its quality are the window's to show.
struct SkinCell {
  W self, icon, color, txt_lv, img_hhz, select;
  void show(const Step& skin, bool worn, bool chosen) const;
};
