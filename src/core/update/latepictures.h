#pragma once
#include "core/ui/widget.h"

/// Shows a picture that may still have to be fetched: the widget takes its size, and `shown` is called, once it is there. Another picture
/// for the same widget takes the place of the one that it waits for.
void setRoleImgAsync(W node, const std::string& path, std::function<void()> shown = {});
