#pragma once
#include "core/ui/view.h"

/// Finds what would disturb a player in a tree of widgets: texts that are cut off, widgets that cover each other or stand outside what
/// holds them. One line each.
std::vector<std::string> findFaults(Widget& root);

/// What gallery() has found out about a view.
struct Exhibit {
  std::string view;
  std::vector<std::string> errors{}, faults{};
};
/// Opens every view in turn and writes a picture of each into a folder, with sheets of small pictures of them all.
std::vector<Exhibit> gallery(const std::string& folder, std::string_view only = {});  // only: opens just the views whose names contain this
std::string describe(std::span<const Exhibit> exhibits);
