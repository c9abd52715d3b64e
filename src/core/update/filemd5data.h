#pragma once
#include "core/run/controller.h"
#include "core/update/filemap.h"

namespace Event {
struct RunEnds;
struct EnterBackground;
}  // namespace Event

/// Knows which files can be fetched while the game runs, and which of them are here already: those of the extension pack and of the UI
/// pack. In names, Exit stands for the extension pack.
class FileMd5Data : public Owner {
 public:
  FileMd5Data();

  void downExitDb();           // reads the server's file map of the extension pack, as it was last fetched
  void downUIDb(bool newest);  // like downExitDb(), for the UI pack; newest: whether the file map is the server's latest

  bool getExitIsDown(std::string_view name) const;
  bool getUIIsDown(std::string_view name) const;  // true also for a file that neither the server nor the client knows
  Found<FileEntry> getExitServerInfo(std::string_view name) const;
  Found<FileEntry> getUIServerInfo(std::string_view name) const;
  const FileMap& getExitInfo() const { return extensionPack.server; }
  const FileMap& getUIInfo() const { return uiPack.server; }
  bool haveLoadUI(std::string_view path) const { return uiPack.client.contains(path); }

  void updateFileMd5(const std::string& name, const std::string& md5, i64 size);  // notes that a file of the extension pack has arrived
  void updateUIMd5(const std::string& name, const std::string& md5, i64 size);
  void forget(const std::string& name);  // notes that the client no longer has the file
  void saveMD5();                        // writes all that has changed since the last call
  void saveUI();

 private:
  struct Pack {
    Generated kind;
    FileMap server{};      // all files that the server offers
    FileMap client{};      // those that are here
    bool loaded = false;   // whether `client` was read
    bool changed = false;  // whether `client` has changed since it was written
  };
  bool readServerMap(Pack& pack, const std::string& name, Naming naming);
  void readClientMap(Pack& pack);
  void record(Pack& pack, const std::string& name, const std::string& md5, i64 size);
  void save(Pack& pack);
  void onEnd(const Event::RunEnds&);
  void onBackground(const Event::EnterBackground&);
  Pack extensionPack{Generated::Extension}, uiPack{Generated::Ui};
  Timer saver;
};
