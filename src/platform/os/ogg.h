#pragma once
#include <filesystem>

/// Encodes a recording (16 bits, one channel) into an Ogg file; quality from -0.1 to 1. False when either file fails.
bool pcm2ogg(const std::filesystem::path& pcm, const std::filesystem::path& ogg, int sampleRate, float quality);

/// What is heard of a piece of music, in seconds: before and after lies silence.
struct AudiblePart {
  double from = 0, to = 0;
};
AudiblePart findAudible(const std::filesystem::path& ogg);  // nothing when that isn't an Ogg file
