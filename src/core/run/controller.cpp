/*
 * Gets the list of ControllerRow from numbered() and returns it by reference.
 */
#include "core/run/controller.h"

#include "base/numbered.h"

const std::vector<const ControllerRow*>& ControllerRow::inOrder() { return numbered<ControllerRow>(); }
