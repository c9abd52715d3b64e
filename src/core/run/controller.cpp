#include "core/run/controller.h"

std::vector<const ControllerRow*> ControllerRow::inOrder() {
  auto all = Registered::inOrder();
  for (size_t i = 1; i < all.size(); ++i)
    if (all[i]->order == all[i - 1]->order)
      throw Error(text("controller %s is both %s and %s", all[i]->order, all[i - 1]->name, all[i]->name));
  return all;
}
