#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/growth/Step.h"

/// What a piece becomes, and what that takes: the right side of the pages on which pieces rise.
class NextPiece : public Composite {
  struct {
    W equipBox, labname, equipBox2, labnum, condition;
  } ui = bound();

 public:
  explicit NextPiece(Widget& holder) : Composite(holder, "NextPiece") {}
  void show(i64 item_type, const Step& step, bool rises);  // rises: there is something to pay
};
