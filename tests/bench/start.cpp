#include <chrono>

#include "bench.h"
#include "localserver/testclient.h"

static const Bench start{"start", [](Measure& m) {
                           const auto seconds = [] {
                             return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
                           };
                           const double began = seconds();
                           const TestClient client;  // everything up to the login view but the waits
                           m.limit("from nothing to a game that waits for its player", seconds() - began, 0.5, "seconds");
                         }};
