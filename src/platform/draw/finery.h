#pragma once
#include <memory>

#include "platform/draw/sampling.h"

/// What the sheets of moving figures lack.
namespace finery {
/// Bare brown skin becomes a pelt with hair over its outline. Horns, blades and hafts stay as they are.
void growFur(std::vector<sampling::Light>& picture, int width, int height, Colour pelt);
constexpr int crownWide = 22, crownTall = 14;
/// Branches of coral around a golden band, which sits in the middle of its lower edge.
std::shared_ptr<SDL_Surface> crown(Colour coral);
/// The middle of the hair, a little below its upper edge.
shapes::Point topOf(const sampling::Source& head);
}  // namespace finery
