#pragma once
#include "base/base.h"

/// The king arena across servers (王者争锋). Its segments and prizes are the tables WZZF*.
namespace WZZFConst {
constexpr i64 FREE_TZ_TIMES = 10;                                                       // challenges a day
constexpr std::array<i64, 10> BUY_COUNT_PRICE{20, 20, 30, 30, 40, 40, 50, 50, 60, 60};  // diamonds for each further challenge of a day
constexpr i64 FREE_BUY_TIMES = i64(BUY_COUNT_PRICE.size());
constexpr i64 WZZF_MAP = 710;
constexpr i64 WZZF_ACTIVITY = 20;
constexpr i64 REQ_RANK_SCORE = 100;  // players with a lower score aren't ranked
constexpr i64 RANK_PAGE_NUM = 20;    // ranks on a page
constexpr i64 pageOf(i64 rank) { return (rank + RANK_PAGE_NUM - 1) / RANK_PAGE_NUM; }
constexpr i64 firstOfPlatinum = 10;    // the level at which a player may challenge the first three
constexpr i64 WZZZ_REQ_VALUE = 12401;  // the first of the products that unlock the king pass
constexpr bool isKingPass(i64 product) { return product / 100 == WZZZ_REQ_VALUE / 100; }
constexpr i64 ZG_SHOP_JUMP_ID = 38000009;  // the link to the shop of the arena
constexpr i64 scoreType = 116;             // the item that stands for score
enum Result : int { RESULT_VICTOR = 1, RESULT_DEFEAT, RESULT_FUCHOU, RESULT_FUCHOUSUC };
constexpr std::array<std::string_view, 6> DUANWEI_CONF{"青铜", "白银", "黄金", "铂金", "钻石", "王者"};
constexpr i64 topStage = i64(DUANWEI_CONF.size());  // the highest big stage
}  // namespace WZZFConst
