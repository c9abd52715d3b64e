#pragma once
#include "platform/draw/paintings.h"

/// A painting for something that has no picture of its own yet: standIn("monster", "幽冥蛛后", look). For each kind of thing, StandIn.tsv
/// lists words, and the paintings for names that contain them. If several paintings fit, `variant` chooses one of them.
Painting standIn(std::string_view kind, std::string_view name, i64 variant);
