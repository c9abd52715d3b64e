#pragma once
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/common/Awards.h"

/// What the window and the bubble of a stage of the exclusive gifts for VIPs show. Links are commands, and flags are pictures.
struct VipStage {
  i64 page, vipLevel;
  Value leftProp, middleProp, rightProp;  // the window's figures, for figureOf()
  std::optional<std::string> leftLink, middleLink, rightLink;
  std::optional<std::string> topFlag, leftFlag, rightFlag;
  std::optional<i64> fightItype;  // the item whose combat power the window shows
  // the bubble
  std::optional<i64> id;  // names its pictures and its fight
  Value tipProp;          // its figure
  std::optional<List> tipFight;
  std::optional<std::string> Link;
};
/// A figure that a stage lists as {kind, value, x, y, scale}. The kinds are 1: effect, 2: picture, 3: model, 4: item.
PrizeFigure figureOf(const Value& listed);
const std::map<i64, VipStage>& getVipStages();           // by their numbers, which begin at 1
const VipStage* findVipStage(i64 stage);                 // null if there is no such stage
std::vector<std::vector<Item>> getVipAwards(i64 stage);  // what the player gets, in groups; a stage without awards is never shown
bool isGiftLeft(const VipStage& stage);
