#pragma once
#include "core/ui/widget.h"
#include "qngame/growth/ChangeJob/ClassChange.h"

/// Texts about the stages of the class change.
std::string attributesOf(i64 id, i64 job);
/// What a stage gives besides its attributes. `stamina` and `recovery` are the values of the stage before: the text names only the gains.
std::string gainsOf(const TurnPostData& stage, i64 stamina, i64 recovery);
void showTitle(W title, i64 job, i64 stage);
