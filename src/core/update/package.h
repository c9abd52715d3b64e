#pragma once
#include <string>

struct FileEntry;

/// Deletes all that was downloaded for another server, and then the records of it.
void forgetDownloads();
/// Makes room for a file that is about to arrive. A file that stands in place of one of its folders is removed, or a folder in its own
/// place, and before that their records.
void makeWayFor(const std::string& name);
/// Removes the tiles of a map picture if the server has changed the picture since they came.
void forgetOldTiles(const FileEntry& map);
