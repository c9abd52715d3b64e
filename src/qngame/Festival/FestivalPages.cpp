/*
 * Makes acts out of the festivals' tables. For each festival of the player, every listed module
 * with a known page type becomes an act, with its own span of days and the stage the server gave
 * it. A separate loading step registers the badges of all page types.
 */
#include "qngame/Festival/FestivalController.h"
#include "qngame/shared/character/SystemData.h"

namespace {
/// A page that festivals can have. Each festival's table says which ones it has, and in what order.
struct FestivalPageData {
  i64 type;
  std::string_view view;
  std::span<const i64> keys;
  std::optional<i64> module;  // whose numbers it shares
};
constexpr i64 badges = 100145000;
constexpr double day = 86400;

// The act keeps the addresses of conf and player, so both must outlive it.
Act actOf(const Value& conf, const FestivalPageData& page, const Festival& festival, const PlayerFacts& player) {
  const Numbers& stages = player.shared(SystemType(SYSTEMDATA_TYPE_FESTIVAL_STAGE + festival.id));
  // start_day counts from 1: 3 begins two days after the festival, and 0 or a missing value begins
  // with it. The stage is at least 1 here, even for a page that is not open.
  Act act{.player = &player,
          .id = page.type,
          .badge = badges + page.type,
          .festival = festival.id,
          .index = page.type,
          .view = page.view,
          .title = conf["name"].text(),
          .conf = &conf,
          .module = festivalModule(page.module.value_or(page.type)),
          .keys = page.keys,
          .begin = festival.begin + double(std::max<i64>(0, conf["start_day"].number(0) - 1)) * day,
          .end = festival.end,
          .stage = std::max<i64>(1, stages[page.type])};
  // The length counts from the page's own begin: start_day 2 with open_day 3 ends four days into
  // the festival.
  if (const i64 days = conf["open_day"].number(0)) act.end = act.begin + double(days) * day;
  const double now = player.now();
  // The festival's span is tested too, as a page's own days can reach beyond it. An end is the
  // first moment outside.
  const bool isOn = festival.begin <= now && now < festival.end && act.begin <= now && now < act.end;
  // Reads the raw stage, because act.stage has already been lifted to 1.
  act.open = isOn && stages[page.type] > 0;
  return act;
}
const ActSource festivals{2, [](const PlayerFacts& player, std::vector<Act>& acts) {
                            for (auto& festival : player.festivals())
                              for (auto& conf : getFestivalTable(festival.id)["modules"].list())
                                if (const auto page = table<FestivalPageData>().find(conf["type"].number()))
                                  acts.push_back(actOf(conf, *page, festival, player));
                          }};
// Comes after the controllers' step because it needs the act manager, and covers page types that
// no festival uses at the moment.
const LoadingStep badgesOfFestivals{LoadingStep::AllControllers + 1, "badges of festivals", [] {
                                      for (auto& page : table<FestivalPageData>().all())
                                        the<ActManagerController>().addBadge(badges + page.type);
                                    }};
}  // namespace
