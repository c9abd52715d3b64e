/*
 * Checks how an item's sort, place, level, job and sex are read from the digits of its type, first
 * on chosen types and then on equipment from the tables. The second test also goes the other way:
 * it turns a piece into the form for a job and sex, reads that form's digits, and expects the
 * lookup by rules to arrive at the same id.
 */
#include "qngame/shared/common/Item.h"

#include <gtest/gtest.h>

#include "core/data/config.h"
#include "localserver/testclient.h"
#include "qngame/shared/item/ItemData.h"

struct ItemRules : testing::Test, TestClient {};

TEST_F(ItemRules, readTheDigitsOfAType) {
  // For ordinary equipment the digits after the first read as position, job, level and sex:
  // 1024032 splits into 1, 02, 4, 03, 2, which gives position 2, job 4, level 3 and sex 2.
  struct Case {
    i64 type;
    ItemSort sort;
    i64 position, level, job, sex;
    bool equip;
  };
  for (auto& c : {Case{1011030, ITEM_SORT_NORMAL_EQUIPMENT, 1, 3, 1, 0, true}, Case{1024032, ITEM_SORT_NORMAL_EQUIPMENT, 2, 3, 4, 2, true},
                  Case{1110010, ITEM_SORT_HJZB, 1, 1, 0, 0, true}, Case{11014000, ITEM_SORT_RXSZ, 1, 0, 4, 0, true},
                  Case{4010150, ITEM_SORT_SPECIAL_RING, 1, 15, 0, 0, true}, Case{8124010, ITEM_SORT_SXZB, 12, 1, 4, 0, true},
                  Case{8184001, ITEM_SORT_SHENWEN, 18, 0, 0, 0, false}, Case{3195002, ITEM_SORT_MWZB, 19, 0, 0, 0, false},
                  Case{50010600, ITEM_SORT_GEM, 1, 6, 0, 0, false}, Case{60020001, NEW_ITEM_TYPE_ITEM, 2, 0, 0, 0, false},
                  Case{1, NEW_ITEM_TYPE_ITEM, 0, 0, 0, 0, false}}) {
    SCOPED_TRACE(c.type);
    EXPECT_EQ(getNewItemType(c.type), c.sort);
    EXPECT_EQ(getEquipPosByItemType(c.type), c.position);
    EXPECT_EQ(getEquipLevelByItemType(c.type), c.level);
    EXPECT_EQ(getJobByItemType(c.type), c.job);
    EXPECT_EQ(getSexByItemType(c.type), c.sex);
    EXPECT_EQ(judge_is_equip(c.type), c.equip);
  }
}

// For all equipment in the tables, each job and sex finds its own form there, and getTheLegendEquipIdByRules() leads to it from sort,
// position and level.
TEST_F(ItemRules, everyPieceExistsForEveryCharacter) {
  int checked = 0;
  for (auto& row : table<ItemTypeData>().all()) {
    if (!judge_is_equip(row.id) || !getJobByItemType(row.id) || !getEquipLevelByItemType(row.id) || row.attribute_id.empty())
      continue;  // nobody can get the few pieces without attributes
    for (i64 job : {Warrior, Mage, Taoist})
      for (i64 sex : {Male, Female}) {
        const i64 own = getMainPlayerEquip(row.id, {job, sex});
        ASSERT_TRUE(getItemData(own)) << row.id << " as " << own;
        EXPECT_EQ(getTheLegendEquipIdByRules(getNewItemType(own), getEquipPosByItemType(own), getEquipLevelByItemType(own), {job, sex}),
                  own);
        ++checked;
      }
  }
  // Guards against a table or filter that leaves nothing to check. A piece adds six, for three
  // jobs and two sexes, so at least 167 pieces must pass.
  EXPECT_GT(checked, 1000);
}
