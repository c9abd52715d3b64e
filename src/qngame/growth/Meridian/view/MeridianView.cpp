#include "core/data/levels.h"
#include "core/ui/decor.h"
#include "platform/draw/pictures.h"
#include "qngame/growth/Meridian/Meridian.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"

namespace {
constexpr std::string_view channelNames[] = {"任脉", "督脉", "冲脉", "带脉", "阴维脉", "阳维脉", "阴跷脉", "阳跷脉", "心经", "肾经"};
struct Tier {
  std::string_view name, colour;
  std::string_view line;  // the owner's picture for the lines between its points
};
constexpr Tier tierLooks[] = {{"凡境", "#f0cf7e", "jingmai_line_4.png"},
                              {"灵境", "#4fd08a", "jingmai_line_3.png"},
                              {"玄境", "#58a8f0", "jingmai_line_5.png"},
                              {"地境", "#c878f0", "jingmai_line_2.png"},
                              {"天境", "#f08050", "jingmai_line_1.png"}};
/// The effects of a tier: on each reached point, on all points of a full channel, and once on a point that was just reached.
enum class Light { Reached = 1, Full, Flash };
constexpr int effectOf(i64 tier, Light light) { return int(184000 + tier * 10) + int(light); }

/// The points of each channel, as shares of the picture's width and height.
constexpr MapPoints::Place ways[][4] = {
    {{0.5f, 0.94f}, {0.5f, 0.7f}, {0.5f, 0.5f}, {0.53f, 0.26f}},       // up the front
    {{0.54f, 0.96f}, {0.57f, 0.66f}, {0.57f, 0.36f}, {0.52f, 0.06f}},  // up the back and over the head
    {{0.46f, 0.96f}, {0.45f, 0.78f}, {0.47f, 0.6f}, {0.5f, 0.44f}},    // to the breast
    {{0.38f, 0.8f}, {0.46f, 0.86f}, {0.54f, 0.86f}, {0.62f, 0.8f}},    // around the waist
    {{0.4f, 0.94f}, {0.4f, 0.72f}, {0.43f, 0.52f}, {0.5f, 0.32f}},     // inside the left arm
    {{0.33f, 0.86f}, {0.36f, 0.62f}, {0.42f, 0.42f}, {0.49f, 0.12f}},  // outside the left arm
    {{0.6f, 0.94f}, {0.6f, 0.72f}, {0.57f, 0.52f}, {0.54f, 0.32f}},    // the same two for the right arm
    {{0.67f, 0.86f}, {0.64f, 0.62f}, {0.59f, 0.42f}, {0.55f, 0.12f}},
    {{0.43f, 0.94f}, {0.44f, 0.78f}, {0.48f, 0.62f}, {0.55f, 0.48f}},  // from the left side to the heart
    {{0.58f, 0.94f}, {0.57f, 0.78f}, {0.53f, 0.62f}, {0.46f, 0.48f}},  // from the right side to the left shoulder
};
/// Where the channel's point for level n + 1 lies on the picture.
MapPoints::Place pointOf(i64 type, i64 n, const Widget& body) {
  const auto& way = ways[type - 1];
  const float along = float(n) / float(Meridian::maxLevel - 1) * float(std::size(way) - 1);  // 1.5: in the middle of the second leg
  const size_t leg = std::min(size_t(along), std::size(way) - 2);
  const auto between = [part = along - float(leg)](float from, float to) { return from + (to - from) * part; };
  return {between(way[leg].x, way[leg + 1].x) * body.width, between(way[leg].y, way[leg + 1].y) * body.height};
}

/// The page of one tier: its channels at the left, the next step of the chosen one in the middle, and what they all give at the right.
class MeridianView : public GrowthPage<Meridian> {
  struct ChannelRow {
    W self, name, level, select;
  };
  struct {
    W btnLeft, btnRight, btnUp, btnSuit, btnGetYq, title, bodyPic, body, ballEffct, channel, next, attrStr, rate, condition1, condition2,
        condition3, maxLab, fightPower;
    std::array<W, Meridian::maxLevel> point_;
    struct {
      W self, attrInfo;
    } meridianInfo;
    RowList<ChannelRow, Meridian::Channel> meridianList;
    AttributeRows attrList;
  } ui = bound();

 public:
  MeridianView() {
    constexpr float faint = 0.4f;  // the picture of the body is pale, so that the channels stand out
    ui.body->opacity = faint;
    constexpr int air = 79472;
    ui.ballEffct->loop(ifPictured(air));
    raisesBy(ui.btnUp);
    onClick<&MeridianView::showTierBeside>(ui.btnLeft, -1);
    onClick<&MeridianView::showTierBeside>(ui.btnRight, 1);
    ui.btnSuit->clicked = [] { the<ViewManager>().open("MeridianSuitView"); };
    constexpr i64 noUsualWays = 0;  // true qi has ways of its own
    ui.btnGetYq->clicked = [this] { showSourcesOf(ui.btnGetYq, Meridian::trueQi, noUsualWays); };
    ui.meridianList.onClick([this](const Meridian::Channel& channel) { choose(channel.place); });
    ui.meridianList.onDraw([this](ChannelRow& row, const Meridian::Channel& channel) {
      row.name->setText(text("%s·%s", nth(channelNames, channel.type), attributeNameOf(channel)));
      row.level->setText(text("%s级", channel.level));
      row.select->setVisible(channel.place == getStep().place);
      row.level->redDot = channel.isReady();
      row.self->grey = !channel.level && !channel.levelAsked().met();  // the channel isn't open yet
    });
  }

