#pragma once
#include "core/run/controller.h"
#include "core/update/maptiles.h"
#include "platform/os/downloader.h"

namespace Event {
struct DownloadEnd {  // a file of a pack has arrived, or all tiles of a map
  std::string name;
};
struct MapTileArrived {  // a tile of a map that is fetched as a whole
  std::string map, name;
  bool complete = false;
};
struct MapPicReady {  // a tile has arrived that was asked for around the player
  std::string path;
};
}  // namespace Event

/// Fetches files while the game runs, three at a time. What the player waits for comes first, and whole packs only when there is nothing
/// else to fetch. A pack is a set of files that isn't installed with the program. Its file map lists them. Most files that fail are tried
/// again a few times.
class DownloadExtLogic : public Owner {
 public:
  using Names = std::vector<std::string>;
  Names missing(const Names& files) const;    // which of these files of the extension pack the client lacks, in their order
  Names missingUI(const Names& files) const;  // like missing(), for the UI pack

  enum class Speed { Low, High };
  void addDown(const Names& files, Speed speed = Speed::Low);  // the name of a map fetches all its tiles
  void addDownUI(const Names& files);
  /// Fetches files in the background. They replace those that still wait there. A file that has failed too often in this run is left out.
  void addAllDown(Names files) { replaceWaiting(allDown, std::move(files)); }
  void addAllUI(Names files) { replaceWaiting(allUI, std::move(files)); }
  void clearAllDown() { allDown.clear(); }
  void clearAllUI();
  bool getUIIsDowning() const { return !allUI.empty(); }

  void loadExitDB();  // fetches the server's file map of the extension pack if it is newer, and then reads it
  void loadUIDB(std::function<void()> fetchFiles = {});  // like loadExitDB(), for the UI pack, if the build has one; then calls fetchFiles
  /// Fetches a voice message.
  void downYuyinFile(const std::filesystem::path& path, const std::string& url, std::function<void(bool arrived)> callback);
  void downUIFile(const std::string& path, std::function<void(bool arrived)> callback = {});  // a picture that a view waits for

  // tiles around the player
  bool isDownMapPic(std::string_view map, i64 key) const { return tiles.isFetched(map, key); }
  // Notes a tile that is missing; resortMapPicList() has it fetched.
  void downMapPic(const std::string& path, const std::string& map, i64 key);
  void removeMapPic(const std::string& path) { wantedTiles.erase(path); }
  void resortMapPicList(const Names& paths);  // the last is fetched first
  void lineIsBack();                          // tiles that have failed may be fetched again at once

 private:
  struct Job {
    enum Kind { Extension, Ui, Tile, PriorityTile, Voice, Database } kind = Extension;
    std::string name;
    Download download;
    i64 size = 0;
    int tries = 0;                                           // how often it was tried in this series
    MapTile tile{};                                          // for tiles
    std::vector<std::function<void(bool arrived)>> ended{};  // called for everybody who waits for the file
  };
  struct Wish {  // a file of the extension pack
    std::string name;
    Speed speed;
  };
  void replaceWaiting(Names& waiting, Names files);
  void fetchMoreSoon();  // calls fetchNext() with the next frame
  void fetchNext();
  void fetchExtension(const std::string& name, Speed speed);
  void fetchUI(const std::string& name);
  void fetchTile();
  void fetchPriorityTile();
  void downExitMapFile(const std::string& file, std::function<void(bool newest)> callback);  // if ours is the newest, calls back at once
  void downUIMapFile(const std::string& file, std::function<void(bool newest)> callback);
  void fetchFileMap(const std::string& file, i64 version, std::function<void(bool newest)> callback);
  void push(Job job);  // fetches the file as soon as a slot is free
  void begin(Job job);
  void createDownloader();
  Job* find(const std::filesystem::path& path);  // a file that is being fetched or waits for a slot; null if there is none
  static void callEnded(const Job& job, bool arrived);
  void onEnded(const Downloaded& file);
  void succeeded(const Job& job);
  void failed(Job job);
  void checkDownAll();

  std::vector<Wish> extension;
  Names uiFiles, allDown, allUI;  // each is fetched from its end
  std::vector<Job> urgent;        // files that wait only for a free slot
  std::map<std::filesystem::path, Job> inFlight;
  std::map<std::string, int> failures;         // how many series of tries have failed in this run, by the file's name
  std::map<std::string, double> pausedUntil;   // tiles around the player that have failed, and when they may be tried again
  MapTiles tiles;                              // the tiles of maps that are fetched as a whole
  std::map<std::string, MapTile> wantedTiles;  // all tiles that the map lacks around the player
  std::vector<MapTile> nextTiles;              // wanted tiles that are fetched next, the last one first
  bool hasLastFailed = false;                  // whether the last download to end has failed
  Timer next;
  std::unique_ptr<Downloader> downloader;
};
