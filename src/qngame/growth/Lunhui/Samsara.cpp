#include "qngame/growth/Lunhui/Samsara.h"

#include "core/data/levels.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"

using namespace LunhuiConst;
namespace {
struct SamsaraData {
  i64 req_val, attr_id;
  // an exchange by the player at that level; req_user_exp, req_gold: its price; award_val: what it brings
  i64 req_user_exp, req_gold, award_val;
  // an exchange by the hero; req_hero_exp, req_money: its price; award_hero_val: what it brings
  i64 req_hero_exp, req_money, award_hero_val;
};
struct CfgEtc {
  std::span<const i64> samsara_equip_active;
};

i64 opensAt(i64 place) { return valueAt(constants<CfgEtc>().samsara_equip_active, size_t(place - 1)); }
/// A piece can only be put on if the samsara level is high enough for it, and its place is unlocked.
const WornOnlyIf piecesOfSamsara{ITEM_SORT_SAMSARA, [](const PlayerFacts& who, bool hero, i64 item_type) -> Can {
                                   const auto& numbers = who.numbers(samsaraSides[hero].module);
                                   const i64 place = getEquipPosByItemType(item_type);
                                   const auto row = getItemData(item_type);
                                   if (!row) return "该装备不适合您穿戴";  // the tables no longer contain it
                                   const i64 needed = std::max(row->value, opensAt(place));
                                   if (numbers[SAMSARA_LEVEL] < needed) return text("轮回未达到%s重", getLunHuiJieAndStar(needed).tier);
                                   if (!numbers.claimed(SAMSARA_PLACES, place)) return text("轮回%s尚未解锁", nth(EQUIP_NAME_FONT, place));
                                   return {};
                                 }};

/// The best piece in the bag that can be worn in that place at that samsara level.
Item bestFor(const Grower& who, i64 place, i64 level) {
  const auto worth = [](const Item& item) { return std::pair(item.item_type, item.exdata[ITEM_FIELD_DATA_SAMSARA_EQUIP_STAR_LEVEL]); };
  Item best{};
  for (auto& [cell, item] : who.player.package(PACKAGE_TYPE_NORMAL)) {
    if (getNewItemType(item.item_type) != ITEM_SORT_SAMSARA || getEquipPosByItemType(item.item_type) != place) continue;
    const auto row = getItemData(item.item_type);
    const bool canWear = row && row->value <= level && CheckCanEquipOn(item, who.data());
    if (canWear && worth(item) > worth(best)) best = item;
  }
  return best;
}
Samsara::Place placeOf(const Grower& who, i64 place, i64 level) {
  const auto& side = samsaraSides[who.hero];
  Samsara::Place p{.place = place, .opensAt = opensAt(place)};
  p.unlocked = who.player.numbers(side.module).claimed(SAMSARA_PLACES, place);
  p.unlockable = !p.unlocked && level >= p.opensAt;
  if (const auto worn = who.worn(side.package, place))
    p.worn = *worn;
  else if (level >= p.opensAt)
    p.offered = bestFor(who, place, level);
  return p;
}
}  // namespace

std::string getLunhuiLevelName(i64 level) {
  const auto [tier, star] = getLunHuiJieAndStar(level);
  return text("%s重%s境", tier, star ? nth(LunhuistarName, star) : "生");
}

/// The step from a samsara level to the next one, for a player who has that much cultivation.
static Step riseFrom(i64 level, i64 cultivation) {
  const auto rows = table<SamsaraData>();
  const auto now = rowOfLevel(rows, level);
  const auto next = rows.find(level + 1);
  Step rise{.place = 1, .level = level, .attrId = now ? now->attr_id : 0, .nextAttrId = next ? next->attr_id : 0};
  if (next)
    rise.demands.push_back({.have = cultivation, .need = next->req_val, .refusal = "修为不足"});
  else
    rise.ends("轮回已满级");
  return rise;
}
Samsara::Samsara(const Grower& who, const Kind&) {
  const auto& side = samsaraSides[who.hero];
  const auto& numbers = who.player.numbers(side.module);
  const i64 level = numbers[SAMSARA_LEVEL];
  exp = numbers[SAMSARA_EXP];
  steps.push_back(riseFrom(level, exp));

  const i64 boughtAndUnused = numbers[SAMSARA_BOUGHT];
  const i64 boughtToday = numbers[SAMSARA_PURCHASES];
  exchangesLeft = EVERY_DH_COUNT - numbers[SAMSARA_EXCHANGED] + boughtAndUnused;
  purchasesLeft = BUY_COUNT - boughtToday;
  const auto terms = rowOfLevel(table<SamsaraData>(), std::max<i64>(level, 1));  // what an exchange takes and brings at this level
  gains = who.hero ? terms->award_hero_val : terms->award_val;
  costsExp = who.hero ? terms->req_hero_exp : terms->req_user_exp;
  if (steps.front().top) exchange.ends("轮回已满级");
  // An exchange takes experience, which may cost levels. So it needs an ordinary level, even after turns of reincarnation.
  exchange.demands.push_back(
      {.have = who.data().level, .need = DH_MIN_LEVEL, .refusal = text("%s达到%s级才能兑换", who.hero ? "英雄" : "主角", DH_MIN_LEVEL)});
  exchange.demands.push_back({.have = exchangesLeft, .need = 1, .refusal = "今日兑换次数不足"});
  exchange.takes(who, side.money, who.hero ? terms->req_money : terms->req_gold);

  for (i64 place = 1; place <= EQUIP_MAX_POS; ++place) places.push_back(placeOf(who, place, level));
}