 private:
  void show(const Meridian& now, const Meridian::Channel& channel) override {
    const bool isSame = std::exchange(lastShown, channel.place) == channel.place;
    const i64 levelBefore = std::exchange(lastLevel, channel.level);
    const bool hasRisen = isSame && channel.level > levelBefore;
    if (hasRisen && channel.top) return choose(firstReady(channel.tier));  // just filled: the page goes on to another
    showTier(now, channel);
    showPoints(channel);
    if (hasRisen) nth(ui.point_, channel.level)->effect(effectOf(channel.tier, Light::Flash));
    if (!isSame && channel.top)
      for (W point : ui.point_) point->effect(effectOf(channel.tier, Light::Flash));
    showStep(channel);
    ui.btnSuit->grey = now.suitLevel <= 0;
    showTotals(now);
  }
  void showTier(const Meridian& now, const Meridian::Channel& channel) {
    const auto invites = [&](i64 tier) {
      return std::ranges::any_of(now.steps, [tier](auto& c) { return c.tier == tier && c.invites(); });
    };
    auto shown = now.steps;
    std::erase_if(shown, [&](auto& c) { return c.tier != channel.tier; });
    ui.meridianList.show(std::move(shown));
    bringIntoSight(ui.meridianList);
    ui.title->setText(std::string(nth(tierLooks, channel.tier).name));
    ui.title->lettering = text("jingmai_name_%s.png", channel.tier);
    ui.btnLeft->setVisible(channel.tier > 1);
    ui.btnRight->setVisible(channel.tier < Meridian::tiers);
    ui.btnLeft->redDot = invites(channel.tier - 1);
    ui.btnRight->redDot = invites(channel.tier + 1);
    const auto& hero = the<MainHeroData>();
    addRoleShowOnView(ui.body, {.bodyId = plainBody(hero.look), .sex = hero.sex});
    const auto painting = text("ui/jpg/jingmai/jingmai_img%s.jpg", channel.type);
    ui.bodyPic->setPictureName(painting);
    ui.body->setVisible(!the<Pictures>().has(painting));
  }
  /// Shows what the channel gives now, and what its next level gives and takes.
  void showStep(const Meridian::Channel& channel) {
    const AttrShow look{.job = int(characterOf(OfHero).job)};
    AttrShow lookNow = look;
    const DemandLook ofLevel{.enough = "#3ce50e", .own = true};
    const DemandLook ofPrice{.enough = ofLevel.enough, .number = getFormatNum};
    if (!channel.level) lookNow.noValue = "0";
    ui.attrStr->setText(getTheAttrFormatStr(channel.level ? channel.attrId : channel.nextAttrId, lookNow));
    const Tier& tier = nth(tierLooks, channel.tier);
    ui.meridianInfo.self->setVisible(!channel.top);
    ui.meridianInfo.attrInfo->setText(text("<font color=%s>%s级[%s·%s]</font><br/>%s", tier.colour, channel.level + 1, tier.name,
                                           nth(channelNames, channel.type), getTheAttrFormatStr(channel.nextAttrId, look).text));
    ui.rate->setText(channel.top ? "" : text("成功率：%s%%", channel.rate / 100.0));
    ui.condition1->setText(channel.top ? "" : text("需求等级：%s", channel.levelAsked().text(ofLevel)));
    ui.condition2->setText(channel.top ? "" : text("消耗金币：%s", demandOf(channel, GoldCoin).text(ofPrice)));
    ui.condition3->setText(channel.top ? "" : text("消耗真气：%s", demandOf(channel, Meridian::trueQi).text(ofPrice)));
    ui.maxLab->setVisible(channel.top);
    ui.btnUp->setVisible(!channel.top);
    ui.btnGetYq->setVisible(!channel.top);
  }
  /// Draws the channel's points on the body, with a line through those already reached and a light on the next one.
  void showPoints(const Meridian::Channel& channel) {
    const Tier& tier = nth(tierLooks, channel.tier);
    const int effect = effectOf(channel.tier, channel.top ? Light::Full : Light::Reached);
    const bool hasEffect = hasPictures(effect);  // otherwise connectLine() draws the light
    const float drawnLight = channel.top ? 46 : 34;
    MapPoints points{.reached = size_t(channel.level),
                     .side = 22,
                     .colour = *findColour(tier.colour),
                     .light = hasEffect ? 0 : drawnLight,
                     .line = std::string(tier.line)};
    if (hasEffect) points.lit = "";
    if (const std::string own = "jingmai_point_n.png"; the<Pictures>().has(own)) points.unlit = own;
    for (i64 n = 0; n < Meridian::maxLevel; ++n) {
      const auto& place = points.places.emplace_back(pointOf(channel.type, n, *ui.channel));
      const W point = ui.point_[size_t(n)];
      centre(point, place);
      point->loop(hasEffect && n < channel.level ? effect : 0);
    }
    connectLine(ui.channel, points);
    ui.next->setVisible(!channel.top);
    if (channel.top) return;
    const auto& next = points.places[size_t(channel.level)];
    centre(ui.next, next);
    ui.next->loop(79471);
    showInfoBeside(next);
  }
  void centre(W node, const MapPoints::Place& at) const {
    node->setPosition(ui.channel->x + at.x - node->width / 2, ui.channel->y + at.y - node->height / 2);
  }
  /// Puts the panel about the next level at the right of its point or, if there is no room, at the left.
  void showInfoBeside(const MapPoints::Place& point) const {
    constexpr float gap = 28, besideBody = 18;  // besideBody: the free space at the right of the picture
    Widget& info = *ui.meridianInfo.self;
    const bool fitsAtTheRight = point.x + gap + info.width <= ui.channel->width + besideBody;
    const float x = fitsAtTheRight ? point.x + gap : point.x - gap - info.width;
    const float y = within(point.y - info.height / 2, 0.f, ui.channel->height - info.height);
    info.setPosition(ui.channel->x + x, ui.channel->y + y);
  }
  /// The name of the attribute that a channel raises, without the colon that attribute lists add.
  static std::string attributeNameOf(const Meridian::Channel& channel) {
    const auto gains = getTheAttrFormatTable(channel.top ? channel.attrId : channel.nextAttrId, {.job = int(characterOf(OfHero).job)});
    return gains.empty() ? "" : std::string(gains.front().name.substr(0, gains.front().name.find("：")));
  }
  static Demand demandOf(const Step& step, i64 itemtype) {
    const auto found = std::ranges::find(step.demands, itemtype, &Demand::itemtype);
    return found == step.demands.end() ? Demand() : *found;
  }
  /// Shows what all channels together give.
  void showTotals(const Meridian& now) {
    const AttrShow look{.job = int(characterOf(OfHero).job)};
    Attributes sum;
    const auto add = [&](i64 id) {
      if (const auto given = getAttributeData(id, look.job)) sum = sum + *given;
    };
    for (auto& channel : now.steps) add(channel.attrId);
    if (const auto suit = rowOfLevel(table<MeridiansSuitData>(), now.suitLevel)) add(suit->attr_id);
    ui.attrList.show(getTheAttrFormatTable(sum, look), look);
    ui.fightPower->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(sum, look.job)});
  }
  void showTierBeside(int by) {  // by: 1 for the next tier, -1 for the one before
    const i64 tier = getStep().tier + by;
    const auto check = check_level(Meridian::opensAt(tier), characterOf(OfHero));
    if (by > 0 && !check) return the<TipController>().showTip(check.opensAt());
    choose(firstReady(tier));
  }
  i64 firstReady(i64 tier) const {  // the tier's first channel that can be raised, otherwise its first channel
    const auto& all = shown().steps;
    const auto ready = std::ranges::find_if(all, [tier](auto& channel) { return channel.tier == tier && channel.isReady(); });
    return ready == all.end() ? Meridian::orderOf(tier, 1) : ready->place;
  }
  void raise(const Meridian::Channel& channel) override { send<c2s::up_meridians_level>(channel.tier, channel.type); }
  i64 lastShown = 0, lastLevel = 0;  // the channel that the page has shown last, and its level then
};
const GrowthPages<MeridianView> pages;

