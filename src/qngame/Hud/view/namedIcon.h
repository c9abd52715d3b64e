#pragma once
#include "core/widget.h"
#include "platform/font.h"

/// A button of the main screen: the name below the icon, its first letter on it.
struct NamedIcon {
  W self, icon, name;
  void show(std::string_view text) {
    std::string_view rest = text;
    takeLetter(rest);
    name->setText(std::string(text));
    icon->setText(std::string(text.substr(0, text.size() - rest.size())));
  }
};
