#pragma once

namespace Sdk {
void init();  // called once in each run, before the platform is asked for a login
}
