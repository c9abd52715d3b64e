#pragma once
#include "platform/draw/paintings.h"

/// The painting that StandIn.tsv has for a name, while there is no picture of its own: standIn("monster", "幽冥蛛后", look). Those whose
/// names say the same take turns.
Painting standIn(std::string_view of, std::string_view name, i64 turn);
