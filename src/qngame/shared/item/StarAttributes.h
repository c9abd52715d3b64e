#pragma once
#include "core/ui/composite.h"

struct UpstarOptions {
  i64 item_type = 0;
  List stars{};             // what each of the five gives, in thousandths
  bool showPreTxt = false;  // "1星：" before each
  bool showTitle = false;
};
/// What the stars of a piece add to its own attributes, a line each, beside the most that they can add. The nearer, the warmer its colour.
///   ui.stars->own<widgeUpstar>().show({.item_type = item.item_type, .stars = {55, 80}});
class widgeUpstar : public Composite {
  struct {
    W titleName, baseAttr;
  } ui = bound();

 public:
  explicit widgeUpstar(Widget& holder) : Composite(holder, "widgeUpstar") {}
  void show(const UpstarOptions& how);  // nothing for a sort of equipment without stars
};
