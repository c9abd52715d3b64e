/*
 * Measures the processor time the whole process has used until the login view has had its first
 * frame, so any bench that ran earlier would add its own work to the result.
 */
#include "bench.h"
#include "localserver/testclient.h"
#include "platform/os/clock.h"
#include "platform/widget/screen.h"

constexpr int first = -1;  // runs before the others, which read tables and fonts
static const Bench start{"start",
                         [](Measure& m) {
                           const TestClient client;
                           the<ViewManager>().open("LoginView");
                           the<Screen>().frame(0);
                           m.limit("processor time from the program's start to the login view", processorTime(), 0.5, "seconds");
                         },
                         first};
