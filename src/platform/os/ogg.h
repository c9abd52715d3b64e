#pragma once
#include <filesystem>

/// Encodes a recording (16 bits, one channel) into an Ogg file; quality from -0.1 to 1. False when either file fails.
bool pcm2ogg(const std::filesystem::path& pcm, const std::filesystem::path& ogg, int sampleRate, float quality);

/// Seconds until only silence follows; 0 when that isn't an Ogg file.
double audibleLength(const std::filesystem::path& ogg);
