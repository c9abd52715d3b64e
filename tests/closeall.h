#pragma once
#include "core/ui/view.h"

/// Closes all windows except `view`. The main screen stays open, since no player can close it.
inline void closeAllBut(std::string_view view) {
  for (auto* top : std::vector(the<ViewManager>().getTopViews()))
    if (!top->getRow().onMain && top->getName() != view) top->close();
}
inline void closeAll() { closeAllBut(""); }
