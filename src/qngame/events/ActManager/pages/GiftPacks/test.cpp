#include "platform/widget/brush.h"
#include "qngame/events/ActManager/testHall.h"

/// Whoever adds one to the table may have no pictures for it: players could scroll neither to that one nor beyond.
TEST_F(Hall, aPackIsSoldAlsoWithoutPicturesOfItsOwn) {
  static const Value conf = readLiteral(R"({imgName = {"a.png"}, topIconPath = {"b.png"}, awardConf = {
      {index = 1, title = "精进礼包", req_diamond = 10, award = {{itemtype = 60035001, num = 1}}},
      {index = 2, title = "帝王礼包", req_diamond = 20, award = {{itemtype = 60035001, num = 2}}}}})",
                                        "packs");
  const ActSource more{99, [](const PlayerFacts&, std::vector<Act>& acts) {
                         for (auto& act : acts)
                           if (act.view == "ActTypeKFLB") act.conf = &conf;
                       }};
  beDay(3);
  go(1);
  EXPECT_EQ(text("ActTypeKFLB", "partList.1.img_name"), "帝王礼包");
  EXPECT_FALSE(the<Emblems>().find(widget("ActTypeKFLB", "partList.1.img_name").picture)) << "a painted thing would cover its name";
  EXPECT_EQ(text("ActTypeKFLB", "partList.1.kfth_lq"), "立即购买");
}