/// What the levels of all channels together give, at this level and the next.
class MeridianSuitView : public BaseView {
  struct {
    W title, attr1, bg2, title2, attr2, top;
  } ui = bound();

 public:
  void updateView() {
    const Meridian meridian({myself(), OfHero});
    showLevel(meridian.suitLevel);
    showNextLevel(meridian);
  }

 private:
  static int heroJob() { return int(characterOf(OfHero).job); }
  void showLevel(i64 level) {
    AttrShow look{.job = heroJob(), .colorName = "#2ea521", .colorValue = "#2ea521"};
    if (!level) look.noValue = "0";  // lists the attributes of level 1, each with the value 0
    const auto row = rowOfLevel(table<MeridiansSuitData>(), std::max<i64>(level, 1));
    ui.title->setText(text("%s阶经脉连锁", level));
    ui.attr1->setText(row ? getTheAttrFormatStr(row->attr_id, look).text : "");
  }
  void showNextLevel(const Meridian& meridian) {
    const auto next = table<MeridiansSuitData>().find(meridian.suitLevel + 1);
    ui.bg2->setVisible(bool(next));
    ui.top->setVisible(!next);
    if (!next) return;
    const std::string total = Color::getNeedTxt(meridian.total >= next->req_value, std::to_string(meridian.total));
    ui.title2->setText(text("下阶效果：全身经脉总等级达到(%s/%s)", total, next->req_value));
    ui.attr2->setText(getTheAttrFormatStr(next->attr_id, {.job = heroJob(), .colorValue = "#a78f6b"}));
  }
};
const View<MeridianSuitView> suit{{.style = Style::Prop}};
}  // namespace
