#include "localserver/growth.h"
#include "platform/widget/brush.h"
#include "qngame/events/ActManager/testHall.h"

/// In place of those that the table has.
struct PacksOf : ActSource {
  explicit PacksOf(const Value& packs)
      : ActSource(99, [](const PlayerFacts&, std::vector<Act>& acts) {
          for (auto& act : acts)
            if (act.view == "ActTypeKFLB") act.conf = conf;
        }) {
    conf = &packs;
  }
  static inline const Value* conf = nullptr;
};
/// Whoever adds one to the table may have no pictures for it: players could scroll neither to that one nor beyond.
TEST_F(Hall, aPackIsSoldAlsoWithoutPicturesOfItsOwn) {
  static const Value conf = readLiteral(R"({imgName = {"a.png"}, topIconPath = {"b.png"}, awardConf = {
      {index = 1, title = "精进礼包", req_diamond = 10, award = {{itemtype = 60035001, num = 1}}},
      {index = 2, title = "帝王礼包", req_diamond = 20, award = {{itemtype = 60035001, num = 2}}}}})",
                                        "packs");
  const PacksOf packs(conf);
  beDay(3);
  go(1);
  EXPECT_EQ(text("ActTypeKFLB", "partList.1.img_name"), "帝王礼包");
  EXPECT_FALSE(the<Emblems>().find(widget("ActTypeKFLB", "partList.1.img_name").picture)) << "a painted thing would cover its name";
  EXPECT_EQ(text("ActTypeKFLB", "partList.1.kfth_lq"), "立即购买");
}
TEST_F(Hall, aPackForMembersIsSoldToThemAlone) {
  static const Value conf = readLiteral(R"({new_index = 1, imgName = {"a.png"}, topIconPath = {"b.png"}, awardConf = {
      {index = 1, req_diamond = 10, req_count = 1, req_vip = 99, award = {{itemtype = 60035001, num = 1}}}}})",
                                        "packs");
  const PacksOf packs(conf);
  beDay(3);
  go(1);
  Belongings(session()).give(Diamond, 10);
  const i64 before = owned({60035001, 1});
  const auto buy = [this] {
    click("ActTypeKFLB", "partList.0.kfth_lq");
    step(2);
    return owned({60035001, 1});
  };
  EXPECT_EQ(buy(), before);
  setAttributes(session(), OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {99});
  EXPECT_EQ(buy(), before + 1);
}
