#pragma once
#include "base/run.h"

/// One state of an actor, such as walking. The state machine calls these methods, and leaves the state only if canChangeTo() allows it.
class State {
 public:
  virtual ~State() = default;
  virtual void onEnter(const List& /*param*/) {}
  virtual void onLeave(int /*next*/) {}
  virtual void onUpdate(double /*delta*/) {}
  virtual bool canChangeTo(int /*wanted*/) { return true; }
};

class StateMachine {
 public:
  static constexpr int None = -1;
  std::function<void(int id, const List& param)> onStateChanged;

  void addState(int id, std::unique_ptr<State> state);
  bool changeState(int id, const List& param = {});       // false when the current state refuses
  void changeStateForce(int id, const List& param = {});  // also if the current state refuses; does nothing if there is no such state
  bool canChangeTo(int id) { return !getCurState() || getCurState()->canChangeTo(id); }
  void update(double delta);
  int getCurStateID() const { return current; }
  int getPreStateID() const { return previous; }
  State* getCurState() const { return getState(current); }
  State* getState(int id) const;

 private:
  std::map<int, std::unique_ptr<State>> states;
  int current = None, previous = None;
};
