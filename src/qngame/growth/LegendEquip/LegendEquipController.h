#pragma once
#include "core/run/controller.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/common/Events.h"

/// What follows everywhere when legend equipment changes. Its rules are records that pages, badges and the server share.
class LegendEquipController : public BaseController {
 public:
  LegendEquipController();

 private:
  void updateSuc(const Event::OPTION_SUC& e);
  void onSynchroEnd(const Event::BagMoudel_SynchroEnd& e) { updateReXueWearTag(e.package_type); }
  void updateItem(const Event::UpdateItemEnd& e) { updateReXueWearTag(e.package_type); }
  void updateReXueWearTag(PackageType package);
};
