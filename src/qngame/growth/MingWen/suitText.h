#pragma once
#include "qngame/growth/MingWen/Inscriptions.h"

/// What windows say of inscription suits.
struct SuitColours {
  std::string_view missing = "#6C6C6C", there = "#00d400";
};
/// The suit's pieces in their order, those that are there in another colour, and the name of its quality.
std::string getMWSuitName(const InscriptionSuit& suit, const std::vector<Item>& there, SuitColours colours = {}, bool tag = true);
std::string getSuitAttr(i64 attr_id, int job, std::string_view colour, size_t inLine = 2);  // further lines are indented
