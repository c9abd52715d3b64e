#pragma once
#include "qngame/shared/character/Figures.h"

/// A figure on a stage. x and y count from the stage's lower left corner, upwards.
struct StageFigure {
  i64 body = 0, weapon = 0, wing = 0;
  float x = 0, y = 0;
  Direction direction = DIRECTION_DOWN;
  float scale = 1;
  double blow = 0.3;  // how many seconds each of its blows takes
};

/// A small stage in a window, on which figures of people and monsters demonstrate a skill.
///   auto& stage = ui.fightContainer->own<FightStage>();
///   const i64 hero = stage.add({.body = 2050151, .x = 200, .y = 100, .direction = DIRECTION_RIGHT});
///   stage.cast(hero, monster, skill);
class FightStage {
 public:
  explicit FightStage(Widget& node);
  i64 add(const StageFigure& who);  // returns the number of the new figure
  bool has(i64 figure) const { return figures.contains(figure); }
  void place(i64 figure, float x, float y);
  void setVisible(i64 figure, bool visible);
  void setAction(i64 figure, Actions action);  // until the figure strikes its next blow
  void remove(i64 figure);
  void clear();

  void doAttack(i64 figure);  // lets the figure strike a plain blow
  /// Shows the blow, the flying spell and its impact. Skills that need no enemy, such as a shield, are seen on the caster instead.
  void cast(i64 caster, i64 target, i64 skill, float size = 1);
  void hit(i64 target, i64 skill, float size = 1);  // shows only the impact
  void dealBuffEffect(i64 figure, i64 effect, bool on);
  void say(i64 figure, std::string text, Colour colour);  // shows words that rise from the figure, such as the name of a skill or a number

 private:
  struct Shown {
    Widget* widget;
    StageFigure who;
    Actions action = Actions::Stand;
  };
  Shown& find(i64 figure);
  Widget& node;
  std::map<i64, Shown> figures;
  i64 last = 0;
};
