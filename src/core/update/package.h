#pragma once
#include <string>

struct FileEntry;

/// Deletes all files that were downloaded for another server, and then their records.
void forgetDownloads();
/// Call this before a file of that name arrives. Removes a file that stands where one of its folders has to be, or a folder that has its
/// name; their records go first.
void removeWhatBlocks(const std::string& name);
/// Removes the tiles of a map picture if the server has changed the picture since they came.
void forgetOldTiles(const FileEntry& map);
