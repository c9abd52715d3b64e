#pragma once
#include "core/ui/widget.h"
#include "qngame/growth/ChangeJob/ClassChange.h"

/// How windows of the class change word a stage.
std::string attributesOf(i64 id, i64 job);
/// What a stage brings beside its attributes. Stamina and its recovery are told by how much they exceed the two parameters.
std::string gainsOf(const TurnPostData& stage, i64 stamina, i64 recovery);
void showTitle(W title, i64 job, i64 stage);
