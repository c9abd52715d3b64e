#include "qngame/world/Scene/FightStage.h"

#include "qngame/shared/character/SkillData.h"
#include "qngame/world/Skill/SkillConsts.h"

namespace {
constexpr float side = 160;     // pixels of a figure's square
constexpr double flight = 0.3;  // seconds that a spell flies

Widget& addFigure(Widget& node, const StageFigure& who) {
  auto w = std::make_unique<Widget>(Widget::Kind::Panel, "figure");
  w->setSize(side, side);
  w->scale = who.scale;
  return node.add(std::move(w));
}
/// Adds a widget that runs these steps and disappears.
Widget& addPassing(Widget& node, float x, float y, std::vector<Action> steps) {
  auto& w = node.add(std::make_unique<Widget>(Widget::Kind::Label, "passing"));
  w.setPosition(x, y);
  steps.push_back(Action::call([&w] { w.removeSelf(); }));
  w.runAction(Action::sequence(std::move(steps)));
  return w;
}
}  // namespace

FightStage::FightStage(Widget& node) : node(node) {
  if (!node.picture->empty()) return;
  node.setIntParam("scene", 1);  // so that the picture is drawn as a landscape
  node.setPictureName("practice_ground.jpg");
}
FightStage::Shown& FightStage::find(i64 figure) {
  const auto f = figures.find(figure);
  if (f == figures.end()) throw Error(text("the stage %s has no figure with the number %s", node.name, figure));
  return f->second;
}
i64 FightStage::add(const StageFigure& who) {
  ++last;
  auto& s = figures[last];
  s = {&addFigure(node, who), who};
  place(last, who.x, who.y);
  s.widget->paint = [&s](Brush& brush) {
    constexpr double midway = 0.2;  // how many seconds into a blow it hits, and into its death a figure has sunk to the ground
    drawModel(brush, s.who.body, side,
              {.direction = s.who.direction, .action = s.action, .age = midway, .weaponId = s.who.weapon, .wingId = s.who.wing});
  };
  return last;
}
void FightStage::place(i64 figure, float x, float y) {
  auto& s = find(figure);
  s.who.x = x;
  s.who.y = y;
  s.widget->setPosition(x - side / 2, node.height - y - side);
}
void FightStage::setVisible(i64 figure, bool visible) { find(figure).widget->setVisible(visible); }
void FightStage::setAction(i64 figure, Actions action) {
  find(figure).action = action;
  somethingChanged();
}
void FightStage::remove(i64 figure) {
  if (!has(figure)) return;
  Widget& widget = *find(figure).widget;
  widget.stopAllActions();  // otherwise a blow that ends in this frame would still change the figure
  widget.removeSelf();
  figures.erase(figure);
}
void FightStage::clear() {
  while (!figures.empty()) remove(figures.begin()->first);
}

void FightStage::doAttack(i64 figure) {
  auto& s = find(figure);
  const auto ahead = cellBeside({}, s.who.direction);
  constexpr float lungeAcross = 22, lungeDown = 14;  // pixels by which the figure moves towards its victim
  const float dx = float(ahead.x) * lungeAcross;
  const float dy = float(ahead.y) * lungeDown;
  s.widget->stopAllActions();
  place(figure, s.who.x, s.who.y);
  s.action = Actions::Attack;
  s.widget->runAction(Action::sequence({Action::moveBy(s.who.blow / 3, dx, dy), Action::moveBy(s.who.blow * 2 / 3, -dx, -dy),
                                        Action::call([this, figure] { setAction(figure, Actions::Stand); })}));
}
void FightStage::hit(i64 target, i64 skill, float size) {
  addEffect({find(target).widget}, getSkillData(skill)->teffect, {.scale = size, .once = true});
}
void FightStage::cast(i64 caster, i64 target, i64 skill, float size) {
  doAttack(caster);
  if (isCastOnSelf(skill)) return hit(caster, skill, size);
  const auto& from = *find(caster).widget;
  const auto& to = *find(target).widget;
  const auto row = getSkillData(skill);
  if (row->distance <= 2) return hit(target, skill, size);  // nothing flies
  auto& spell = addPassing(node, from.x + side / 2, from.y + side / 2,
                           {Action::moveTo(flight, to.x + side / 2, to.y + side / 2), Action::call([this, target, skill, size] {
                              if (has(target)) hit(target, skill, size);
                            })});
  addEffect({&spell}, row->seffect, {.scale = 0.4f * size});
}
void FightStage::dealBuffEffect(i64 figure, i64 effect, bool on) {
  if (on)
    addEffect({find(figure).widget}, effect);
  else
    removeEffect({find(figure).widget}, effect);
}
void FightStage::say(i64 figure, std::string words, Colour colour) {
  const auto& s = find(figure);
  constexpr float width = 240;
  const float scale = s.who.scale;
  const float head = s.widget->y + side * (1 - scale) / 2;
  // Half of the time that the words stay, in seconds. Over a small figure they rise less far, and so for a shorter time.
  const double half = 0.4 * scale;
  auto& label = addPassing(
      node, s.widget->x + (side - width) / 2, head,
      {Action::together({Action::moveBy(2 * half, 0, -60 * scale), Action::sequence({Action::delay(half), Action::fadeOut(half)})})});
  label.setSize(width, 30);
  label.setText(std::move(words));
  label.setAlign(Align::Center);
  label.setColour(colour);
}
