#include "localserver/growth.h"
#include "platform/widget/brush.h"
#include "qngame/events/ActManager/testHall.h"

constexpr int afterOtherSources = 99;  // a source with this order can change the pages of all others

/// While this object exists, the page sells these packs instead of those in its table.
struct PacksOf : ActSource {
  explicit PacksOf(const Value& packs, std::string_view page = "ActTypeKFLB")
      : ActSource(afterOtherSources, [](const PlayerFacts&, std::vector<Act>& acts) {
          for (auto& act : acts)
            if (act.view == view) act.conf = conf;
        }) {
    conf = &packs;
    view = page;
  }
  static inline const Value* conf = nullptr;
  static inline std::string_view view;
};
static Act openPage(const std::vector<Act>& acts, std::string_view view) {
  const auto page = std::ranges::find_if(acts, [&](auto& act) { return act.open && act.view == view; });
  return page == acts.end() ? throw Error(::text("no %s today", view)) : *page;
}
/// Somebody may add a pack to the table before there are pictures for it. Players must still be able to scroll to that pack and beyond.
TEST_F(Hall, packWithoutPicturesIsSold) {
  static const Value conf = readLiteral(R"({imgName = {"a.png"}, topIconPath = {"b.png"}, awardConf = {
      {index = 1, title = "精进礼包", req_diamond = 10, award = {{itemtype = 60035001, num = 1}}},
      {index = 2, title = "帝王礼包", req_diamond = 20, award = {{itemtype = 60035001, num = 2}}}}})",
                                        "packs");
  const PacksOf packs(conf);
  beDay(3);
  go(1);
  EXPECT_EQ(text("ActTypeKFLB", "partList.1.img_name"), "帝王礼包");
  EXPECT_FALSE(the<Emblems>().find(widget("ActTypeKFLB", "partList.1.img_name").picture)) << "a picture would cover the pack's name";
  EXPECT_EQ(text("ActTypeKFLB", "partList.1.kfth_lq"), "立即购买");
}
TEST_F(Hall, packForMembersIsSoldOnlyToThem) {
  static const Value ofHall = readLiteral(R"({new_index = 1, awardConf = {
      {index = 1, req_diamond = 10, req_vip = 99, award = {{itemtype = 60035001, num = 1}}}}})",
                                          "packs");
  static const Value ofFestival = readLiteral(R"({type = 9, awardConf = {{
      {index = 1, req_diamond = 10, req_vip = 99, award = {{itemtype = 60035001, num = 1}}}}}})",
                                              "packs");
  beDay(3);
  for (auto [view, conf] : {std::pair("ActTypeKFLB", &ofHall), {"FestivalType09", &ofFestival}}) {
    const PacksOf packs(*conf, view);
    setAttributes(session(), OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {5});
    const i64 before = owned({60035001, 1});
    const auto buy = [&] {
      sendOperation(openPage(hall.getActs(), view), 1);
      return owned({60035001, 1});
    };
    EXPECT_EQ(buy(), before) << view;
    setAttributes(session(), OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {99});
    EXPECT_EQ(buy(), before + 1) << view;
  }
}
/// While two pages with packs are open, each must sell its own packs at its own prices.
TEST_F(Hall, twoOpenPagesSellTheirOwnPacks) {
  static const Value conf = readLiteral(R"({new_index = 77, imgName = {"a.png"}, topIconPath = {"b.png"}, awardConf = {
      {index = 1, req_diamond = 10, req_count = 1, award = {{itemtype = 60035001, num = 1}}}}})",
                                        "packs");
  const ActSource second{afterOtherSources, [](const PlayerFacts&, std::vector<Act>& acts) {
                           auto act = openPage(acts, "ActTypeKFLB");
                           static constexpr i64 beside[] = {200};
                           act.conf = &conf;
                           act.index = 77;
                           act.keys = beside;
                           acts.push_back(act);
                         }};
  beDay(3);
  Belongings(session()).give(Diamond, 4000);
  const i64 before = owned({Diamond, 1});
  sendOperation(hall.getActs().back(), 1);
  EXPECT_EQ(owned({Diamond, 1}), before - 10);
}
