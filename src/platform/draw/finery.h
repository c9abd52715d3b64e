#pragma once
#include <memory>

#include "platform/draw/sampling.h"

/// Fur and crowns for moving figures, whose sheets have none.
namespace finery {
/// Turns bare brown skin into fur, whose hairs reach over the outline. Horns, blades and hafts stay as they are.
void growFur(std::vector<sampling::Light>& picture, int width, int height, Colour pelt);
constexpr int crownWide = 22, crownTall = 14;
/// A crown of coral branches on a golden band, which lies in the middle of the picture's lower edge.
std::shared_ptr<SDL_Surface> crown(Colour coral);
/// Where a crown is put on a head: in the middle of the hair, a little below its upper edge.
shapes::Point topOf(const sampling::Source& head);
}  // namespace finery
