#pragma once
#include "qngame/dungeons/BossSystem/view/BossBase.h"

/// A page that shows one boss map at a time: its loot, some notes, its requirements, and the way in.
class BossMapSheet : public BossBase {
 protected:
  // aligns: how the three requirements are aligned
  BossMapSheet(BossType kind, std::array<std::string_view, 3> aligns = {"right", "left", "center"});
  const BossMaps& getMaps() const { return maps; }
  size_t getMapIndex() const { return index; }
  const BossMapData* getMap() const { return index < maps.size() ? &*maps[index] : nullptr; }  // null if no map is open
  void showMap(size_t wanted);
  void tick() override { entry.tick(); }
  void showDemands() override;
  virtual std::string getCondition1(const BossMapData& map) const { return detector_req_level(map); }

 private:
  struct Prize {
    W icon, flag;
  };
  struct {
    W mapName, dropRate, drops, btnAdd, btnChallenge;
    RowList<Prize, Item> awardList;
    std::array<W, 4> desc;
    std::array<W, 3> condition;
  } ui = bound();
  const std::array<std::string_view, 3> aligns;
  const std::string entryLine = text("<font align=%s>%%s</font>", aligns[2]);
  EntryItem entry{ui.condition[2], ui.btnAdd, {.line = entryLine}};
  const BossMaps maps;
  size_t index = 0;

  void showPrizes(i64 boss);
  void showDescription(const BossMapData& map);
  void enter();
};
