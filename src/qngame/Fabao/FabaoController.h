#pragma once
#include "core/run/controller.h"
#include "qngame/Fabao/messages.h"

/// The refinement of magic weapons as the server tells it, of other players too.
class FabaoController : public BaseController {
 public:
  FabaoController() { receive<&FabaoController::S2C_MAGIC_WEAPON_INFO>(); }
  void reset() override { levels.clear(); }
  i64 getJinglanLevel(i64 pos, i64 roleid) const;

 private:
  void S2C_MAGIC_WEAPON_INFO(const s2c::S2C_MAGIC_WEAPON_INFO& m);
  std::map<i64, List> levels;  // by role
};
