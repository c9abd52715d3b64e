#pragma once
#include "core/run/controller.h"
#include "core/ui/widget.h"
#include "qngame/growth/HeroEnlivener/SoulBones.h"
#include "qngame/growth/HeroEnlivener/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/growth/TierStar.h"
#include "qngame/trade/GiftPacks/messages.h"

/// Shows the soul of that stage on the widget; stage 0 clears it.
void showSoul(W node, i64 stage);

/// Tells when the martial soul has risen a stage, and judges its skills and which of its bones are open.
class HeroEnlivenerController : public BaseController {
 public:
  HeroEnlivenerController();
  void init() override;
  void reset() override;

  TierStar getTheJieAndStar() const { return getLvstr(the<MainHeroData>().npLevel); }
  static std::string getHeroYuanShenTitleImgByLevel(i64 level) {
    return level > 0 ? text("scene_ys_jie_%s.png", getLvstr(level).tier) : "";
  }
  bool isPassivesActive(i64 index) const;               // number of the soul's skill, from 1
  bool checkCanActHeroEnlivenerSkill(i64 index) const;  // its book is in the bag, and the hero doesn't know it yet
  void firstActive() const;                             // marks the guide to the soul as done
  void setIsOpenBFLB(i64 page) { packs = page; }        // the soul's window leads back to these gift packs when it closes
  void leadBack();

  std::string getSoulBoneRefusal() const;  // why there are no bones yet; empty: there are
  i64 getSoulBoneHaveUnlockStage() const;
  bool getSoulBoneEquipIsUnlockByStage(i64 stage) const { return stage <= getSoulBoneHaveUnlockStage(); }
  std::optional<i64> getUnlockable(i64 from) const;  // the first stage from there on that is closed and could be opened
  void unlock(i64 stage);                            // opens the stage and all below it
  i64 getRoleBoneLevelByRoleIdStagePos(i64 role, i64 stage, i64 part) const;

 private:
  void onHero(const Event::HeroDataUpdate& e);
  void onPack(const Event::GiftPackBought& e);
  void S2C_BONE_INFO(const s2c::S2C_BONE_INFO& m);
  void bone_result(const s2c::bone_result& m) { dispatch(Event::BonesCast{m.pos_list}); }
  i64 lastStage = 0;  // the soul's stage as last told; 0: none yet
  i64 packs = 0;      // the page of gift packs to which the soul's window leads back; 0: none
  std::map<i64, BoneLevels> roleBoneInfo;
};
