#pragma once
#include "core/data/config.h"

/// Look-ups by the names under which features know them, for readers that take columns as they come: getMiscData(3)["value"].
/// Who reads a table for good names its columns in a struct: table<T>(). Items, skills, monsters, maps and the like have headers of their
/// own.
struct Lookup {
  const char* table;
  Rows operator()() const { return getConfig(table); }
  Rows operator()(i64 key) const { return getConfig(table, key); }               // of one row or a group
  Row operator()(i64 key, i64 n) const { return getConfig(table, key).nth(n); }  // the level or step n of a group
};
// clang-format off
inline constexpr Lookup
    getAchieveConfig{"AchievementData"}, getAutoReleaseDataById{"SkillAutoReleaseData"}, getBaoDianData{"BaoDianData"}, getBaoWuConfig{"GodWeaponData"},
    getBaoWuUnlockConfig{"GodWeaponEquipPosActiveData"}, getCLData{"LegendCLData"}, getCarriageData{"CarriageData"}, getCombineData{"BagCombineData"},
    getConciseData{"ConciseData"}, getConciseMasterData{"ConciseMasterData"}, getCumulativeLoginData{"CumulativeLoginData"},
    getDailyrebateData{"DailyrebateData"}, getEquipMagicData{"EquipMagicData"}, getEquipFusionData{"EquipMergeData"}, getEquipMergeDataCfg{"EquipMergeData"}, getEquipSoulData{"EquipSoulData"},
    getEquipUplevelData{"EquipUplevelData"}, getEquipmentRecyclingData{"EquipmentRecyclingData"}, getExpStepSpendData{"ExpStepSpendData"},
    getFMGSDConfig{"ExpSaoDangData"}, getFbMapData{"FbMapData"}, getFieldNpcData{"FieldNpcData"}, getFrameEx{"frameEx"}, getFrameExEx{"frameExEx"},
    getFubenTipsInfo{"ActivityRuleLanguageData"}, getGuanZhiConfig{"OfficialData"}, getGuanZhiTitleConfig{"OfficialTitleData"}, getOnlineData{"OnlineTimeData"},
    getGuildSkillInfoByJob{"GuildMagicData"}, getHorseSkinConfig{"HorseSkinData"}, getHuiShouExpData{"RecycleExpLimitData"},
    getHumanoidMonsterData{"HumanoidMonsterData"}, getInvestmentData{"InvestmentData"}, getItemAdditionData{"ItemAdditionData"}, getLevelExp{"LevelExpData"}, getLivenessWeekData{"LivenessWeekData"},
    getLivenessPrizeData{"LivenessPrizeData"}, getLongYinData{"LongYinData"}, getMallConfig{"MallItemData"}, getMallPageConfig{"MallData"},
    getMapExit{"PortalData"}, getMedalConfig{"MedalData"}, getMeteryShopData{"MeteryShopData"}, getMiniMapBoss{"BossPosition"}, getMiscData{"MiscConfig"},
    getMysticalTreasureData{"MysticalTreasureData"}, getOfficialTitelData{"OfficialTitelData"}, getQualificationsData{"QualificationsData"},
    getQuickBuyItemData{"QuickBuyData"}, getRankSectionData{"RankSectionData"}, getRecycleEquipData{"EquipmentRecyclingData"}, getRecycleSerDayLimmit{"RecycleLimitData"}, getRedPacketData{"RedPacketData"},
    getRegionData{"RegionData"}, getRumorConfigData{"RumorConfig"}, getSWDataById{"TextureData"}, getSWOpenData{"TextureOpenData"},
    getScoreExchangeData{"ItemFormulaData"}, getServantData{"ServantData"}, getShenBingSkillConfig{"GodWeaponSkillData"}, getSignAccumulateData{"SignAccumulateData"}, getSignData{"SignDayData"},
    getSpriteData{"SpiritData"}, getStorageOpenData{"StorageOpenGoldData"}, getSummonTypeData{"SummonTypeData"}, getSuitEquipAttrNoJob{"SuitTypeData"}, getSuperGiftData{"SuperGiftData"}, getSuperLvCfg{"SuperLevelData"},
    getSystemMsgData{"SystemMsgData"}, getTaskScripData{"TaskScripData"}, getTaskTelesport{"TaskTeleport"}, getTaskTextData{"TaskTextData"},
    getTeJieConfig{"TeJieData"}, getTitleData{"TitleData"}, getTitleLevelData{"TitleLevelData"}, getTreasureData{"TreasureData"},
    getTuJianDetailById{"PictorialLevelData"}, getUserLevelAttributeData{"UserLevelAttributeData"}, getUserRecEquipLevelData{"UserRecEquipLevelData"},
    getXingXiuCfg{"StarsData"}, getZhuanShengData{"MetempsychosisData"};
// clang-format on

/// Hand-written pages of activities and festivals.
const Value& getActTypeConfig(i64 act_type);
const Value& getFestivalData(i64 festival);  // 0: none

/// Mounts, wings and skins. Level 0 has no row; of a skin, levels beyond the last are like the last.
Row getHorseConfig(i64 level, bool isHero = false);
Row getWingConfig(i64 level, bool isHero = false);
Row getHorseSkinData(i64 skin, i64 level);
Row getWingsSkinData(i64 skin, i64 level);
Row getSkinConfigData(i64 skin, i64 level = 1);
Row getHeroSkinConfigData(i64 skin, i64 level = 1);
const std::vector<Row>& getSkinConfigData();  // one row of each skin that players can wear, by type and id
const std::vector<Row>& getHeroSkinConfigData();
Row getFootmarkDataConfig(i64 footmark, i64 job = 0);  // of that job, the player's when 0, else the first
std::vector<Row> getFootmarkDataConfig();              // the player's, by id
Row getWingSkillData(i64 index, i64 job = 0);
struct LookSkill {
  i64 magic_type, activate_level;
};
std::vector<LookSkill> getWingMagic();  // of the player's job
std::vector<LookSkill> getHorseMagic();

/// Equipment
Row getSuitEquipUP(i64 pos, i64 stage);  // what the combined suit's piece becomes, and what it yields
Row getSuitEquipFJ(i64 pos, i64 stage);
Row getSuperAttrCfg(i64 level, i64 attrType, i64 job = 0);
Row getSWAttrData(i64 item_type, i64 attr_type, i64 job = 0);
Row getXingMingConfig(i64 item_type, i64 level);
Row getBaoWuEquipeConfig(i64 type, i64 pos, i64 level);
Row getShenBingConfig(i64 type, i64 growth_line, i64 level);
std::string getKillSuitSkillIcon();  // of the skill that the first legend suit brings
Row getQuickBuyItems(i64 item_type);

/// Bosses that are open on a server of this age.
std::vector<Row> getBossSuoyinData(i64 index);
std::vector<Row> getShenYuConfig();
i64 getZSBossStage();

/// Welfare and tasks
std::vector<Row> getFindResourceData();  // what the player may get back, by type
Row getFindResourceData(i64 type);
Row getOfficialDayPrizeData(i64 level);
std::vector<Row> getFirstChargeData(i64 day);  // day 0: the six of the first payment
std::vector<Row> getTaskStepData(i64 utype, i64 task_id);
Row getInteractiveGeneratorData(i64 interactive_type);
std::vector<Row> getQualificationsnumData(i64 level);
Row getLuckyTttData(i64 board, i64 place);
i64 getSceneNpc(i64 map, i64 npc);  // throws for what the map doesn't have

/// What differs by the platform's channel: that of the account, where none is given.
Row getFollowAward(i64 channel = 0);
Row geVipServiceData();
Row geSuperStarData();
