#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/Festival/FestivalController.h"
#include "qngame/events/Festival/FestivalPart.h"

namespace {
/// A page that festivals can have. Each festival's table lists its own pages, in their order.
struct FestivalPageData {
  i64 type;
  std::string_view view;
  std::span<const i64> keys;
  std::optional<i64> module;    // the type of another page that uses the same numbers
  std::optional<i64> festival;  // only at this festival
};
/// The page of that type: the festival's own or, if it has none, the one of all festivals.
Found<FestivalPageData> pageOf(i64 type, i64 festival) {
  const auto rows = table<FestivalPageData>().group(type);
  auto row = std::ranges::find(rows, std::optional(festival), &FestivalPageData::festival);
  if (row == rows.end()) row = std::ranges::find(rows, std::optional<i64>(), &FestivalPageData::festival);
  return row == rows.end() ? nullptr : &*row;
}
constexpr i64 badges = 100145000;

/// Where the server keeps the player's numbers for the page. The festival's table may name another place than the one that is usual.
ModuleType moduleOf(const Value& conf, const FestivalPageData& page) {
  const Value& named = conf["module_key"] ? conf["module_key"] : conf["module_keys"][1];
  return named ? ModuleType(named.number()) : festivalModule(page.module.value_or(page.type));
}
ActKeys keysOf(const Value& conf, const FestivalPageData& page) {
  const Value& named = conf["module_dataId"];
  return named ? std::span<const i64>(literal<List>(named)) : page.keys;
}
Act actOf(const FestivalPart& part, const FestivalPageData& page, const PlayerFacts& player) {
  const Value& conf = *part.conf;
  return {.player = &player,
          .id = page.type,
          .badge = badges + page.type,
          .festival = part.festival,
          .index = page.type,
          .view = page.view,
          .title = conf["name"].text(),
          .conf = &conf,
          .module = moduleOf(conf, page),
          .keys = keysOf(conf, page),
          .begin = part.begin,
          .end = part.end,
          .stage = part.stage(),
          .open = part.open};
}
void addPages(const PlayerFacts& player, std::vector<Act>& acts) {
  constexpr bool isEntry = true;
  for (auto& part : getFestivalParts(player))
    if (const auto page = pageOf(part.type, part.festival))
      tryPage({part.festival, badges + part.type, isEntry}, player.now(), page->view, [&] { acts.push_back(actOf(part, *page, player)); });
}
/// Returns the page with that view from the first festival whose table lists it, whether or not that festival is held now.
std::optional<Act> findInAnyFestival(const PlayerFacts& player, std::string_view view) {
  for (i64 festival = 1; const Value& all = getFestivalTable(festival); ++festival)
    for (auto& conf : all["modules"].list()) {
      const auto page = pageOf(conf["type"].number(0), festival);
      if (page && page->view == view) return actOf({.type = page->type, .festival = festival, .conf = &conf}, *page, player);
    }
  return {};
}
const ActSource festivals{2, addPages, findInAnyFestival};
/// If several festivals are held at once, only the pages of the first one light their badges, since the window lists no others.
bool isLit(i64 badge) {
  auto& acts = the<ActManagerController>();
  const Act* act = acts.findAct(badge);
  return act && act->festival == the<FestivalController>().get_act_type_by_index(1) && acts.check_red_dot(badge);
}
const LoadingStep badgesOfFestivals{LoadingStep::AllControllers + 1, "badges of festivals", [] {
                                      for (auto& page : table<FestivalPageData>().all()) {
                                        const i64 badge = badges + page.type;
                                        if (!page.festival) the<FactsController>().addBadge(badge, [badge] { return isLit(badge); });
                                      }
                                    }};
}  // namespace
