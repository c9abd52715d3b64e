#pragma once
#include "core/ui/composite.h"

struct UpstarOptions {
  i64 item_type = 0;
  List stars{};             // how much each of the five stars adds, in thousandths
  bool showPreTxt = false;  // "1星：" before each
  bool showTitle = false;
};
/// Shows a line for each star of a piece: how much it adds to the piece's own attributes, and how much it can add at most. The nearer the
/// two, the warmer the colour.
///   ui.stars->own<widgeUpstar>().show({.item_type = item.item_type, .stars = {55, 80}});
class widgeUpstar : public Composite {
  struct {
    W titleName, baseAttr;
  } ui = bound();

 public:
  explicit widgeUpstar(Widget& holder) : Composite(holder, "widgeUpstar") {}
  void show(const UpstarOptions& how);  // nothing for a sort of equipment without stars
};
