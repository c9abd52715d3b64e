#include "base/trace.h"

#include <backtrace.h>
#include <cxxabi.h>
#include <dlfcn.h>

namespace {
struct Stack {
  std::array<uintptr_t, 48> at{};
  size_t depth = 0;
};
thread_local constinit Stack thrown;  // written by every throw, before anything of ours can run

backtrace_state* symbols() {
  static backtrace_state* const state = backtrace_create_state(
      nullptr, 1, [](void*, const char*, int) {}, nullptr);
  return state;
}
void note(Stack& stack) {
  stack.depth = 0;
  const auto one = [](void* to, uintptr_t pc) {
    auto& s = *static_cast<Stack*>(to);
    s.at[s.depth++] = pc;
    return int(s.depth == s.at.size());
  };
  backtrace_simple(
      symbols(), 2, one, [](void*, const char*, int) {}, &stack);
}
std::string readable(const char* function) {
  int status = 0;
  std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(function, nullptr, nullptr, &status), std::free);
  return status == 0 ? name.get() : function;
}
int addLine(void* to, uintptr_t, const char* file, int line, const char* function) {
  auto& out = *static_cast<std::string*>(to);
  if (!function) return 0;
  const std::string_view path = file ? file : "";
  out += text("  %s  %s:%s\n", readable(function), path.substr(path.find_last_of('/') + 1), line);
  return std::string_view(function) == "main";
}
std::string print(const Stack& stack) {
  std::string out;
  for (size_t i = 0; i < stack.depth; ++i)
    if (backtrace_pcinfo(
            symbols(), stack.at[i], addLine, [](void*, const char*, int) {}, &out))
      break;
  return out;
}
}  // namespace

std::string thrownTrace() { return print(thrown); }
std::string currentTrace() {
  Stack here;
  note(here);
  return print(here);
}

// Stands before the runtime library's own function of this name and hands on to it.
extern "C" [[noreturn]] void __cxa_throw(void* object, void* type, void (*destroy)(void*)) {
  using Throw = void (*)(void*, void*, void (*)(void*));
  static const Throw next = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
  note(thrown);
  next(object, type, destroy);
  __builtin_unreachable();
}
