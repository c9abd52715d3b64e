/*
 * Defines this file's own Service for Device, constructed with Life::Process and 0.
 */
#include "platform/os/device.h"

#include "base/parts.h"

static const Service<Device> service{Life::Process, 0};
