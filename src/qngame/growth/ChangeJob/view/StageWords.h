#pragma once
#include "core/ui/widget.h"
#include "qngame/growth/ChangeJob/ClassChange.h"

/// How windows of the class change word a stage.
std::string attributesOf(i64 id, i64 job);
/// What a stage brings the player beside its attributes, over the stamina and its recovery that there were.
std::string gainsOf(const TurnPostData& stage, i64 stamina, i64 recovery);
void showTitle(W title, i64 job, i64 stage);
