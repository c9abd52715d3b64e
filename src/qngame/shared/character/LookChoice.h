#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/common/GameConsts.h"

/// Lets the player choose a job and a sex, and shows who they have chosen. The page's layout has the widgets below.
class LookChoice : public WidgetOwner {
  struct JobRow {
    W self, icon, job, jobFlag;
  };
  struct SexButton {
    W self, select;
  };
  struct {
    W bust;
    SexButton btnSex_1, btnSex_2;
    RowList<JobRow, i64> jobBtnList;
  } ui = bound();

 public:
  explicit LookChoice(Widget& page);
  void onChange(std::function<void()> fn) { changed = std::move(fn); }
  /// What stands below the name of each job.
  void onNote(std::function<std::string(i64 job)> fn) { noteOf = std::move(fn); }
  void choose(i64 job, i64 sex);
  i64 getJob() const { return job; }
  i64 getSex() const { return sex; }
  i64 getLook() const { return job * 10 + sex; }

 private:
  void chooseSex(i64 wanted) { choose(job, wanted); }
  void showFigure(Widget& row, W icon, i64 rowJob) const;
  std::function<void()> changed;
  std::function<std::string(i64 job)> noteOf;
  i64 job = Warrior, sex = Male;
};
