#pragma once
#include "platform/widget/widget.h"

/// The first thing that a player sees. It fades in and out while the client looks for updates.
class Logo {
 public:
  Logo();
  ~Logo();

 private:
  Widget* picture;
};
