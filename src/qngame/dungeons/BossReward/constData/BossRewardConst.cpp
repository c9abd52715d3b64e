#include "qngame/dungeons/BossReward/constData/BossRewardConst.h"

#include "core/data/gamedata.h"

namespace {
enum Prize : int { SmallExp = 60011902, SmallCoins = 60012001, YuanbaoChest = 60012005, SmallTraining = 60014002 };
/// When a stage of rewards lasts.
struct Stage {
  i64 down_merge_times, up_merge_times;  // the least and the greatest number of merges of the server
  i64 down_merge_days, up_merge_days;    // the first and the last day since the last merge or, without a merge, since the opening
};
constexpr Stage X_STAGE_CFG[] = {{0, 0, 1, 7}, {0, 0, 8, 30}, {0, 0, 31, 99999}, {1, 9999, 0, 99999}};
}  // namespace

i64 BossRewardConst::currentStage() {
  const i64 merges = the<GameData>().getServerMergetCnt();
  const i64 day = merges ? the<GameData>().getServerMergetDay() : the<GameData>().getServerStartDay();
  const auto fits = [&](const Stage& s) {
    return merges >= s.down_merge_times && merges <= s.up_merge_times && day >= s.down_merge_days && day <= s.up_merge_days;
  };
  return std::ranges::find_if(X_STAGE_CFG, fits) - std::begin(X_STAGE_CFG);
}
std::vector<Item> BossRewardConst::X_PRIZE_CFG(i64 star, i64 stage) {
  std::vector<Item> prize{{.item_type = SmallExp, .item_num = star * (stage + 1)}, {.item_type = SmallCoins, .item_num = star}};
  if (star >= 3) prize.push_back({.item_type = SmallTraining, .item_num = star - 2});
  if (star >= 5) prize.push_back({.item_type = YuanbaoChest, .item_num = 1});
  return prize;
}
const BossRewardConst::ExtraPrize& BossRewardConst::X_EXTRA_PRIZE() {
  static const ExtraPrize prize{.req_star = 15,
                                .award = {{.item_type = YuanbaoChest, .item_num = 2}, {.item_type = SmallTraining, .item_num = 5}}};
  return prize;
}
