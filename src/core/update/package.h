#pragma once
#include <filesystem>

/// Where everything lies that updates and downloads bring.
std::filesystem::path packagePath();
