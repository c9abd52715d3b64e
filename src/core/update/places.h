#pragma once
#include <filesystem>

/// The folder for all that updates and downloads bring.
std::filesystem::path packagePath();
/// The folder for recordings and other players' voice messages.
std::filesystem::path ChatVoicePath();
