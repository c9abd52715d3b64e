/*
 * Reads the stages of the VIP gifts, their awards and their figures from the VipActive table.
 * Stages and awards are looked up by the same stage number, while isGiftLeft() asks by the stage's
 * VIP level. Items listed by job are resolved for the main player's job, so the awards depend on
 * who is playing.
 */
#include "qngame/screen/Bubbles/VipStage.h"

#include "core/data/literal.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"

namespace {
/// Items and their numbers. In place of an item there may be a list with one for each job, either in the order of the jobs or under their
/// numbers, which are 1, 2 and 4.
struct VipAwards {
  std::vector<Value> item_types;
  List item_nums;
};
Item itemOf(const Value& type, i64 count) {
  const i64 job = the<MainPlayData>().job;
  // A list in the order of the three jobs has no entry 4, so job 4 is found through jobIndex()
  // instead.
  const i64 own = type.isTable() ? type[job].number(type[jobIndex(job)].number(0)) : getMainPlayerEquip(type.number());
  return {.item_type = own, .item_num = getAwardNum(own, count)};
}
}  // namespace
const std::map<i64, VipStage>& getVipStages() { return literalOrEmpty<std::map<i64, VipStage>>("VipActive", "VIEW_DATA"); }
const VipStage* findVipStage(i64 stage) {
  const auto found = getVipStages().find(stage);
  return found == getVipStages().end() ? nullptr : &found->second;
}
std::vector<std::vector<Item>> getVipAwards(i64 stage) {
  std::vector<std::vector<Item>> awards;
  for (auto& group : entryOrEmpty<std::vector<VipAwards>>("VipActive", "VIP_AWARD", stage)) {
    std::vector<Item> items;
    for (size_t i = 0; i < group.item_types.size(); ++i) items.push_back(itemOf(group.item_types[i], valueAt(group.item_nums, i, 1)));
    // Empty groups are dropped, so each returned group has an item, and a stage may end up without
    // awards.
    if (!items.empty()) awards.push_back(std::move(items));
  }
  return awards;
}
PrizeFigure figureOf(const Value& listed) {
  enum Kind { AnEffect = 1, APicture, AModel, AnItem };
  constexpr double sizeOfItems = 0.8;
  if (!listed) return {};
  PrizeFigure figure = figurePlaced(listed, 3);
  switch (const i64 kind = listed[1].number()) {
    case AnEffect: figure.effect = listed[2].number(); break;
    case APicture: figure.picture = listed[2].text(); break;
    case AModel: figure.model = listed[2].number(); break;
    case AnItem:
      figure.item_type = listed[2].number();
      // Set after figurePlaced(), so it replaces a listed scale: {4, item, 0, 0, 1.5} still gives
      // 0.8.
      figure.scale = sizeOfItems;
      break;
    default: throw TableError(text("a figure of VipActive.table has the kind %s, but there are only 1 to 4", kind));
  }
  return figure;
}
bool isGiftLeft(const VipStage& stage) { return ask(Ask::getBflbCount{stage.vipLevel}) > 0; }
