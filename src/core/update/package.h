#pragma once
#include <filesystem>

/// Where everything lies that updates and downloads bring.
std::filesystem::path packagePath();
/// Deletes what was downloaded for another server, and first all records of it.
void forgetDownloads();
/// A listed file is about to come: a file in place of one of its folders goes, or a folder in its own place, and first their records.
void makeWayFor(const std::string& name);
