#pragma once
#include "platform/draw/paintings.h"

/// A painting for something that has no picture of its own yet, chosen by its name in StandIn.tsv: standIn("monster", "幽冥蛛后", look). If
/// several paintings fit, `turn` chooses one of them.
Painting standIn(std::string_view of, std::string_view name, i64 turn);
