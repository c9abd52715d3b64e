/*
 * Fills an item cell through addGloabItemToNode() and reads back its texts, stars and background
 * by the names of its child widgets; the last test does the same with the list of star attributes.
 * A test fills the same cell repeatedly, so what one item has shown must be gone when the next is
 * drawn. Pictures count as missing until bring() writes a file for them, which is why the tests
 * check the substitute first and the picture afterwards.
 */
#include <gtest/gtest.h>
#include "core/data/gamedata.h"
#include "localserver/testclient.h"
#include "platform/draw/pictures.h"
#include "platform/os/files.h"
#include "platform/widget/screen.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/StarAttributes.h"

namespace {
struct ItemCells : testing::Test, TestClient {
  Widget& holder = the<Screen>().getRoot().add(std::make_unique<Widget>());
  std::string shown(std::string_view part) { return plainText(*holder.child(part).text); }
  // An empty file is enough, since the tests ask only which picture is chosen. The pictures are
  // forgotten after the write, so that an earlier failure to find the file doesn't stand.
  static void bring(const std::string& picture) {  // as the owner would
    Files::write(the<Files>().getWritablePath() / "package" / picture, "");
    the<Pictures>().forget();
  }
};
}  // namespace

TEST_F(ItemCells, showWhatAnItemIs) {
  holder.setSize(80, 80);
  struct Case {
    Item item;
    CellOptions options;
    std::string_view part;
    std::string text;
  };
  // Read once for both expiry cases: cut to whole seconds it is a moment already reached, while 60
  // seconds more leaves the item valid during the test.
  const double now = the<GameData>().getCurServerTime();
  const Case cases[] = {
      {{.item_type = 1011030, .item_num = 1}, {}, "count", ""},
      {{.item_type = 60035001, .item_num = 123456}, {}, "count", "12万"},
      {{.item_type = 60035001}, {.showName = true}, "name", "境界丹"},
      {{.item_type = 60035001}, {}, "name", ""},
      {{.item_type = 1011030}, {}, "icontag", ::text("%s阶", getEquipLevelByItemType(1011030))},
      {{.item_type = 1011030}, {.hideLv = true}, "icontag", ""},
      {{.item_type = 1011030, .exdata = {{ITEM_FIELD_DATA_EXPIRE_TIME, i64(now)}}}, {}, "topLabel", "已过期"},
      {{.item_type = 1011030, .exdata = {{ITEM_FIELD_DATA_EXPIRE_TIME, i64(now) + 60}}}, {}, "topLabel", "限时"},
      {{}, {}, "count", ""},
  };
  // The order matters: a case that expects an empty text can follow one that filled the same part,
  // as with "name", and then shows that the old text is cleared.
  for (auto& c : cases) {
    addGloabItemToNode({&holder}, c.item, c.options);
    EXPECT_EQ(shown(c.part), c.text) << c.item.item_type << " " << c.part;
  }
  EXPECT_EQ(holder.children.size(), 1u);  // one cell, filled again and again
}
/// Letters show the stars until the owner brings their picture.
TEST_F(ItemCells, haveAsManyStarsAsTheItem) {
  const std::string_view letter = "★";
  for (const bool hasPicture : {false, true}) {
    if (hasPicture) bring("common_xingxing_small_1.png");
    // The numbers fall, so the reused cell must get rid of surplus stars. Star widgets may stay as
    // hidden children, hence only visible ones are counted.
    for (const i64 stars : {7, 3, 0}) {
      addGloabItemToNode({&holder}, {.item_type = 1011030, .exdata = {{ITEM_FIELD_DATA_GOD_STAR_LEVEL, stars}}});
      // The letter takes three bytes in UTF-8, so seven stars are 21 bytes, and 21 / 3 = 7.
      const i64 letters = i64(shown("starWords").size() / letter.size());
      const i64 pictures = std::ranges::count_if(holder.child("star").children, [](auto& star) { return *star->visible; });
      EXPECT_EQ(letters, hasPicture ? 0 : stars);
      EXPECT_EQ(pictures, hasPicture ? stars : 0);
    }
  }
}

TEST_F(ItemCells, haveTheBackgroundThatTheirPageNames) {
  const auto background = [this](const Item& item, const CellOptions& options) {
    addGloabItemToNode({&holder}, item, options);
    return std::string(*holder.child("item_bg2").picture);
  };
  const Item pill{.item_type = 60035001}, none;
  const std::string usual = "common_item_high_bg_1.png", named = "common_item_bg_1.png";
  // While both files are missing, the drawn frame says how good the item is, and empty places are drawn as such.
  for (const std::string& wanted : {named, std::string()}) {
    EXPECT_EQ(background(pill, {.bgPath = wanted}), usual);
    EXPECT_EQ(background(none, {.bgPath = wanted}), "item_slot.png");
  }
  bring(usual);
  for (const Item& item : {pill, none}) {
    EXPECT_EQ(background(item, {}), usual);
    // An empty path asks for no background at all, unlike a missing option, which gives the usual
    // one. This holds only once the usual file exists; before that, the loop above expects the
    // substitutes.
    EXPECT_EQ(background(item, {.bgPath = ""}), "");
    EXPECT_EQ(background(item, {.bgPath = named}), usual);
  }
  bring(named);
  for (const Item& item : {pill, none}) EXPECT_EQ(background(item, {.bgPath = named}), named);
}

TEST_F(ItemCells, betterStarsHaveWarmerColours) {
  constexpr i64 blade = 1011030;  // its stars add at most 5, 10, 15, 20 and 30 percent
  auto& stars = holder.own<widgeUpstar>();
  // Values are tenths of a percent: 65 is shown as 6.5%. The colour follows the share of the
  // limit, not the value: 30 of 50 is 60% and blue, 127 of 150 is about 85% and orange, 300 of 300
  // is red, and 0 is grey.
  stars.show({.item_type = blade, .stars = {30, 65, 127, 0, 300}, .showPreTxt = true});
  EXPECT_EQ(*holder.child("baseAttr").text,
            "<font color=#0070c0>1星：基础属性+3%（上限5%）</font><br/>"
            "<font color=#7030a0>2星：基础属性+6.5%（上限10%）</font><br/>"
            "<font color=#e26b0a>3星：基础属性+12.7%（上限15%）</font><br/>"
            "<font color=#969696>4星：基础属性+0%（上限20%）</font><br/>"
            "<font color=#ff0000>5星：基础属性+30%（上限30%）</font><br/>");
  // An item without star attributes must also clear the lines left by the blade.
  stars.show({.item_type = 60020001});
  EXPECT_EQ(shown("baseAttr"), "");
}
