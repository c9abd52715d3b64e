#pragma once
#include <filesystem>

/// Encodes a recording (16 bits, one channel) into an Ogg file; quality from -0.1 to 1. False when either file fails.
bool pcm2ogg(const std::filesystem::path& pcm, const std::filesystem::path& ogg, int sampleRate, float quality);

/// The part of a piece of music between the silence at its beginning and that at its end, in seconds from its beginning.
struct AudiblePart {
  double from = 0, to = 0;
};
AudiblePart findAudible(const std::filesystem::path& ogg);  // from 0 to 0 if the file isn't an Ogg file
