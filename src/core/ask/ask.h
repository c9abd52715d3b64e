#pragma once
#include "base/parts.h"
#include "base/typeindex.h"

/// Questions and requests to a feature whose headers the asking code can't include. The struct's name says what is wanted, `Answer` is the
/// type of the answer:
///   namespace Ask { struct getActIsOpen { using Answer = bool; i64 activity; }; }
///   if (ask(Ask::getActIsOpen{21})) ...
/// The feature that answers has a method bool getActIsOpen(const Ask::getActIsOpen&), and registers it in its constructor:
///   replies<&Me::getActIsOpen>(this);
/// If no feature does, the answer is false, 0 or nothing.
class Questions {
 public:
  using Call = void (*)(void* self, const void* question, void* answer);
  struct Reply {
    void* self = nullptr;
    Call call = nullptr;
  };
  void add(int question, std::string_view name, Reply reply);  // throws if another feature answers this question already
  void forget(const void* self) {
    for (auto& reply : replies)
      if (reply.self == self) reply = {};
  }
  Reply find(int question) const { return size_t(question) < replies.size() ? replies[size_t(question)] : Reply{}; }

 private:
  std::vector<Reply> replies;
};

namespace asking {
template <auto Method> struct Bound;
template <class C, class A, class Q, A (C::*Method)(const Q&)> struct Bound<Method> {
  static_assert(std::is_same_v<A, typename Q::Answer>, "the method must return the type that the question names as its Answer");
  using Class = C;
  using Question = Q;
  static void call(void* self, const void* question, void* answer) {
    auto& me = *static_cast<C*>(self);
    auto& q = *static_cast<const Q*>(question);
    if constexpr (std::is_void_v<A>)
      (me.*Method)(q);
    else
      *static_cast<A*>(answer) = (me.*Method)(q);
  }
};
}  // namespace asking

template <class Q> typename Q::Answer ask(const Q& question) {
  const auto all = maybe<Questions>();
  const auto reply = all ? all->find(typeIndex<Questions, Q>) : Questions::Reply{};
  if constexpr (std::is_void_v<typename Q::Answer>) {
    if (reply.call) reply.call(reply.self, &question, nullptr);
  } else {
    typename Q::Answer answer{};
    if (reply.call) reply.call(reply.self, &question, &answer);
    return answer;
  }
}
template <auto... Methods, class C> void replies(C* self) {
  (the<Questions>().add(typeIndex<Questions, typename asking::Bound<Methods>::Question>,
                        reflect::typeName<typename asking::Bound<Methods>::Question>(),
                        {static_cast<typename asking::Bound<Methods>::Class*>(self), asking::Bound<Methods>::call}),
   ...);
}
