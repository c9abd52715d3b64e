#pragma once
#include "core/ui/reddot.h"
#include "core/ui/tabs.h"

/// A button of the main screen, with its name below the icon.
struct NamedIcon {
  W self, icon, name;
  void show(std::string_view text) {
    if (*name->text == text) return;
    name->setText(std::string(text));
    icon->setPictureName(::text("main_icon_%s.png", text));
  }
};

/// Whether a badge of the window is lit: that of one of its tabs or, if its tabs have none, the one of the whole window.
inline bool hasLitBadge(const ViewRow& window) {
  const auto isLit = [](i64 red_id) { return red_id && the<RedDotManager>().isRedById(red_id); };
  std::span<const Tab> tabs;
  if (window.tabs) tabs = window.tabs->pages;
  if (std::ranges::all_of(tabs, [](auto& tab) { return !tab.red_dot; })) return isLit(window.red_dot);
  return std::ranges::any_of(tabs, [&](auto& tab) { return isLit(tab.red_dot); });
}
