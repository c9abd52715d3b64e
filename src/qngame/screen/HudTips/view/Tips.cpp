#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/screen/HudTips/HudTipsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
constexpr ViewRow passing{.order = UI_ORDER_MAIN + 1, .style = Style::None, .allwayAlive = true, .isSilent = silent};
constexpr ViewRow beside{.order = UI_ORDER_MAIN + 1, .style = Style::None, .comes = Comes::Beside, .allwayAlive = true, .isSilent = silent};
constexpr double timeToFade = 1;

/// Up to five attributes that have risen, one in each line. The next gain replaces them.
class HudAttrChangeTips : public BaseView {
  struct Line {
    W addValue;
  };
  struct {
    W ground;
    RowList<Line, std::string> lines;
  } ui = bound();
  std::vector<std::string> gains;  // all lines; they appear one after the other
  Timer end, nextLine;

 public:
  HudAttrChangeTips() {
    ui.lines.onDraw([](Line& line, const std::string& text) { line.addValue->setText(text); });
  }
  void updateView(const Open::HudAttrChangeTips& how) {
    constexpr size_t most = 5;
    constexpr double stays = 10;
    constexpr double untilNextLine = 0.1;
    gains = how.lines;
    gains.resize(std::min(most, gains.size()));
    nextLine = every(untilNextLine, [this] { showFirst(ui.lines.data().size() + 1); });
    showFirst(1);
    constexpr float margins = 8, lineHeight = 19;
    ui.ground->height = margins + lineHeight * float(gains.size());
    root().stopAllActions();
    root().opacity = 1;
    root().runAction(Action::sequence({Action::delay(stays), Action::fadeOut(timeToFade)}));
    end = after(stays + timeToFade, [this] { close(); });
  }

 private:
  void showFirst(size_t count) {
    if (count >= gains.size()) nextLine.stop();
    ui.lines.show({gains.begin(), gains.begin() + i64(std::min(count, gains.size()))});
  }
};
const View<HudAttrChangeTips> attributes{beside};
const Sample sample{Open::HudAttrChangeTips{{"生命上限 +120", "物理攻击 +5"}}};

/// The combat power that the latest changes have brought. Changes that follow each other at once are added up.
class HudFightChangeTips : public BaseView {
  struct {
    W fight_panel, effect_node, fight_value;
  } ui = bound();
  std::optional<i64> powerBefore;  // the combat power before the first change that is being added up
  i64 power = 0;
  Timer next;

 public:
  HudFightChangeTips() { ui.fight_panel->setVisible(false); }
  void updateView(const Open::HudFightChangeTips& how) {
    if (how.power <= how.before) return;
    const bool hasFallenMeanwhile = powerBefore && how.power <= *powerBefore;
    if (!powerBefore || hasFallenMeanwhile) powerBefore = how.before;
    power = how.power;
    root().stopAllActions();
    root().opacity = 1;
    constexpr double untilLastChange = 0.3;
    next = after(untilLastChange, [this] { show(); });
  }

 private:
  void show() {
    constexpr i64 burst = 99892;
    constexpr double stays = 1.4, leaves = 0.3;
    addEffect(ui.effect_node, burst);
    ui.fight_panel->setVisible(true);
    ui.fight_value->setText(text("+%s", power - *powerBefore));
    root().runAction(Action::sequence({Action::delay(stays), Action::fadeOut(leaves)}));
    next = after(stays + leaves, [this] { close(); });
  }
};
const View<HudFightChangeTips> fight{beside};
const Sample sample2{Open::HudFightChangeTips{.power = 13200}};

/// Texts that rise and fade. When a new one comes, the text before it moves to the top and soon disappears.
class HudTextTips : public BaseView {
  struct {
    W textNotice;
  } ui = bound();
  Timer end;

 public:
  HudTextTips() { ui.textNotice->setVisible(false); }
  void updateView(const Open::HudTextTips& how) {
    constexpr double timeToRise = 10;
    if (how.text.empty()) return;
    for (auto& earlier : root().children)
      if (earlier.get() != ui.textNotice.widget) makeRoom(*earlier);
    Widget& place = root().add(std::make_unique<Widget>());
    Widget& notice = place.add(ui.textNotice->clone());
    place.setPosition(notice.x, notice.y);
    place.setSize(notice.width, notice.height);
    notice.setPosition(0, 0);
    notice.setVisible(true);
    notice.child("normalNotice").setText(text("<font align = center>%s</font>", how.text));
    notice.runAction(Action::sequence(
        {Action::moveBy(timeToRise, 0, -notice.height), Action::fadeOut(timeToFade), Action::call([&place] { place.removeSelf(); })}));
    end = after(timeToRise + timeToFade, [this] { close(); });
  }

 private:
  /// Moves an earlier text to the top, where it soon disappears. Any higher, the edge of the screen would cut it off.
  static void makeRoom(Widget& place) {
    constexpr double timeToRead = 2, leaves = 0.3;
    Widget& notice = *place.children.front();
    const bool isAtTop = place.y == 0;
    if (isAtTop) return notice.setVisible(false);  // the next text now needs the top
    if (notice.opacity < 1) return;                // this text is already fading
    place.setPosition(place.x, 0);
    notice.setPosition(0, 0);
    notice.stopAllActions();
    notice.runAction(
        Action::sequence({Action::delay(timeToRead), Action::fadeOut(leaves), Action::call([&place] { place.removeSelf(); })}));
  }
};
const View<HudTextTips> texts{beside};
const Sample sample3{Open::HudTextTips{"活动即将开启"}};

/// Texts that run through a strip, one after the other.
class HudRunTips : public BaseView {
  struct {
    W runNotice, runText;
  } ui = bound();
  std::deque<std::string> waiting;
  const float start = ui.runText->x;

 public:
  void updateView(const Open::HudRunTips& how) {
    if (how.text.empty()) return;
    waiting.insert(waiting.end(), size_t(std::max<i64>(0, how.times)), how.text);
    if (!ui.runText->isActing()) runNext();
  }

 private:
  void runNext() {
    if (waiting.empty()) return close();
    ui.runText->setText(text("<font color='#ffe658'>%s</font>", waiting.front()));
    waiting.pop_front();
    ui.runText->x = start;
    const float way = ui.runNotice->width + ui.runText->getTextBlock().width;
    constexpr double seconds = 5;
    ui.runText->runAction(Action::sequence({Action::moveBy(seconds, -way, 0), Action::call([this] { runNext(); })}));
  }
};
const View<HudRunTips> marquee{passing};
const Sample sample4{Open::HudRunTips{"龙城争霸将于今晚20:00开启，各行会勇士请做好准备"}};

/// A progress bar for actions that take a while, such as mining.
class TipProgressView : public BaseView {
  struct {
    W pro;
  } ui = bound();
  double began = 0, takes = 0;  // began: game time; takes: seconds
  std::function<void()> onFinish;
  Timer tick;

 public:
  void updateView(const Open::TipProgressView& how) {
    began = gameTime();
    takes = how.seconds;
    onFinish = how.onFinish;
    tick = every(0.05, [this] { advance(); });
  }

 private:
  void advance() {
    const double done = gameTime() - began;
    ui.pro->setProgress(done, takes);
    if (done < takes) return;
    const auto finish = std::move(onFinish);
    close();
    if (finish) finish();
  }
};
const View<TipProgressView> progress{passing};
}  // namespace
