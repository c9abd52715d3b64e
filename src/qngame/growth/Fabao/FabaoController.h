#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Fabao/messages.h"
#include "qngame/shared/item/RefinedIcon.h"

/// The refinement of magic weapons as the server sends it, of other players too.
class FabaoController : public BaseController {
 public:
  FabaoController();
  void reset() override { levels.clear(); }
  i64 getJinglanLevel(i64 pos, i64 roleid) const;
  static std::string getIcon(i64 item_type, i64 level);  // of a weapon that is refined to that level; empty: its own

 private:
  std::string onIcon(const Ask::refinedIcon& q);
  void S2C_MAGIC_WEAPON_INFO(const s2c::S2C_MAGIC_WEAPON_INFO& m);
  std::map<i64, List> levels;  // by the player's id
};
