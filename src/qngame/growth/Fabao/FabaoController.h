#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Fabao/messages.h"
#include "qngame/shared/item/RefinedIcon.h"

/// Keeps the refinement levels of magic weapons that the server sends, of this and other players.
class FabaoController : public BaseController {
 public:
  FabaoController();
  void reset() override { levels.clear(); }
  i64 getJinglanLevel(i64 pos, i64 roleid) const;
  static std::string getIcon(i64 item_type, i64 level);  // the icon of a weapon refined to that level; empty: the ordinary icon

 private:
  std::string iconOfRefined(const Ask::refinedIcon& q);
  void S2C_MAGIC_WEAPON_INFO(const s2c::S2C_MAGIC_WEAPON_INFO& m);
  std::map<i64, List> levels;  // by player id
};
