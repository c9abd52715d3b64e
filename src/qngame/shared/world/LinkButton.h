#pragma once
#include "core/ui/view.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/ways.h"

/// Shows a button that leads somewhere: while the way is closed, it is grey. A press then says when the way opens.
inline void showWay(W button, i64 link) { button->grey = !canFollow(link); }
inline void showWay(W button, std::string_view command) { button->grey = !TransportUtil::checkCanShowGetWay(command); }
