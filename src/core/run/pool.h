#pragma once
#include "base/base.h"

/// Objects that are made once and handed out again and again, the latest returned first.
template <class T> class CollectPool {
 public:
  CollectPool(std::function<std::unique_ptr<T>()> make, std::function<void(T&)> reset, size_t reserve = 0)
      : make(std::move(make)), reset(std::move(reset)) {
    while (all.size() < reserve) spare.push_back(all.emplace_back(this->make()).get());
  }
  T& create() {
    if (spare.empty()) return *all.emplace_back(make());
    T* item = spare.back();
    spare.pop_back();
    return *item;
  }
  void free(T& item) {
    reset(item);
    spare.push_back(&item);
  }
  void clear() {
    spare.clear();
    all.clear();
  }
  void foreachItem(const std::function<void(T&)>& fn) {
    for (auto& item : all) fn(*item);
  }
  size_t getItemNum() const { return all.size(); }
  size_t getFreeNum() const { return spare.size(); }

 private:
  std::function<std::unique_ptr<T>()> make;
  std::function<void(T&)> reset;
  std::vector<std::unique_ptr<T>> all;
  std::vector<T*> spare;
};
