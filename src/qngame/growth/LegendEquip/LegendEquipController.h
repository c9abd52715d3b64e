#pragma once
#include "core/run/controller.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/common/Events.h"

/// Reacts to changes of legend equipment, whichever page is open. The rules are in structs that pages, badges and the server share.
class LegendEquipController : public BaseController {
 public:
  LegendEquipController();

 private:
  void updateItem(const Event::UpdateItemEnd& e) { updateReXueWearTag(e.package_type); }
  void updateReXueWearTag(PackageType package);
};
