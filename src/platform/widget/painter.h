#pragma once
#include "platform/widget/widget.h"

class Canvas;

/// Draws a tree of widgets, each kind in its way.
void drawWidgets(Canvas& canvas, Widget& root);
