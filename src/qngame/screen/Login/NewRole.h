#pragma once
#include "qngame/shared/common/Can.h"

/// Whether a new character may have this name, as far as that depends on the name alone.
Can canBeNamed(std::string_view name);
