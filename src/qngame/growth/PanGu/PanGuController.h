#pragma once
#include "core/run/controller.h"
#include "qngame/shared/growth/TierStar.h"

/// The player's level of god power, as the client knows it.
class PanGuController : public BaseController {
 public:
  i64 getSlLevel() const;  // the level of god power
  TierStar getThePanGuJieAndStar(std::optional<i64> level = {}) const { return getLvstr(level.value_or(getSlLevel())); }
};
