/*
 * Joins fixed folder names to the writable path at each call.
 */
#include "core/update/places.h"

#include "platform/os/files.h"

std::filesystem::path packagePath() { return the<Files>().getWritablePath() / "package"; }
std::filesystem::path ChatVoicePath() { return the<Files>().getWritablePath() / "zeltspeech"; }
