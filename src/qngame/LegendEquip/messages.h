#pragma once
#include "qngame/Hud/messages.h"

constexpr HudButton MOUDLE_SHENZHUANG{6};
namespace ChatViewTips {
constexpr HudIcon tulongEquip{3};
}
