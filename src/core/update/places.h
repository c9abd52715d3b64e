#pragma once
#include <filesystem>

/// Where everything lies that updates and downloads bring.
std::filesystem::path packagePath();
/// Where recordings and other players' voices lie.
std::filesystem::path ChatVoicePath();
