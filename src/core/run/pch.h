#pragma once
#include "core/data/config.h"
#include "core/ui/view.h"
