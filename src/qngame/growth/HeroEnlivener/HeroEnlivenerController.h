#pragma once
#include "core/run/controller.h"
#include "core/ui/widget.h"
#include "qngame/growth/HeroEnlivener/SoulBones.h"
#include "qngame/growth/HeroEnlivener/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/growth/TierStar.h"
#include "qngame/trade/GiftPacks/messages.h"

/// Shows the martial soul of that stage on the widget; stage 0 removes it.
void showSoul(W node, i64 stage);

/// The martial soul absorbs damage for the hero. This class announces new stages of the soul, and knows which of its skills and bones the
/// player can use.
class HeroEnlivenerController : public BaseController {
 public:
  HeroEnlivenerController();
  void init() override;
  void reset() override;

  TierStar getTheJieAndStar() const { return getLvstr(the<MainHeroData>().npLevel); }
  static std::string getHeroYuanShenTitleImgByLevel(i64 level) {
    return level > 0 ? text("scene_ys_jie_%s.png", getLvstr(level).tier) : "";
  }
  bool isPassivesActive(i64 index) const;                 // index: the soul's skill, from 1
  bool checkCanActHeroEnlivenerSkill(i64 index) const;    // whether the hero lacks this skill, and its book is in the bag
  void firstActive() const;                               // ends the guide to the soul
  void setIsOpenBFLB(i64 page) { packsToReopen = page; }  // these gift packs will open again when the soul's window closes
  void reopenPacks();                                     // to be called when that window closes

  std::string getSoulBoneRefusal() const;  // why bones can't be used yet; empty if they can
  i64 getSoulBoneHaveUnlockStage() const;
  bool getSoulBoneEquipIsUnlockByStage(i64 stage) const { return stage <= getSoulBoneHaveUnlockStage(); }
  std::optional<i64> getUnlockable(i64 from) const;  // the first closed stage, from that one on, that can be opened
  void unlock(i64 stage);                            // opens this stage and all below it
  i64 getRoleBoneLevelByRoleIdStagePos(i64 role, i64 stage, i64 part) const;

 private:
  void onHero(const Event::HeroDataUpdate& e);
  void onPack(const Event::GiftPackBought& e);
  void S2C_BONE_INFO(const s2c::S2C_BONE_INFO& m);
  void bone_result(const s2c::bone_result& m) { dispatch(Event::BonesCast{m.pos_list}); }
  i64 lastStage = 0;      // the soul's last known stage; 0: none, or not known yet
  i64 packsToReopen = 0;  // the page of gift packs to open when the soul's window closes; 0: none
  std::map<i64, BoneLevels> roleBoneInfo;
};
