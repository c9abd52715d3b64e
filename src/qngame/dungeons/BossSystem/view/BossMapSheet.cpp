/*
 * Fills the page with one boss map out of those of its kind. The constructor sets up the handlers
 * and, if the kind has no maps, hides the loot and the button and puts the reason in place of the
 * map's name. showMap() stores the index first, because getMap() derives the current map from it
 * for the requirements and the button. An index out of range gives null, and the methods then
 * leave the page as it is.
 */
#include "qngame/dungeons/BossSystem/view/BossMapSheet.h"

#include "core/data/gamedata.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

BossMapSheet::BossMapSheet(BossType kind, std::array<std::string_view, 3> aligns) : aligns(aligns), maps(getBossMapDataByBossType(kind)) {
  onClick<&BossMapSheet::enter>(ui.btnChallenge);
  ui.btnChallenge->setVisible(!maps.empty());
  ui.drops->setVisible(!maps.empty());
  if (maps.empty()) ui.mapName->setText(closedText(kind));
  ui.awardList.onDraw([this](Prize& prize, const Item& item, size_t place) {
    constexpr size_t rare = 3;  // how many items at the beginning of the list are marked as rare
    prize.flag->setVisible(place < rare);
    addGloabItemToNode(prize.icon, item, {.onClickFunc = [this, item] {
                         the<TipController>().showItemCommTips(item, {.jumpCallFunc = guard([this] { getWindow().close(); })});
                       }});
  });
}

void BossMapSheet::showMap(size_t wanted) {
  index = wanted;
  const auto* map = getMap();
  if (!map) return;
  ui.mapName->setText(std::string(getScene(map->mapId)->name));
  showPrizes(topBossOf(getBossByMapId(*map)));
  showDescription(*map);
  showDemands();
}
void BossMapSheet::showPrizes(i64 boss) {
  // Without drop data the rate reads 0 and the list is emptied, so the loot of the previous map
  // doesn't stay.
  const auto drops = getDropShowData(boss);
  ui.dropRate->setText(text("%s倍爆率", drops ? drops->drop_rate.value_or(0) : 0));
  ui.awardList.show(drops ? awardsOf(drops->drop_show_item) : std::vector<Item>());
}
void BossMapSheet::showDescription(const BossMapData& map) {
  const auto lines = BossSystemConst::MAP_DESC(map.mapId, map.kind());
  for (size_t i = 0; i < ui.desc.size(); ++i) {
    // Every label is written, even when the map has fewer notes: with two notes, the last two
    // labels get a default MapDesc instead of the previous map's text.
    const auto line = i < lines.size() ? lines[i] : BossSystemConst::MapDesc();
    ui.desc[i]->setText(text("<font align=left>%s</font>", line.desc));
    // The labels are reused from map to map. Without this reset, a note that has no link would
    // still lead to the target of an earlier one.
    ui.desc[i]->clicked = nullptr;
    if (!line.jumplink.empty()) ui.desc[i]->clicked = [this, link = line.jumplink] { TransportUtil::leave(getWindow(), link); };
  }
}
void BossMapSheet::showDemands() {
  const auto* map = getMap();
  if (!map) return;
  ui.condition[0]->setText(text("<font align=%s>%s</font>", aligns[0], getCondition1(*map)));
  ui.condition[1]->setText(text("<font align=%s>%s</font>", aligns[1], detector_min_condition(*map)));
  entry.show(*map);
  ui.btnChallenge->grey = !checkEnterBossMap(*map);  // a press says why
}
void BossMapSheet::enter() {
  if (const auto* map = getMap()) challenge<c2s::enter_boss_map>(ui.btnChallenge, checkEnterBossMap(*map), map->mapId);
}
