#include "core/data/time.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// Each stage lasts a few days and has one prize, for players who have reached all its goals. The page is closed between two stages. If it
/// is opened by its name then, it shows the first stage.
struct StageOffer {
  struct Target {
    i64 req_type, req_value, req_value1, jump_id;
    std::string str;
  };
  struct Prize {
    i64 item_type, item_num;
  };
  struct Stage {
    List open_day;  // the first and the last day
    i64 effectId;
    Prize bigAward;
    std::vector<Target> target;
  };
  enum Places { Claims };  // bit n of the number at keys[Claims] says whether the prize of stage n was taken
  const Stage* stage = nullptr;
  bool runs = false;  // whether today belongs to a stage
  i64 stageNumber = 0;
  double end = 0;
  List have;  // the player's progress towards each goal
  std::vector<Deal> prize;

  explicit StageOffer(const Act& act) {
    const auto& stages = literal<std::vector<Stage>>(*act.conf);
    const auto isToday = [day = act.day()](const Stage& s) { return nth(s.open_day, 1) <= day && day <= nth(s.open_day, 2); };
    const auto current = std::ranges::find_if(stages, isToday);
    runs = current != stages.end();
    stageNumber = runs ? current - stages.begin() + 1 : 1;
    stage = &nth(stages, stageNumber);
    end = act.begin + Time::day * double(nth(stage->open_day, 2));
    bool areAllReached = true;
    for (auto& target : stage->target) {
      have.push_back(getTargetTaskPro(*act.player, target.req_type, {target.req_value1}));
      if (have.back() < target.req_value) areAllReached = false;
    }
    const i64 operation = stageNumber;
    const i64 claimsKey = act.keys[Claims];
    const i64 bit = stageNumber;
    prize = {act.prize(operation, runs && areAllReached, {{stage->bigAward.item_type, stage->bigAward.item_num}}, claimsKey, bit)};
  }
  const auto& deals() const { return prize; }
  bool isOpen(const Act&) const { return runs; }
  bool operator==(const StageOffer&) const = default;
};

/// The page 天降豪礼.
class openActTJHL : public ActPage<StageOffer> {
  struct Line {
    W title, desc, btn_go;
  };
  struct {
    W itemBase, effectNode, img_xcfont, btn_charge;
    RowList<Line, size_t> req_list;
  } ui = bound();

 public:
  openActTJHL() {
    ui.req_list.onDraw([this](Line& line, size_t i) {
      constexpr const char* titles[] = {"目标一", "目标二", "目标三", "目标四"};
      const auto& target = nth(shown().stage->target, i64(i) + 1);
      line.title->setText(titles[std::min(i, std::size(titles) - 1)]);
      line.desc->setText(text("%s %s", target.str,
                              setTextColorExp(text("(%s/%s)", shown().have[i], target.req_value), shown().have[i] >= target.req_value)));
      showWay(line.btn_go, target.jump_id);
      line.btn_go->clicked = [link = target.jump_id] { TransportUtil::jump(link); };
    });
  }

 private:
  std::string getTimeText() const override {
    return shown().runs ? Color::getGreenTxt(Time::getRemainTime3(shown().end)) : Color::getRedTxt("已结束");
  }
  void show(const StageOffer& now) override {
    for (auto& other : literal<std::vector<StageOffer::Stage>>(*getAct().conf)) removeEffect(ui.effectNode, other.effectId);
    addGloabItemToNode(ui.itemBase, nth(itemsOf(now.prize.front().goods), 1), {.bgPath = "common_item_high_bg_3.png"});
    constexpr i64 wings = 100030058;
    addEffect(ui.effectNode, now.stage->effectId, {.scale = now.stage->effectId == wings ? 1.2f : 1.f});
    ui.img_xcfont->setPictureName(text("tjhl_titleb%s.png", now.stageNumber));
    std::vector<size_t> places(now.stage->target.size());
    for (size_t i = 0; i < places.size(); ++i) places[i] = i;
    ui.req_list.show(std::move(places));
    showDeal(ui.btn_charge, now.prize.front(), {.ready = "领取大奖", .locked = "领取大奖", .taken = "已领取"}, "还有条件未达成，无法领取");
    const bool isTaken = now.prize.front().claim == Claim::Taken;
    ui.btn_charge->lettering = isTaken ? "tjhl_btnName2.png" : "tjhl_btnName1.png";
  }
};
const ActView<openActTJHL> page;
}  // namespace
