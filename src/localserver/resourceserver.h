#pragma once
#include <filesystem>

#include "core/data/json.h"
#include "localserver/httpserver.h"

/// What a resource server offers: files, the file maps that list them, and the version file that says when a file map has changed. Change
/// it only by ResourceServer::change(), as a request may be served meanwhile.
struct Resources {
  struct File {
    std::string content;
    i64 row = 0, col = 0;  // how many rows and columns of tiles there are, if the file is a map's picture
  };
  using Pack = std::map<std::string, File>;  // files by name, without the digest that stands in addresses
  Pack update, extension, ui;
  std::map<std::string, std::string> loose;                   // tiles and the like, under their own names
  Json version = {{"updataVersion", 1}, {"exitVersion", 1}};  // tests may add fields
  bool liesAboutMaps = false;                                 // announces a wrong digest for the file map
  bool alwaysChanges = false;                                 // each request gets another version
};

/// The files below a folder's update/, extension/ and ui/. To try a changed table, put it into update/config/ and start the client. A map's
/// picture is a folder of tiles: extension/map/1001.jpg/ROW_COLUMN.jpg.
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
  std::map<std::string, std::string> served;  // files by address
  void build();
  HttpServer http;
};
