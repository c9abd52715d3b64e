#pragma once
#include <filesystem>

/// Where everything lies that updates and downloads bring.
std::filesystem::path packagePath();
/// Deletes what was downloaded for another server, and first all records of it.
void forgetDownloads();
