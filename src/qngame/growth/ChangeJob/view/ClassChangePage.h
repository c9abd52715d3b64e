#pragma once
#include "qngame/growth/ChangeJob/ClassChange.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"

/// The common part of the class change pages of the player and of the hero: the figure, the stages, and what the next stage needs. Each
/// page adds what a stage gives.
class ClassChangePage : public GrowthPage<ClassChange> {
 protected:
  using Task = ClassChange::Task;
  ClassChangePage();
  void show(const ClassChange& now, const Step& step) override;
  struct Strip {
    i64 first, count;
  };
  virtual Strip getStrip() const = 0;                           // the stages around the current one
  virtual bool isClosed(i64 /*stage*/) const { return false; }  // whether another stage must be reached first
  struct StageLook {
    std::string back, name;  // the owner's pictures behind a stage, and in place of its words
  };
  virtual StageLook getStageLook(i64 stage) const = 0;
  virtual std::string getGains(const Step& step) const = 0;  // what the stage gives besides its attributes
  virtual std::vector<Item> getAwards() const = 0;
  virtual bool mayRise() const { return true; }  // if false, the tasks must be committed first, and the button stays hidden
  virtual void leadTo(const Task& task, W button) = 0;

 private:
  struct StageRow {
    W back, select, name;
  };
  struct TaskRow {
    W self, taskStr, flag, btnGo;
  };
  struct {
    W imgCurName, modelNode, fightBG, getPic, attrBG, attrs, playerAttrStr, lock, finish, costStr, btn_up;
    RowList<StageRow, i64> stageList;
    RowList<TaskRow, Task> taskList;
    AwardList awards;
  } ui = bound();
  std::optional<i64> reached;  // the stage to which the list was scrolled last
  i64 job() const { return characterOf(kind.hero).job; }
  void showFigure();
  void showStages(const ClassChange& now);
  void drawStage(StageRow& row, i64 stage);
  void showAttributes(const Step& step);
  void showTasks(const ClassChange& now, const Step& step);
  std::string costOf(const Step& step) const;
  void drawTask(TaskRow& row, const Task& task);
  void commitOrLead(const Task& task, W button);
};
