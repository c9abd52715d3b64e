#pragma once
#include <unordered_set>

#include "base/base.h"
#include "base/reflect.h"

/// Everything that has state lives in a run, which holds one object of each type. Code gets an object by its type: the<TimerManager>().
template <class T> inline T* instance = nullptr;       // set and cleared by Run alone
template <class T> T* maybe() { return instance<T>; }  // null while there is no such object
[[noreturn]] void throwNoObject(std::string_view type);
[[noreturn]] void throwNotFound(std::string_view type);
[[noreturn]] void throwNoRow(std::string_view table, i64 key);
template <class T> T& the() {
  if (!instance<T>) [[unlikely]]
    throwNoObject(reflect::typeName<T>());
  return *instance<T>;
}

/// The result of a search, which is false if nothing was found. Reading it all the same throws an error that names the type, or the row
/// and its table, instead of a crash.
template <class T> class Found {
 public:
  Found(const T* p = nullptr) : p(p) {}
  Found(const std::string& table, i64 key) : p(nullptr), table(&table), key(key) {}  // the table has no row with that key
  explicit operator bool() const { return p; }
  const T* operator->() const {
    if (!p) [[unlikely]]
      fail();
    return p;
  }
  const T& operator*() const { return *operator->(); }
  bool operator==(const Found& other) const { return p == other.p; }  // whether both are the same object

 private:
  [[noreturn]] void fail() const {
    if (table) throwNoRow(*table, key);
    throwNotFound(reflect::typeName<T>());
  }
  const T* p;
  const std::string* table = nullptr;  // in which table `key` is missing; null if no number was looked up in a table
  i64 key = 0;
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
  ~Run() {  // destroys the latest object first, as it may use those that were there before it
    while (!objects.empty()) {
      const Object latest = objects.back();
      objects.pop_back();
      latest.destroy(latest.object);
    }
  }

 private:
  struct Object {
    void* object;
    void (*destroy)(void*);
  };
  std::vector<Object> objects;
};

/// Takes all errors that protect() catches. Each is written to the log, the first time with its stack. Each is also uploaded once, with its
/// stack.
class ErrorLog {
 public:
  std::vector<std::string> reports;                // one line for each error, for tests and the driver
  std::function<void(const std::string&)> upload;  // sends an error to the back-end. Errors with the same first 100 bytes count as one
  void add(std::string_view where, std::string_view what, const std::string& trace);
  void note(std::string report);  // only adds it to `reports`
  /// Whether this is the first call with that text. So errors that may come in each frame are taken only once.
  bool isNew(std::string_view error) { return takenOnce.insert(std::hash<std::string_view>()(error)).second; }

 private:
  std::unordered_set<size_t> takenOnce;    // hashes of the texts that isNew() was asked about
  std::vector<std::string> uploadedHeads;  // the first bytes of each error that was uploaded
  std::unordered_set<size_t> traced;       // hashes of the errors whose stack is in the log already
};
void report(std::string_view where, const std::exception& e);  // hands an error to the ErrorLog
/// Calls f, and reports its errors, so that the client goes on. Returns false after an error. All callbacks and event handlers are called
/// like this; `where` names them in the report.
template <class F> bool protect(std::string_view where, F&& f) {
  try {
    f();
    return true;
  } catch (const std::exception& e) {
    report(where, e);
    return false;
  }
}
