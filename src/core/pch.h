#pragma once
#include "core/config.h"
#include "core/view.h"
