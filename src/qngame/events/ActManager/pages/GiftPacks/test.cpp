#include "localserver/growth.h"
#include "platform/widget/brush.h"
#include "qngame/events/ActManager/testHall.h"

constexpr int afterOtherSources = 99;  // a source with this order can change the pages of all others

/// While this object exists, the page sells these packs instead of those in its table.
struct PacksOf : ActSource {
  explicit PacksOf(const Value& packs, std::string_view page = "ActTypeKFLB") : ActSource(afterOtherSources, replacePacks) {
    conf = &packs;
    view = page;
  }

 private:
  static void replacePacks(const PlayerFacts&, std::vector<Act>& acts) {
    for (auto& act : acts)
      if (act.view == view) act.conf = conf;
  }
  // static like replacePacks(), since an ActSource takes a plain function
  static inline const Value* conf = nullptr;
  static inline std::string_view view;
};
static Act findOpenPage(const std::vector<Act>& acts, std::string_view view) {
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
  const auto expectSoldOnlyToMembers = [&](const char* page, const Value& conf) {
    const PacksOf packs(conf, page);
    const auto buyWithVip = [&](i64 vip) {
      setAttributes(session(), OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {vip});
      sendOperation(findOpenPage(hall.getActs(), page), 1);
    };
    const auto prizes = [&] { return owned(60035001); };
    const i64 before = prizes();
    buyWithVip(5);
    EXPECT_EQ(prizes(), before) << page;
    buyWithVip(99);
    EXPECT_EQ(prizes(), before + 1) << page;
  };
  beDay(3);  // both pages are open
  expectSoldOnlyToMembers("ActTypeKFLB", ofHall);
  expectSoldOnlyToMembers("FestivalType09", ofFestival);
}
/// While this object exists, a second page is open beside the usual one, and sells these packs. It is the last page of the hall.
struct SecondPage : ActSource {
  static inline const Value* conf = nullptr;  // the packs; static, since the function that adds the page can't capture them
  explicit SecondPage(const Value& packs)
      : ActSource(afterOtherSources, [](const PlayerFacts&, std::vector<Act>& acts) {
          static constexpr i64 ownKeys[] = {200};  // it counts its purchases apart from the usual page
          auto page = findOpenPage(acts, "ActTypeKFLB");
          page.conf = conf;
          page.index = 77;
          page.keys = ownKeys;
          acts.push_back(page);
        }) {
    conf = &packs;
  }
};
/// While two pages with packs are open, each must sell its own packs at its own prices.
TEST_F(Hall, twoOpenPagesSellTheirOwnPacks) {
  static const Value conf = readLiteral(R"({new_index = 77, imgName = {"a.png"}, topIconPath = {"b.png"}, awardConf = {
      {index = 1, req_diamond = 10, req_count = 1, award = {{itemtype = 60035001, num = 1}}}}})",
                                        "packs");
  const SecondPage second(conf);
  beDay(3);
  Belongings(session()).give(Diamond, 4000);
  const i64 before = owned(Diamond);
  sendOperation(hall.getActs().back(), 1);
  EXPECT_EQ(owned(Diamond), before - 10);
}
