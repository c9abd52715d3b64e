#pragma once
#include "qngame/growth/MingWen/Inscriptions.h"

/// Texts about suits of inscriptions.
struct SuitColours {
  std::string_view missing = "#6C6C6C", there = "#00d400";
};
/// The names of the suit's members in order, with another colour for those in `there`, and the name of its quality.
std::string getMWSuitName(const InscriptionSuit& suit, const std::vector<Item>& there, SuitColours colours = {}, bool withQuality = true);
/// perLine: how many attributes stand on a line. indent: the blanks before further lines, as wide as the words before the attributes.
std::string getSuitAttr(i64 attr_id, int job, std::string_view colour, size_t perLine = 2, size_t indent = 17);
