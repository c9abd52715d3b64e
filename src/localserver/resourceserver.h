#pragma once
#include <filesystem>

#include "core/data/json.h"
#include "localserver/httpserver.h"

/// What a resource server offers: files, the file maps that list them, and the version file that says when a file map has changed. Not to
/// be changed while a request may be served: go through ResourceServer::change().
struct Resources {
  struct File {
    std::string content;
    i64 row = 0, col = 0;  // how many rows and columns of tiles, if it is the picture of a map
  };
  using Pack = std::map<std::string, File>;  // by name, without the digest that addresses have
  Pack update, extension, ui;
  std::map<std::string, std::string> loose;                   // tiles and the like, under their own names
  Json version = {{"updataVersion", 1}, {"exitVersion", 1}};  // further fields as a test wants them
  bool liesAboutMaps = false;                                 // announces a wrong digest for the file map
  bool neverStands = false;                                   // each request gets another version
};

/// What stands below a folder's update/, extension/ and ui/: put a changed table there, start the client, and it has it. A map's picture is
/// a folder of tiles: extension/map/1001.jpg/ROW_COLUMN.jpg.
Resources resourcesFrom(const std::filesystem::path& folder);

class ResourceServer {
 public:
  explicit ResourceServer(Resources resources = {}, int port = 0);
  std::string getUrl() const { return http.getUrl() + "/"; }
  /// Changes what is offered, between two answers.
  void change(const std::function<void(Resources&)>& fn);
  HttpServer& server() { return http; }
  WebResponse handle(const WebRequest& request);

 private:
  std::mutex mutex;
  Resources resources;
  std::map<std::string, std::string> served;  // by address
  void build();
  HttpServer http;
};
