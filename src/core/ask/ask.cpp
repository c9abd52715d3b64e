#include "core/ask/ask.h"

static const Service<Questions> questions{Life::Run, 0};  // the first service, since the constructors of others register their answers

void Questions::add(int question, std::string_view name, Reply reply) {
  if (find(question).call) throw Error(text("two features answer the question %s, but only one can", name));
  if (replies.size() <= size_t(question)) replies.resize(size_t(question) + 1);
  replies[size_t(question)] = reply;
}
