// A small HTTP server on loopback for one thread: requests are answered inside poll().
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct MHD_Connection;
struct MHD_Daemon;

namespace zrv {

struct HttpCall {
  std::string method;
  std::string path;  // without the query
  std::map<std::string, std::string, std::less<>> query;
  std::map<std::string, std::string, std::less<>> headers;  // names in lower case
  std::string body;
};

struct HttpAnswer {
  int status = 200;  // 0 hangs up without an answer
  std::string body;
  std::string type = "application/json";
  std::vector<std::pair<std::string, std::string>> headers;
  // Hangs up after so many bytes of the body, as a bad line does; -1: sends all of it.
  std::int64_t cut = -1;
};

class HttpServer {
 public:
  static constexpr std::size_t MAX_BODY = 64 * 1024;  // as in all records; a megabyte of keys takes seconds
  // When there are more, who has asked for nothing for the longest time is hung up on.
  static constexpr std::size_t MAX_CLIENTS = 256;
  using Handler = std::function<HttpAnswer(const HttpCall&)>;

  // Port 0 takes a free one. With a certificate and its key (PEM texts) it speaks HTTPS only.
  HttpServer(int port, Handler handler, const std::string& certificate = "", const std::string& key = "");
  ~HttpServer();
  HttpServer(const HttpServer&) = delete;
  HttpServer& operator=(const HttpServer&) = delete;

  // False when the port was taken.
  bool running() const { return daemon_ != nullptr; }
  int port() const;

  // Handles what has come. Waits for the next request at most that long. True when there is more to do at
  // once.
  bool poll(std::int64_t wait_ms = 0);

 private:
  struct Callbacks;

  void note_sign_of_life(MHD_Connection* client);

  Handler handler_;
  std::vector<MHD_Connection*> clients_;  // the longest silent first
  MHD_Daemon* daemon_ = nullptr;
};

}  // namespace zrv
