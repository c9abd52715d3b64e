#pragma once

namespace Sdk {
void init();  // once a run, before the platform is asked for a login
}
