#pragma once
#include <string>

struct FileEntry;

/// Deletes what was downloaded for another server, and first all records of it.
void forgetDownloads();
/// A listed file is about to come: a file in place of one of its folders goes, or a folder in its own place, and first their records.
void makeWayFor(const std::string& name);
/// Tiles of a map picture that the server has changed since they came go too.
void forgetOldTiles(const FileEntry& map);
