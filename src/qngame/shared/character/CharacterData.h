#pragma once
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/character/Numbers.h"
#include "qngame/shared/common/GameConsts.h"

/// What the player's character and the hero have in common. Everybody may read the fields, but only messages of the server change them.
/// update() also dispatches an event.
class CharacterData {
 public:
  virtual ~CharacterData() = default;
  i64 playerId = 0;  // also the actor's number in the scene
  Written playerName;
  i64 job = Warrior, sex = Male, look = 0;  // look is job * 10 + sex, 0 without a character
  i64 level = 0, exp = 0, metemLevel = 0;   // metemLevel: turns of reincarnation
  i64 zhuanZhiLevel = 0, subProf = 0;       // class change
  i64 jingJieLevel = 0;                     // realm
  i64 npLevel = 0;                          // martial soul
  i64 spiritLevel = 0;                      // inner force
  i64 fight = 0;                            // combat power, which the server works out

  i64 getJob() const { return job; }
  i64 getAllLevel() const { return metemLevel * 10000 + level; }  // in the form of a required level (ReqLevel)
  i64 getAttr(RoleAttribute key) const { return attribs[size_t(key)]; }
  void update(RoleAttribute key, i64 value);
  void updateAll(const List& keys, const List& values);  // stores all values before it dispatches the first event
  Attributes attributes;                                 // attack, defence and the like, as players see them

 protected:
  virtual void store(RoleAttribute key, i64 value);                           // puts the value into the field above
  virtual void announce(RoleAttribute key, i64 value, i64 before) const = 0;  // dispatches the event

 private:
  std::array<i64, ROLEATTRIB_END> attribs{};
};

class MainPlayData : public CharacterData {
 public:
  void forget() { *this = {}; }
  i64 vipLevel = 0, anger = 0, pkMode = PK_MODE_PEACE, camp = 0, server_id = 0;
  i64 mapId = 0, map_template_id = 0;
  i64 petAttackMode = 0, curPetIndex = 0;
  bool login_finish = false;

  i64 getPlayerMoneyByType(Money money) const;  // free and bound together
  bool has(Money money, i64 amount) const { return getPlayerMoneyByType(money) >= amount; }
  i64 getJingLi() const { return getModuleData(MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS); }
  /// How many corpses of bosses the player may still dig through today.
  i64 setAndGetMainPlayerDigTimes() const { return getAttr(ROLEATTRIB_DIG_TIMES); }

  const Numbers& getModuleData(ModuleType type) const;
  i64 getModuleData(ModuleType type, i64 key) const { return getModuleData(type)[key]; }
  const std::map<ModuleType, Numbers>& getModules() const { return modules; }
  bool hasModuleData(ModuleType type) const { return modules.contains(type); }  // whether the server has sent it
  void setModuleInfo(ModuleType type, const List& keys, const List& values, bool whole);
  void setLocalModuleInfo(ModuleType type, i64 key, i64 value);  // counts until the server sends the value itself

 protected:
  void store(RoleAttribute key, i64 value) override;
  void announce(RoleAttribute key, i64 value, i64 before) const override;

 private:
  std::map<ModuleType, Numbers> modules;
};

class MainHeroData : public CharacterData {
 public:
  void forget() { *this = {}; }
  i64 is_fight = 0;      // 1: fights beside the player
  Numbers heroSettings;  // 1 under the place of each skill that the hero may use

  bool exists() const { return look != 0; }

 protected:
  void store(RoleAttribute key, i64 value) override;
  void announce(RoleAttribute key, i64 value, i64 before) const override;
};
CharacterData& characterOf(bool hero);
