#pragma once
#include <coroutine>

#include "base/run.h"

/// Long work in small steps: a coroutine that pauses after each step, and goes on in a later frame.
///   the<Async>().run([this]() -> Async::Task { for (auto& part : parts) { build(part); co_await Async::pause(); } });
class Async {
 public:
  /// What a task waits for before it goes on: some seconds, then a condition.
  struct Rest {
    double seconds = 0;
    std::function<bool()> condition{};
    bool await_ready() const { return false; }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> me) { me.promise().rest = this; }
    void await_resume() const {}
  };
  static Rest pause() { return {}; }
  static Rest waitTime(double seconds) { return {seconds}; }
  static Rest waitCondition(std::function<bool()> holds) { return {0, std::move(holds)}; }

  class Task {
   public:
    struct promise_type {
      Rest* rest = nullptr;
      std::exception_ptr error;
      Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
      std::suspend_always initial_suspend() noexcept { return {}; }
      std::suspend_always final_suspend() noexcept { return {}; }
      void unhandled_exception() { error = std::current_exception(); }
      void return_void() {}
    };
    explicit Task(std::coroutine_handle<promise_type> h) : handle(h) {}
    Task(Task&& o) noexcept : handle(std::exchange(o.handle, {})) {}
    Task& operator=(Task&& o) noexcept {
      std::swap(handle, o.handle);
      return *this;
    }
    ~Task() {
      if (handle) handle.destroy();
    }

   private:
    friend Async;
    std::coroutine_handle<promise_type> handle;
  };

  using Id = i64;
  /// Begins at once, and runs up to the first pause. `work`, and so what it captures, lives until the task has ended.
  Id run(std::function<Task()> work);
  void stop(Id id);
  void update(double delta);
  size_t count() const { return records.size(); }

 private:
  struct Record {
    Id id;
    std::function<Task()> work;  // kept, since the task refers to what it captures
    Task task;
  };
  void resume(Id id);
  Record* find(Id id);
  std::vector<std::unique_ptr<Record>> records;
  Id last = 0;
};
