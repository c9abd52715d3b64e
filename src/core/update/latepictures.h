#pragma once
#include "core/ui/widget.h"

/// Shows a picture that may still have to be fetched. Once it is here, the widget takes its size, and `shown` is called. A later call for
/// the same widget replaces the picture that it waits for.
void setRoleImgAsync(W node, const std::string& path, std::function<void()> shown = {});
