#include "base/trace.h"

#include <backtrace.h>
#include <cxxabi.h>
#include <dlfcn.h>
#include <unistd.h>

#include <csignal>

/// The stack at which this thread last threw. Every throw saves it here, as it is gone once the exception is caught. constinit, as
/// something may throw before any code of ours runs.
static thread_local constinit Stack thrown;

/// Does nothing if the library can't read the symbols: the stack is then shown without names and lines.
static void ignoreError(void*, const char*, int) {}
static backtrace_state* symbols() {
  constexpr const char* thisProgram = nullptr;
  constexpr int usedByManyThreads = 1;
  static backtrace_state* const state = backtrace_create_state(thisProgram, usedByManyThreads, ignoreError, nullptr);
  return state;
}
/// Leaves out `skip` functions and this one. The compiler must therefore give this function a stack frame of its own: otherwise the
/// function that throws would be left out instead.
[[clang::noinline, clang::disable_tail_calls]] void Stack::take(int skip) {
  depth = 0;
  const auto addPlace = [](void* stack, uintptr_t place) {
    auto& s = *static_cast<Stack*>(stack);
    s.places[s.depth++] = place;
    const bool isFull = s.depth == s.places.size();
    return int(isFull);  // anything but 0 ends the walk along the stack
  };
  backtrace_simple(symbols(), skip + 1, addPlace, ignoreError, this);
}

static std::string readable(const char* function) {
  int status = 0;
  std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(function, nullptr, nullptr, &status), std::free);
  return status == 0 ? name.get() : function;
}
/// Looks in the symbol table, which names all functions; the line tables name only few.
static std::string functionAt(uintptr_t place) {
  std::string name;
  const auto setName = [](void* to, uintptr_t, const char* symbol, uintptr_t, uintptr_t) {
    if (symbol) *static_cast<std::string*>(to) = readable(symbol);
  };
  backtrace_syminfo(symbols(), place, setName, ignoreError, &name);
  return name;
}
std::vector<CodeLine> linesAt(uintptr_t place) {
  std::vector<CodeLine> lines;
  const auto addLine = [](void* to, uintptr_t pc, const char* file, int line, const char* function) {
    if (file) static_cast<std::vector<CodeLine>*>(to)->push_back({function ? readable(function) : functionAt(pc), file, line});
    return 0;
  };
  backtrace_pcinfo(symbols(), place, addLine, ignoreError, &lines);
  return lines;
}
std::string CodeLine::where() const { return text("%s:%s", file.substr(file.find_last_of('/') + 1), line); }

/// Keeps what it has found: errors come from the same places again and again, and each search takes long.
static const std::vector<CodeLine>& knownLinesAt(uintptr_t place) {
  thread_local std::unordered_map<uintptr_t, std::vector<CodeLine>> known;
  const auto [at, isNew] = known.try_emplace(place);
  if (isNew) at->second = linesAt(place);
  return at->second;
}
static bool isOurs(std::string_view file) { return !file.starts_with("/usr/"); }  // calls inside of a library are of no interest
static std::string describe(const Stack& stack) {
  std::string out;
  for (size_t i = 0; i < stack.depth; ++i)
    for (auto& line : knownLinesAt(stack.places[i])) {
      if (!isOurs(line.file)) continue;
      out += text("  %s  %s\n", line.function, line.where());
      if (line.function == "main") return out;
    }
  return out;
}
std::string errorTrace() {
  if (std::current_exception()) return describe(thrown);
  constexpr int skipped = 2;  // this function, and report()
  Stack here;
  here.take(skipped);
  return describe(here);
}

static std::array<struct sigaction, 32> formerHandlers;  // of each signal, such as those of the address sanitizer
/// Prints the stack of a fault. Runs in the thread that failed, which may hold the heap's lock. So nothing here may ask for memory;
/// dprintf() would.
static void printFault(int signal) {
  // After this function the signal comes again, and ends the program as it would have done without us.
  ::sigaction(signal, &formerHandlers[size_t(signal)], nullptr);
  std::fprintf(stderr, "%s\n", ::sigdescr_np(signal));
  const auto printLine = [](void*, uintptr_t, const char* file, int line, const char* function) {
    if (!file || !isOurs(file)) return 0;
    std::fprintf(stderr, "  %s  %s:%d\n", function ? function : "", ::basename(file), line);
    // stops at main(): the system's functions that call it are of no interest
    return int(function && std::string_view(function) == "main");
  };
  constexpr int skipped = 2;  // this function, and the system's that calls it
  Stack here;
  here.take(skipped);
  for (size_t i = 0; i < here.depth; ++i)
    if (backtrace_pcinfo(symbols(), here.places[i], printLine, ignoreError, nullptr)) return;
}
void traceFaults() {
  static char room[1 << 18];  // a stack for the handler: the usual one may be full
  const stack_t spare{.ss_sp = room, .ss_flags = 0, .ss_size = sizeof room};
  ::sigaltstack(&spare, nullptr);
  struct sigaction handler{};
  handler.sa_handler = printFault;
  handler.sa_flags = SA_ONSTACK;
  for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) ::sigaction(signal, &handler, &formerHandlers[size_t(signal)]);
}

// Replaces the runtime library's function of this name: notes where it was called, and then calls the original.
extern "C" void __cxa_throw(void* object, std::type_info* type, void (*destroy)(void*)) {
  using Throw = void (*)(void*, void*, void (*)(void*));
  static const Throw next = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
  constexpr int skipped = 1;  // this function
  thrown.take(skipped);
  next(object, type, destroy);
  __builtin_unreachable();
}