// ---- recasting ----

Found<SamsaraAdditionData> getSamsaraAddition(i64 place, i64 job) {
  const auto rows = table<SamsaraAdditionData>().group(place);
  const auto row = std::ranges::find(rows, jobIndex(job), &SamsaraAdditionData::job);
  return row == rows.end() ? nullptr : &*row;
}
static Attributes gainsOf(const Numbers& recasts, i64 place, i64 job) {
  Attributes gains;
  if (const auto row = getSamsaraAddition(place, job))
    for (i64 type : row->attri_types)
      for (const Attr attribute : attributesOfType(type)) gains[attribute] = double(recasts[SamsaraRecasts::keyOf(place, type)]);
  return gains;
}
Attributes getRecastGains(const Grower& who) {
  Attributes all;
  for (i64 place = 1; place <= EQUIP_MAX_POS; ++place)
    all = all + gainsOf(who.player.told<SamsaraRecasts>().of(who.hero), place, who.data().job);
  return all;
}
std::vector<SamsaraRecast::Line> SamsaraRecast::linesOf(const Numbers& recasts, i64 place, i64 job) {
  const auto row = getSamsaraAddition(place, job);
  if (!row) return {};
  Attributes limits, initial;
  for (size_t i = 0; i < row->attri_types.size(); ++i) {
    for (const Attr attribute : attributesOfType(row->attri_types[i])) {
      limits[attribute] = double(valueAt(row->final_attri_value, i));
      initial[attribute] = double(valueAt(row->init_attri_value, i));
    }
  }
  const Attributes gains = gainsOf(recasts, place, job);
  AttrEntries entries = getTheAttrFormatTable(limits, {.job = int(job)});
  std::ranges::stable_sort(entries, {}, [&](auto& entry) {  // in the order of the table
    const auto isOf = [&entry](i64 type) { return std::ranges::count(attributesOfType(type), entry.key) > 0; };
    return std::ranges::find_if(row->attri_types, isOf) - row->attri_types.begin();
  });
  std::vector<Line> lines;
  for (auto& [key, name, limit, limitOfSecond] : entries) {
    Line line{.name = std::string(name), .value = i64(gains[key]), .most = i64(limit), .initial = i64(initial[key])};
    const bool isPair = limitOfSecond != 0;  // such as the least and the greatest attack
    if (isPair) {
      const auto second = Attr(int(key) + 1);
      line.value2 = i64(gains[second]);
      line.most2 = i64(limitOfSecond);
      line.initial2 = i64(initial[second]);
    }
    lines.push_back(std::move(line));
  }
  return lines;
}
/// What the next recasting of a piece takes if it was recast that many times before.
static const Recast& costAfter(i64 times) {
  const auto tier = std::ranges::find_if(x_addition_cfg, [times](auto& t) { return !t.max_times || times < t.max_times; });
  return tier == x_addition_cfg.end() ? x_addition_cfg.back() : *tier;
}
SamsaraRecast::SamsaraRecast(const Grower& who, const Kind&) {
  const auto& side = samsaraSides[who.hero];
  for (auto& [place, worn] : who.player.package(side.package)) {
    const i64 times = who.player.numbers(side.module)[SAMSARA_RECASTS + place];
    const i64 job = who.data().job;
    Piece piece{{.place = place, .level = times}, worn, linesOf(who.player.told<SamsaraRecasts>().of(who.hero), place, job)};
    // A piece without lines counts as full, too: recasting it would take the material and bring nothing.
    const bool isFull = std::ranges::all_of(piece.lines, [](auto& l) { return l.value >= l.most && l.value2 >= l.most2; });
    if (isFull) {
      piece.ends("已满级");
    } else {
      piece.takes(who, x_cost_item_type, costAfter(times).cost_item_num);
      piece.takes(who, side.money, costAfter(times).price);
    }
    steps.push_back(std::move(piece));
  }
  if (!steps.empty()) return;
  steps.emplace_back();
  steps.back().refuses("当前未穿戴轮回装备");
}
