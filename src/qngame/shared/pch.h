#pragma once
// What most features include anyway; nothing that changes from day to day, nor of a single feature.
#include "base/pch.h"
#include "core/data/config.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/common/Events.h"
