#include "core/run/statemachine.h"

void StateMachine::addState(int id, std::unique_ptr<State> state) {
  if (!states.emplace(id, std::move(state)).second) throw Error(text("StateMachine:AddState State Already Exist%s", id));
}
State* StateMachine::getState(int id) const {
  const auto at = states.find(id);
  return at == states.end() ? nullptr : at->second.get();
}
bool StateMachine::changeState(int id, const List& param) {
  if (!canChangeTo(id)) return false;
  changeStateForce(id, param);
  return true;
}
void StateMachine::changeStateForce(int id, const List& param) {
  State* next = getState(id);
  if (!next) return;
  if (State* now = getCurState()) now->onLeave(id);
  previous = std::exchange(current, id);
  next->onEnter(param);
  if (onStateChanged) onStateChanged(id, param);
}
void StateMachine::update(double delta) {
  if (State* now = getCurState()) now->onUpdate(delta);
}
