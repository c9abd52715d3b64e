/*
 * Registers Target as a service with the life of the process.
 */
#include "platform/os/target.h"

#include "base/parts.h"

static const Service<Target> service{Life::Process, 0};
