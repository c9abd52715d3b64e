#pragma once
#include <unordered_set>

#include "base/base.h"
#include "base/reflect.h"

/// Everything that has state lives in a run, which holds one object of each type. Code gets an object by its type: the<TimerManager>().
template <class T> inline T* instance = nullptr;       // set and cleared by Run alone
template <class T> T* maybe() { return instance<T>; }  // null while there is no such object
[[noreturn]] void throwNotYet(std::string_view type);
[[noreturn]] void throwNone(std::string_view type);
template <class T> T& the() {
  if (!instance<T>) [[unlikely]]
    throwNotYet(reflect::typeName<T>());
  return *instance<T>;
}

/// The result of a search, which is false if nothing was found. Reading it all the same throws an error that names the type, instead of a
/// crash.
template <class T> class Found {
 public:
  Found(const T* p = nullptr) : p(p) {}
  explicit operator bool() const { return p; }
  const T* operator->() const {
    if (!p) [[unlikely]]
      throwNone(reflect::typeName<T>());
    return p;
  }
  const T& operator*() const { return *operator->(); }
  bool operator==(const Found&) const = default;  // whether both are the same object

 private:
  const T* p;
};

class Run {
 public:
  template <class T> T& add(std::unique_ptr<T> object) {
    if (instance<T>) throw Error(text("there is a %s already, and only one can exist at a time", reflect::typeName<T>()));
    instance<T> = object.get();
    objects.push_back({object.release(), [](void* p) {
                         delete static_cast<T*>(p);
                         instance<T> = nullptr;
                       }});
    return *instance<T>;
  }
  template <class T, class... A> T& add(A&&... args) { return add(std::make_unique<T>(std::forward<A>(args)...)); }
  ~Run() {
    while (!objects.empty()) {
      auto o = objects.back();
      objects.pop_back();
      o.destroy(o.object);
    }
  }

 private:
  struct Object {
    void* object;
    void (*destroy)(void*);
  };
  std::vector<Object> objects;
};

/// Catches the errors of callbacks: they are reported, and the client goes on.
class ErrorLog {
 public:
  std::vector<std::string> reports;                // one line for each error, for tests and the driver
  std::function<void(const std::string&)> upload;  // gets each error once; errors with the same first 100 bytes count as one
  void add(std::string_view where, std::string_view what, const std::string& trace);

 private:
  std::vector<std::string> heads;
  std::unordered_set<size_t> traced;  // hashes of the errors whose stack is in the log already
};
void report(std::string_view where, const std::exception& e);
template <class F> bool protect(std::string_view where, F&& f) {
  try {
    f();
    return true;
  } catch (const std::exception& e) {
    report(where, e);
    return false;
  }
}
