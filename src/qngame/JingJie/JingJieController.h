/*
 * Declares the realm table's row and the controller that keeps one red dot flag each for role and
 * hero. The check methods write the flags and the getters read them without computing anything.
 */
#pragma once
#include "core/data/config.h"
#include "core/run/controller.h"
#include "qngame/JingJie/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"

// The req_ fields say what it takes to reach this level, while attribute_id and look belong to the
// level once reached.
struct JingjieData {
  i64 level, req_user_combat, req_hero_combat, req_item_type, req_item_num, attribute_id, look;
};

/// The realm of the role and of the hero: what it takes to rise, and its titles.
class JingJieController : public BaseController {
 public:
  JingJieController();
  void reset() override { red = {}; }
  bool getRoleJingJieRedState() const { return red.role; }
  bool getHeroJingJieRedState() const { return red.hero; }
  void checkUpRoleJingJieRed();
  void checkUpHeroJingJieRed();
  static std::string getJingJieTitleImgByType(i64 level);
  static i64 getJingJieTitleEffectByType(i64 level);

 private:
  void onItems(const Event::UpdateItemEnd&);
  void onSynchronised(const Event::BagMoudel_SynchroEnd&);
  void onPlayer(const Event::PlayerDataUpdate&);
  void onHero(const Event::HeroDataUpdate&);
  void onSuccess(const Event::OPTION_SUC&);
  struct {
    bool role = false, hero = false;
  } red;
};
