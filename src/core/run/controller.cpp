#include "core/run/controller.h"

#include "base/numbered.h"

std::vector<const ModuleBase*> ModuleBase::inOrder() { return numbered<ModuleBase>(); }
