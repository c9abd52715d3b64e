#pragma once
// Headers that most features include anyway: none that changes often, and none of a single feature.
#include "base/pch.h"
#include "core/data/config.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/common/Events.h"
