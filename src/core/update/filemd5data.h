#pragma once
#include "core/run/controller.h"
#include "core/update/filemap.h"

namespace Event {
struct RunEnds;
struct EnterBackground;
}  // namespace Event

/// Knows which files can be fetched while the game runs, and which of them are here already: those of the extension pack and of the UI
/// pack.
class FileMd5Data : public Owner {
 public:
  FileMd5Data();

  void downExitDb();           // reads the server's file map of the extension pack, the newest that there is
  void downUIDb(bool newest);  // like downExitDb(), for the UI pack

  bool getExitIsDown(std::string_view name) const;
  bool getUIIsDown(std::string_view name) const;
  Found<FileEntry> getExitServerInfo(std::string_view name) const;
  Found<FileEntry> getUIServerInfo(std::string_view name) const;
  const FileMap& getExitInfo() const { return exit.server; }
  const FileMap& getUIInfo() const { return ui.server; }
  bool haveLoadUI(std::string_view path) const { return ui.client.contains(path); }

  void updateFileMd5(const std::string& name, const std::string& md5, i64 size);  // notes that a file of the extension pack has arrived
  void updateUIMd5(const std::string& name, const std::string& md5, i64 size);
  void forget(const std::string& name);  // notes that the client no longer has the file
  void saveMD5();                        // writes all that has changed since the last call
  void saveUI();

 private:
  struct Pack {
    Generated kind;
    FileMap server{}, client{};
    bool loaded = false, changed = false;
  };
  bool readServerMap(Pack& pack, const std::string& name, Naming naming);
  void readClientMap(Pack& pack);
  void record(Pack& pack, const std::string& name, const std::string& md5, i64 size);
  void save(Pack& pack);
  void onEnd(const Event::RunEnds&);
  void onBackground(const Event::EnterBackground&);
  Pack exit{Generated::Extension}, ui{Generated::Ui};
  Timer saver;
};
