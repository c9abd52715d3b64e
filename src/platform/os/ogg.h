#pragma once
#include <filesystem>

/// Encodes a recording (16 bits, one channel) into an Ogg file; quality from -0.1 to 1. False when either file fails.
bool pcm2ogg(const std::filesystem::path& pcm, const std::filesystem::path& ogg, int sampleRate, float quality);

/// The part of a piece of music that is heard, in seconds from its beginning: before and behind it lies silence.
struct AudiblePart {
  double from = 0, to = 0;
};
AudiblePart findAudible(const std::filesystem::path& ogg);  // from 0 to 0 if the file isn't an Ogg file
