#pragma once
#include "core/ui/widget.h"

/// A button of the main screen: the name below the icon.
struct NamedIcon {
  W self, icon, name;
  void show(std::string_view text) {
    name->setText(std::string(text));
    icon->setPictureName(::text("main_icon_%s.png", text));
  }
};
