#pragma once
#include "core/ui/view.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/ways.h"

/// Shows a button that leads somewhere: while the way is closed, it is grey. A press then says when the way opens. As soon as it does, the
/// button gets its colours back, even if the page isn't drawn again.
void showWay(W button, i64 link);
void showWay(W button, std::string_view command);
