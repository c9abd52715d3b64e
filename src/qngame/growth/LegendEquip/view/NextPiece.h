#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/growth/Step.h"

/// The right side of pages that raise pieces: the piece at its next level, and the price.
class NextPiece : public Composite {
  struct {
    W equipBox, labname, equipBox2, labnum, condition;
  } ui = bound();

 public:
  DemandLook priceLook{.number = getFormatNum, .words = "#cca349"};
  explicit NextPiece(Widget& holder) : Composite(holder, "NextPiece") {}
  void show(i64 item_type, const Step& step, bool showsPrice);
};
