/*
 * Collects the linked modules into a list sorted by id, and throws if two of them share an id.
 */
#include "core/controller.h"

std::vector<ModuleBase*> ModuleBase::inOrder() {
  std::vector<ModuleBase*> all;
  for (auto* m = first; m; m = m->next) all.push_back(m);
  std::sort(all.begin(), all.end(), [](auto* a, auto* b) { return a->id < b->id; });
  for (size_t i = 1; i < all.size(); ++i)
    if (all[i]->id == all[i - 1]->id) throw Error(text("module %s is both %s and %s", all[i]->id, all[i - 1]->name, all[i]->name));
  return all;
}
