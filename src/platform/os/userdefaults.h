#pragma once
#include <filesystem>

#include "platform/os/mainqueue.h"

/// The small things that a client remembers from one start to the next.
class UserDefaults {
 public:
  UserDefaults(std::filesystem::path file, MainQueue& queue);  // a file that can't be read counts as none
  ~UserDefaults();
  i64 getInteger(std::string_view key, i64 otherwise = 0) const;
  bool getBool(std::string_view key, bool otherwise = false) const { return getInteger(key, otherwise) != 0; }
  std::string getString(std::string_view key, std::string_view otherwise = {}) const;
  void setInteger(std::string_view key, i64 value) { setString(key, std::to_string(value)); }
  void setBool(std::string_view key, bool value) { setInteger(key, value); }
  void setString(std::string_view key, std::string_view value);  // written to the file with the next frame, together with other changes
  void remove(std::string_view key);
  void flush();  // writes the changes at once

 private:
  void flushLater();
  std::filesystem::path file;
  MainQueue& queue;
  std::map<std::string, std::string, std::less<>> values;
  bool isChanged = false;    // there are changes to write
  bool isScheduled = false;  // the next frame writes them
  std::shared_ptr<char> alive = std::make_shared<char>();
};
